/*
 * Holds what the player has chosen and how far a battle has come, and writes what must outlast a
 * restart to KeyedStore as text. The setters change a member and put its key together; Replay
 * later reads those keys back, so both sides must agree on the format. Places are looked up in the
 * catalogue by id, so the tables have to be loaded first. The questions further down are answered
 * from the profile, the catalogue and LocalSettings.
 */
#include "game/net/player_state.h"

#include "game/core/common.h"
#include "game/core/local_settings.h"
#include "game/net/cards.h"
#include "game/net/floors.h"
#include "game/net/game_session.h"
#include "game/net/keyed_store.h"
#include "game/net/progress_counters.h"
#include "platform/platform.h"
#include "platform/text.h"

#include <fmt/format.h>

// A number out of range leaves no area and is kept as -1, because 0 is an area of its own; Replay
// turns -1 back into none.
void PlayerState::SetArea(int number) {
	area.reset();
	if (number >= 0 && number <= GameCatalogue::eventArea) area = number;
	KeyedStore::Put(KeyedStore::area, std::to_string(area.value_or(-1)));
}

void PlayerState::SetEventZone(int id) {
	eventZone = GameServer::Catalogue().GetEventZone(id);
	KeyedStore::Put(KeyedStore::eventZone, std::to_string(id));
}

void PlayerState::SetStage(int id) {
	stage = GameServer::Catalogue().GetStage(id);
	KeyedStore::Put(KeyedStore::stage, std::to_string(id));
}

void PlayerState::SetFloor(int id) {
	floor = GameServer::Catalogue().GetFloor(id);
	KeyedStore::Put(KeyedStore::floor, std::to_string(id));
}

// Looks each place up again by its id, so that it no longer points at an entry of the former
// tables. The stored ids stay valid, so nothing is written.
void PlayerState::FollowTables() {
	const GameCatalogue& catalogue = GameServer::Catalogue();
	if (eventZone) eventZone = catalogue.GetEventZone(eventZone->id);
	if (stage) stage = catalogue.GetStage(stage->id);
	if (floor) floor = catalogue.GetFloor(floor->id);
}

static std::vector<Wave> ToWaves(const std::vector<GameJSON::WaveRecord>& records) {
	std::vector<Wave> waves;
	for (const auto& record : records) {
		Wave& wave = waves.emplace_back();
		for (const auto& unit : record.units) wave.units.emplace_back(unit);
	}
	return waves;
}

// Stores the records and not the built waves, since Replay sends the same records through ToWaves
// again.
void PlayerState::SetWaves(const std::vector<GameJSON::WaveRecord>& records) {
	waves = ToWaves(records);
	KeyedStore::Put(KeyedStore::waves, WriteJson(ToJson(records)));
}

void PlayerState::SetRunToken(std::string token) {
	runToken = std::move(token);
	KeyedStore::Put(KeyedStore::token, runToken);
}

void PlayerState::SetWaveIndex(int index) {
	waveIndex = index;
	KeyedStore::Put(KeyedStore::wave, std::to_string(index));
	KeyedStore::Flush(KeyedStore::Group::Run);
}

// With three waves, 0 and 1 give a wave and 2 gives null. The pointer leads into waves, so it must
// not be kept over SetWaves or ResetWaves.
const Wave* PlayerState::GetWaveAt(int index) const {
	return index >= 0 && index + 1 < static_cast<int>(waves.size()) ? &waves[index] : nullptr;
}

void PlayerState::ResetWaves() {
	waves.clear();
	SetWaveIndex(-1);
}

void PlayerState::KeepBattleRecord(std::string text) {
	battleRecord = std::move(text);
	KeyedStore::Put(KeyedStore::note, battleRecord);
	KeyedStore::Flush(KeyedStore::Group::Run);
}

void PlayerState::KeepProgressText(std::string text) {
	progressText = std::move(text);
	KeyedStore::Put(KeyedStore::progress, progressText);
	KeyedStore::Flush(KeyedStore::Group::Run);
}

// A tag must not contain this character, or Replay would read it as two.
static constexpr char tagSeparator = '\x1f';

void PlayerState::StoreRoute(Route walk) {
	route = std::move(walk);
	std::vector<int> numbers;
	// Cells are laid out flat in threes: (1, 2, 3) and (4, 5, 6) become 1 to 6 in a row, and
	// Replay cuts them the same way.
	for (const auto& cell : route.cells) numbers.insert(numbers.end(), {cell.x, cell.y, cell.z});
	std::string tags;
	// The separator follows the last tag too, which is why Replay drops one piece after splitting.
	for (const std::string& tag : route.tags) tags += tag + tagSeparator;
	KeyedStore::Put(KeyedStore::routeCells, JoinNumbers(numbers));
	KeyedStore::Put(KeyedStore::routeTags, tags);
	KeyedStore::Flush(KeyedStore::Group::Route);
}

void PlayerState::SetSupport(RemotePlayerPtr helper) {
	support = std::move(helper);
	KeyedStore::Put(KeyedStore::support, support ? WriteJson(ToJson(support->record)) : "");
}

std::vector<TeamSkill> PlayerState::FindPartySkills() const {
	return GameServer::FindTeamSkills(ActiveTeam().Cards(), support);
}

// The special team goes first, then the choice made here, then the team that the server named,
// then 0. Clamping happens here and not in SetTeamIndex, so a stored 7 gives team 4.
int PlayerState::TeamIndex() const {
	if (!specialTeam.IsEmpty()) return 5;
	const int index = teamIndex >= 0 ? teamIndex : profile ? profile->user.team : 0;
	return std::clamp(index, 0, 4);
}

void PlayerState::SetTeamIndex(int index) {
	teamIndex = index;
	KeyedStore::Put(KeyedStore::teamIndex, std::to_string(index));
	KeyedStore::Flush(KeyedStore::Group::Game);
}

// Returns a reference, so without a profile it needs an empty team that outlives the call.
// Otherwise the reference is good only as long as the profile isn't replaced.
const TeamCards& PlayerState::ActiveTeam() const {
	const int index = TeamIndex();
	static const TeamCards none;
	return index == 5 ? specialTeam : profile ? profile->teams[index] : none;
}

// Every player's cards are numbered from 1, so each of this device has marks of his own. Until he changes
// them, those hold that were once made for all.
static Stored<std::string> StoredMarks(const char* list) {
	Preferences& preferences = GameSession::Instance().platform.preferences;
	// For player 12 the list "marked" has the key "marked_12"; the text under plain "marked" is
	// handed over as the default.
	return {
		preferences, fmt::format("{}_{}", list, GameServer::UserId()), preferences.Text(list).value_or("")};
}

// Loads only when the player is another than at the last call: exchange notes the present one and
// returns the former for the comparison.
const std::vector<int>& PlayerState::Marks::Read() {
	const int player = GameServer::UserId();
	if (std::exchange(owner, player) != player) uids = SplitNumbers(StoredMarks(list).Get());
	return uids;
}

void PlayerState::SetMark(int uid, bool on, bool favourite) {
	Marks& marks = favourite ? favourites : marked;
	// Without this the list of a former player could be changed and then saved under the key of
	// the present one.
	marks.Read();
	// Erased first even when it is to be set, so that a uid stands in the list once at most.
	std::erase(marks.uids, uid);
	if (on) marks.uids.push_back(uid);
	const auto stored = StoredMarks(marks.list);
	stored.Set(JoinNumbers(marks.uids));
	stored.store.Save();
	// CountMaterials leaves out marked cards, so its result may have changed. It reads the
	// profile, so marks can be set only while there is one.
	CountMaterials();
}

// Monsters that others need to evolve.
static bool IsMaterial(const Card& card) {
	static constexpr int marks[] = {20, 21, 22, 24, 32, 36, 37, 41, 42, 43};
	return std::ranges::find(marks, card.typeMark) != std::end(marks);
}

// Needs a profile. Of three material cards with id 7, one of them in use, materialCounts[7]
// becomes 2; a kind with no spare card has no entry.
void PlayerState::CountMaterials() {
	materialCounts.clear();
	for (const auto& [uid, card] : profile->cards.cards) {
		if (IsMaterial(*card) && !card->IsInUse() && !card->IsMarked1()) ++materialCounts[card->id];
	}
}

// A floor can lower the limit but not raise it: with 50 of his own, a floor of 30 gives 30 and one
// of 80 gives 50. A floor with 0 sets no limit.
int PlayerState::CostLimit() const {
	const int own = profile->user.cost;
	return floor && floor->costLimit > 0 ? std::min(own, floor->costLimit) : own;
}

bool PlayerState::HasRoomInTeam() const {
	const TeamCards& team = ActiveTeam();
	const std::vector<CardPtr> members = team.Cards();
	// Below 0 when the floor allows less than the team already costs.
	const int left = CostLimit() - team.TotalCost();
	return members.size() < team.slots.size() &&
		   std::ranges::any_of(profile->cards.cards, [&](const auto& entry) {
			   const Card& card = *entry.second;
			   return card.maxLevel > 1 && card.cost <= left &&
					  std::ranges::count(members, entry.second) == 0;
		   });
}

int PlayerState::FloorCost(const Floor& floor) const { return floor.Cost(campaign); }

int PlayerState::CoinBonus(int stageId) const {
	return profile ? profile->user.stageBonus.PercentFor(stageId, Common::GetServerUnixTime()) : 0;
}

bool PlayerState::IsCardBoxOverLimit() const { return profile && profile->cards.IsOverLimit(); }
bool PlayerState::IsStaminaFull() const {
	return profile && profile->StaminaNow() >= profile->user.staminaMax;
}

bool PlayerState::IsLinked(const Card& card) const {
	// Group 0 means none; without the first test two cards without a group would count as linked.
	return card.group > 0 && focusCard && focusCard->group == card.group;
}

// Searches the five teams of the profile, not the special one. A card in teams[2] gives 3.
int PlayerState::TeamOf(const Card& card) const {
	if (!profile) return 0;
	const auto& teams = profile->teams;
	const auto found =
		std::ranges::find_if(teams, [&](const TeamCards& team) { return team.ContainsCard(card.uid); });
	return found == teams.end() ? 0 : int(found - teams.begin()) + 1;
}

// A tip that isn't due counts as seen, so false means that it should be shown now.
bool PlayerState::IsTip1Seen() const {
	return !stage || stage->GetProgress() == 0 || LocalSettings::Instance().tip1Seen;
}

bool PlayerState::IsTip2Seen() const {
	const bool due = stage && stage->GetProgress() > 0 && stage->hasPrompt && pendingProgressCount <= 1;
	// While the first tip still waits this one passes as seen, so that both don't come up
	// together. IsTip3Seen waits for the two before it in the same way.
	return !due || !IsTip1Seen() || LocalSettings::Instance().tip2Seen;
}

bool PlayerState::IsTip3Seen() const {
	const bool due = stage && stage->GetProgress() > 0 && stage->IsCleared();
	return !due || !IsTip1Seen() || !IsTip2Seen() || LocalSettings::Instance().tip3Seen;
}

// Asking also counts, so it must be called once for each reminder. The count rises only when the
// answer is true: at 0, 1 and 2, but no more at 3.
bool PlayerState::TryCountPrompt() {
	LocalSettings& settings = LocalSettings::Instance();
	const bool isMarked = std::ranges::any_of(
		GameServer::Catalogue().eventZones, [](const auto& entry) { return entry.second->mark == 1; });
	if (Common::GetServerUnixTime() - settings.promptTime < 86400) return false;
	if (!isMarked || settings.promptCount >= 3) return false;
	settings.promptCount = settings.promptCount + 1;
	return true;
}

void PlayerState::SetPromptAccepted(bool accepted) {
	// Only a refusal starts the pause of 86400 seconds that TryCountPrompt keeps.
	if (!accepted) LocalSettings::Instance().promptTime = Common::GetServerUnixTime();
}

// Sets the members directly, because the setters would write back what is just being read. Run it
// when the catalogue is loaded, or the ids find nothing.
void PlayerState::Replay() {
	const int number = KeyedStore::ReadInt(KeyedStore::area, -1);
	area = number >= 0 ? std::optional(number) : std::nullopt;
	const GameCatalogue& catalogue = GameServer::Catalogue();
	eventZone = catalogue.GetEventZone(KeyedStore::ReadInt(KeyedStore::eventZone));
	stage = catalogue.GetStage(KeyedStore::ReadInt(KeyedStore::stage));
	floor = catalogue.GetFloor(KeyedStore::ReadInt(KeyedStore::floor));
	teamIndex = KeyedStore::ReadInt(KeyedStore::teamIndex, -1);

	const auto text = [](KeyedStore::Name name) { return KeyedStore::Read(name).value_or(""); };
	const auto json = [&](KeyedStore::Name name) { return ParseJson(text(name)).value_or(Json()); };
	support = nullptr;
	// Whatever isn't a JSON object leaves the player without a helper.
	if (const Json helper = json(KeyedStore::support); helper.is_object()) {
		support = std::make_shared<RemotePlayerRecord>(FromJson<GameJSON::FriendRecord>(helper));
	}
	waves = ToWaves(FromJson<std::vector<GameJSON::WaveRecord>>(json(KeyedStore::waves)));
	runToken = text(KeyedStore::token);
	waveIndex = KeyedStore::ReadInt(KeyedStore::wave, -1);
	battleRecord = text(KeyedStore::note);
	progressText = text(KeyedStore::progress);

	// An unfinished battle goes on with the team that it was lent.
	if (GameServer::BattlePending())
		GameServer::SetTeamCardIds(SplitNumbers(text(KeyedStore::teamCards)), true);

	route = {};
	const auto cells = SplitNumbers(text(KeyedStore::routeCells));
	// Takes whole triples only: of seven numbers the last is dropped.
	for (std::size_t i = 0; i + 2 < cells.size(); i += 3) {
		route.cells.push_back({cells[i], cells[i + 1], cells[i + 2]});
	}
	route.tags = Split(text(KeyedStore::routeTags), tagSeparator);
	// Removes the empty piece behind the last separator. Split has to return at least one piece
	// for this, also when there were no tags.
	route.tags.pop_back();
}
