/*
 * Keeps the cards, teams and profiles of the player and of others. Server records or text lines
 * become Card objects in a map by uid, and the teams point to those same objects. New cards
 * therefore call for RestoreTeams, which fills the slots again from the saved uids. Levels and
 * stamina are worked out from the last user record when asked for.
 */
#include "game/net/player_records.h"

#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/core/value_parse.h"
#include "game/core/watchdog.h"
#include "game/net/game_server.h"

CardPtr CardCollection::GetCard(int uid) const {
	const auto found = cards.find(uid);
	return found == cards.end() ? nullptr : found->second;
}

// Goes through the map, so each selection comes in ascending order of uid.
template <class Test> static std::vector<CardPtr> Select(const std::map<int, CardPtr>& cards, Test test) {
	std::vector<CardPtr> selected;
	for (const auto& [uid, card] : cards) {
		if (test(*card)) selected.push_back(card);
	}
	return selected;
}

// The result follows the collection and not the list asked for: uids 9, 4, 9 give cards 4 and 9,
// once each, and unknown uids are left out.
std::vector<CardPtr> CardCollection::GetCardsWithIds(const std::vector<int>& uids) const {
	return Select(cards, [&](const Card& card) { return std::ranges::find(uids, card.uid) != uids.end(); });
}

// The one with the lowest uid, or null.
CardPtr CardCollection::GetFirstCardOfKind(int monster) const {
	const auto found =
		std::ranges::find_if(cards, [&](const auto& entry) { return entry.second->id == monster; });
	return found == cards.end() ? nullptr : found->second;
}

std::vector<CardPtr> CardCollection::GetCardsOfKind(int monster) const {
	return Select(cards, [&](const Card& card) { return card.id == monster; });
}

int CardCollection::CountCardsOfKind(int monster) const {
	return static_cast<int>(GetCardsOfKind(monster).size());
}

std::vector<CardPtr> CardCollection::GetOfferCardsOfKind(int monster, bool showMarked) const {
	auto offer = Select(cards, [&](const Card& card) {
		return card.id == monster && !card.IsInUse() && (showMarked || !card.IsMarked1());
	});
	// False sorts before true, and the later sort outranks this one. The order is: no mark, mark 2
	// alone, mark 1 alone, both; within each, by uid.
	std::ranges::stable_sort(offer, {}, [](const CardPtr& card) { return card->IsMarked2(); });
	if (showMarked)
		std::ranges::stable_sort(offer, {}, [](const CardPtr& card) { return card->IsMarked1(); });
	return offer;
}

void CardCollection::SetCards(const std::vector<GameJSON::CardRecord>& records) {
	// Makes new objects. Whoever holds a CardPtr from before keeps the old card, which the
	// collection no longer knows.
	cards.clear();
	for (const auto& record : records) {
		// Uid 0 stands for an empty slot in a team, so it can't be a card. Of two records with one
		// uid the later wins.
		if (record.uid != 0) cards[record.uid] = std::make_shared<Card>(record);
	}
}

namespace {

// A card as "uid|monster|level|skill". Its experience is the least of that level.
struct ShortCard : GameJSON::CardRecord {
	static constexpr int leastColumns = 4;
	static void Columns(auto& c, auto& column) { column(c.uid)(c.monster)(c.level)(c.skill); }
};

bool ReadCard(const std::string& line, GameJSON::CardRecord& card) {
	// Three bars make four columns, as in "12|5|3|1"; a line with another number of them is read
	// as a full record.
	if (std::ranges::count(line, '|') + 1 != ShortCard::leastColumns) return ReadLine(line, card);
	ShortCard read;
	if (!ReadLine(line, read)) return false;
	// Fills in what the short line lacks. For a monster unknown to the tables this is the curve of
	// monster 1.
	read.exp = Monster(read.monster).ExpForLevel(read.level);
	card = read;
	return true;
}

} // namespace

void CardCollection::SetCards(const std::vector<std::string>& lines) {
	std::vector<GameJSON::CardRecord> records;
	records.reserve(lines.size());
	for (const std::string& line : lines) {
		// Reads straight into the new last record, which has to go again if the line is bad; the
		// other lines still count.
		if (!ReadCard(line, records.emplace_back())) {
			LogBadLine(line);
			records.pop_back();
		}
	}
	SetCards(records);
}

bool TeamCards::IsEmpty() const { return Cards().empty(); }

std::vector<CardPtr> TeamCards::Cards() const {
	std::vector<CardPtr> cards;
	std::ranges::copy_if(
		slots, std::back_inserter(cards), [](const CardPtr& card) { return card != nullptr; });
	return cards;
}

// Keeps the positions, unlike Cards(): a team of card 7, an empty slot and card 9 gives 7, 0, 9.
std::vector<int> TeamCards::Uids() const {
	std::vector<int> uids;
	for (const CardPtr& card : slots) uids.push_back(card ? card->uid : 0);
	return uids;
}

template <class Value> static int Sum(const TeamCards& team, Value value) {
	int sum = 0;
	for (const CardPtr& card : team.slots) {
		if (card) sum += value(*card);
	}
	return sum;
}

int TeamCards::TotalCost() const {
	return Sum(*this, [](const Card& card) { return card.cost; });
}
int TeamCards::TotalStat1() const {
	return Sum(*this, [](const Card& card) { return card.Stat1(); });
}
int TeamCards::TotalStat3() const {
	return Sum(*this, [](const Card& card) { return card.Stat3(); });
}
int TeamCards::ElementStat2(int element) const {
	return Sum(*this, [element](const Card& card) { return card.element == element ? card.Stat2() : 0; });
}

bool TeamCards::ContainsCard(int uid) const {
	return std::ranges::any_of(slots, [uid](const CardPtr& card) { return card && card->uid == uid; });
}

std::string PlayerProfile::LevelLabel() const { return GameText::Format("level_label", {{"level", level}}); }

void OwnPlayerRecord::Apply(const GameJSON::UserRecord& record) {
	// Kept whole, since experience and stamina are computed from it later; the rest are copies for
	// the common profile.
	user = record;
	userId = user.uid;
	name = user.name;
	label = user.label;
	level = user.level;
	friendCount = user.friends;
	friendLimit = user.friendLimit;
	leaderUid = user.leader;
	timeStamp = user.serverTime;
	cards.limit = user.box;
}

// Needs the cards to be set first. A slot becomes empty when no uid was sent for it or the
// collection lacks that card, and decks beyond the last team are ignored.
void OwnPlayerRecord::RestoreTeams() {
	const auto& decks = savedTeams.decks;
	for (std::size_t i = 0; i < teams.size(); ++i) {
		for (std::size_t j = 0; j < teams[i].slots.size(); ++j) {
			const bool sent = i < decks.size() && j < decks[i].size();
			teams[i].slots[j] = sent ? cards.GetCard(decks[i][j]) : nullptr;
		}
	}
}

// The uids as sent, deck after deck, whether or not such a card exists.
std::vector<int> OwnPlayerRecord::SavedUids() const {
	std::vector<int> uids;
	for (const auto& deck : savedTeams.decks) uids.insert(uids.end(), deck.begin(), deck.end());
	return uids;
}

// Experience at which a level starts; the last one goes on for ever.
static int LevelStart(int level) {
	const auto& levels = GameServer::Catalogue().levelExperience;
	// Level 1 is entry 0. With 50 entries, level 51 gets the same start as level 50.
	return levels[std::clamp<int>(level, 1, static_cast<int>(levels.size())) - 1];
}

int OwnPlayerRecord::ExperienceIntoLevel() const { return user.exp - LevelStart(level); }
// With starts 0, 100 and 250, level 2 is 150 long, and 130 experience is 30 into it. At the last
// level the length is 0, which matters to whoever divides by it.
int OwnPlayerRecord::ExperienceForLevel() const { return LevelStart(level + 1) - LevelStart(level); }

int OwnPlayerRecord::StaminaNow() const {
	// Stamina above the maximum is kept, not cut; it just doesn't grow.
	if (user.stamina >= user.staminaMax) return user.stamina;
	// A server time before the record's counts as no time passed.
	const int seconds = std::max(Common::GetServerUnixTime() - user.staminaTime, 0);
	// Whole points only: 1000 seconds at 300 a point make 3, so 10 of 20 becomes 13. The lower
	// bound of 1 prevents a division by zero.
	const int grown = seconds / std::max(GameServer::Player().secondsPerPoint, 1);
	return std::min(user.stamina + grown, user.staminaMax);
}

RemotePlayerRecord::RemotePlayerRecord(GameJSON::FriendRecord source) : record(std::move(source)) {
	userId = record.uid;
	name = record.name;
	timeStamp = record.time;
	level = record.level;
	friendCount = record.friends;
	friendLimit = record.friendLimit;
	leaderUid = record.leader.uid;
	// The leader is the only card known of another player; it is put here so that it can be found
	// by uid like one's own.
	cards.SetCards(std::vector{record.leader});
}

static GameJSON::FriendRecord FromRow(const std::vector<std::string>& row) {
	using namespace ValueParse;
	// Columns go by position; 6, 15 and 16 are not read.
	GameJSON::FriendRecord record{.uid = IntAt(row, 0),
		.name = StringAt(row, 1),
		.time = IntAt(row, 2),
		.level = IntAt(row, 3),
		.friends = IntAt(row, 4),
		.friendLimit = IntAt(row, 5),
		.leader = {.uid = IntAt(row, 7, -1),
			.monster = IntAt(row, 8, 1),
			.exp = IntAt(row, 9),
			.level = IntAt(row, 10, 1),
			.skill = IntAt(row, 11, 1)},
		.kind = IntAt(row, 12),
		.mark = IntAt(row, 13),
		.boost = IntAt(row, 14),
		.openId = StringAt(row, 17),
		.text = StringAt(row, 18)};
	// The default of -1 for column 7 ends up here. Monster 1 under the uid noCard takes the place,
	// so the record still has a leader to show.
	if (record.leader.uid < 0) {
		Watchdog::Log("a player without leader card: " + record.name);
		record.leader = {.uid = PlayerProfile::noCard, .monster = 1};
	}
	return record;
}

RemotePlayerRecord::RemotePlayerRecord(const std::vector<std::string>& row)
	: RemotePlayerRecord(FromRow(row)) {}

std::vector<RemotePlayerPtr> ToPlayers(const std::vector<GameJSON::FriendRecord>& records) {
	std::vector<RemotePlayerPtr> players;
	for (const auto& record : records) players.push_back(std::make_shared<RemotePlayerRecord>(record));
	return players;
}
