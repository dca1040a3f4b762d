/*
 * Keeps the player's record, the clock and the catalogue in step with what the server answers, and
 * offers the helpers that the requests share. ReadCommonPart sets the clock. ApplyUserRecord
 * stores the parts that were sent on the device and passes them to ChangePlayer, which builds a
 * new profile, updates counters and reminders and raises the refresh notice. ApplyWorld does the
 * same job for stages and events. The state itself lives in GameSession, and Reset and
 * ResetAllData end it.
 */
#include "game/net/game_server.h"

#include "game/bridge/publisher_service.h"
#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/core/manager_root.h"
#include "game/core/notification_manager.h"
#include "game/core/server_clock.h"
#include "game/core/value_parse.h"
#include "game/core/watchdog.h"
#include "game/data/login_value.h"
#include "game/net/ask.h"
#include "game/net/game_session.h"
#include "game/net/keyed_store.h"
#include "game/net/progress_counters.h"
#include "game/net/progress_step.h"
#include "platform/log.h"
#include "platform/platform.h"
#include "platform/text.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

namespace GameServer {

bool TutorialActive() { return ProgressStep::IsActive(); }

PlayerState& Player() { return *GameSession::Instance().player; }
GameCatalogue& Catalogue() { return *GameSession::Instance().catalogue; }
int UserId() { return ServerCall::Instance().UserId(); }

// User id 1 is an account without a player, and lower ids mean no login, so both give false.
bool HasPlayer() { return UserId() > 1; }

Signal<>& RefreshNotice() { return GameSession::Instance().refreshNotice; }
void RaiseRefreshNotice() { RefreshNotice().Raise(); }
Signal<>& AllDataReset() { return GameSession::Instance().allDataReset; }
Signal<std::string, std::string>& ReportHandler() { return GameSession::Instance().reportHandler; }

void ShowWaiting() { ServerCall::Instance().ShowWaiting(); }
void HideWaiting() { ServerCall::Instance().HideWaiting(); }

void Reset() {
	ServerCall::Instance().EndSession();
	GameSession::Instance().Reset();
}

// Only the game's own folder, which the kept answers mark: a wrong setting must not cost the player his
// files.
static void EmptyFolder(const std::filesystem::path& documents) {
	std::error_code error;
	// Without the store folder nothing is deleted.
	if (!std::filesystem::is_directory(documents / "store", error)) return;
	for (const auto& entry : std::filesystem::directory_iterator(documents, error)) {
		// What can't be deleted is logged, and the loop goes on with the rest.
		std::filesystem::remove_all(entry.path(), error);
		if (error) Log("could not delete a file of the game: " + error.message());
	}
}

// Stored data and files go first, then the managers and the session, so that nothing is left to
// read back in. AllDataReset comes last, since its listeners start the game over.
void ResetAllData() {
	KeyedStore::Clear();
	LocalSettings::Instance().Wipe();
	Platform& platform = GameSession::Instance().platform;
	EmptyFolder(platform.folders.documents);
	if (platform.web) platform.web->Forget();
	ManagerRoot::Instance().ResetAll();
	Reset();
	ProgressStep::Reset();
	AllDataReset().Raise();
}

void ReadCommonPart(const Json& answer, int code) {
	const auto common = FromJson<GameJSON::BaseJson>(answer);
	ServerClock& clock = ServerClock::Instance();
	// An answer without a time leaves the clock as it is, and a missing zone keeps the old one.
	if (common.time > 0) clock.Set(common.time);
	clock.zone = JsonNumber(answer, "zone", clock.zone);
	// A failed answer can carry a newer record, too. After a success it is left to whoever handles
	// the answer, as SendOther does.
	if (code != ResultCode::Success) ApplyUserRecord(common);
}

void ApplyUserRecord(const GameJSON::BaseJson& answer) {
	if (!answer.user && !answer.cards && !answer.teams) return;
	// Each part is kept under its own name, so an answer with only the cards doesn't overwrite the
	// stored user or teams.
	const auto keep = [](KeyedStore::Name name, GameJSON::BaseJson part) {
		KeyedStore::Put(name, WriteJson(ToJson(part)));
	};
	if (answer.user) keep(KeyedStore::user, {.user = answer.user});
	if (answer.cards) keep(KeyedStore::cards, {.cards = answer.cards});
	if (answer.teams) keep(KeyedStore::teams, {.teams = answer.teams});
	// Written out before the player changes, so that the device already has what the game is about
	// to show.
	KeyedStore::Flush(KeyedStore::Group::Game);
	if (answer.user) GameSession::Instance().StartGate(answer.user->gateSeconds);
	ChangePlayer(answer);
}

// Works on a copy: the saved teams are restored there and compared with the current ones by the
// cards' ids, while the real record keeps its changes.
static bool HasUnsavedTeams(OwnPlayerRecord player) {
	const auto teams = player.teams;
	player.RestoreTeams();
	return !std::ranges::equal(teams, player.teams, {}, &TeamCards::Uids, &TeamCards::Uids);
}

// SetCards may have brought new card objects. The slots that he is changing must point to those,
// found by id, or they would go on showing the old values.
static void FollowCards(OwnPlayerRecord& player) {
	for (TeamCards& team : player.teams)
		for (CardPtr& card : team.slots)
			if (card) card = player.cards.GetCard(card->uid);
}

void ChangePlayer(const GameJSON::BaseJson& answer) {
	PlayerState& player = Player();
	// Whoever holds the old record keeps it as it was.
	const auto profile = player.profile ? std::make_shared<OwnPlayerRecord>(*player.profile)
										: std::make_shared<OwnPlayerRecord>();
	// What he is changing in his teams stays, unless they have changed on the server, too.
	const bool areNew = answer.teams && answer.teams->decks != profile->savedTeams.decks;
	// Must be asked before savedTeams and the cards are replaced below, for it compares with the
	// old ones.
	const bool isChanging = !areNew && HasUnsavedTeams(*profile);
	if (answer.user) profile->Apply(*answer.user);
	if (answer.cards) profile->cards.SetCards(*answer.cards);
	if (answer.teams) profile->savedTeams = *answer.teams;
	// Unsaved teams keep their places and only get the new cards; otherwise the teams are rebuilt
	// from the saved ones. If neither cards nor teams came, they stay untouched.
	if (answer.cards || answer.teams) isChanging ? FollowCards(*profile) : profile->RestoreTeams();
	player.profile = profile;

	if (answer.user) {
		const GameJSON::UserRecord& user = *answer.user;
		// Not sent means unchanged.
		player.campaign = user.halfStamina.value_or(player.campaign);
		player.clearedStages = user.clearedStages;
		player.seenFloors = user.seenFloors;
		player.ownedKinds = user.monstersOwned;
		player.seenKinds = user.monstersSeen;
		LocalSettings& settings = LocalSettings::Instance();
		if (settings.loginValue != user.loginValue) settings.loginValue = user.loginValue;
		// On whatever device.
		if (user.loginValue == LoginValue::learned && ProgressStep::Get() <= ProgressStep::lastGuided)
			ProgressStep::Set(ProgressStep::finished);

		ProgressCounters::Set(ProgressCounters::Level, user.counter1);
		ProgressCounters::Set(ProgressCounters::Floors, user.counter5);
		// Unlike the other two, this counter may be missing and then keeps its value.
		if (user.counter2) ProgressCounters::Set(ProgressCounters::Kinds, user.counter2->value);
		ProgressCounters::ReportAreas();

		NotificationManager& notifications = NotificationManager::Instance();
		// The old reminder goes first, so there is at most one, and none once the stamina is full.
		notifications.RemoveKind(NotificationKind::Reminder);
		if (const double missing = double(user.staminaMax) - user.stamina; missing > 0) {
			// When the last missing point will be back. With 90 of 100 points and 300 seconds a
			// point, that is 3000 seconds after staminaTime. It is reckoned in double and clamped,
			// so that a large value can't overflow an int.
			const int full = ClampToInt(user.staminaTime + missing * player.secondsPerPoint);
			if (full > Common::GetServerUnixTime())
				notifications.Add(GameText::Get("stamina_reminder"), full, NotificationKind::Reminder);
		}
		notifications.Reschedule();
	}

	// After the profile has been replaced, so that the new cards are counted, and before the
	// notice, whose listeners may read the result.
	player.CountMaterials();
	RaiseRefreshNotice();
}

// Nobody is woken for an event that begins at night.
static int InTheMorning(int time) {
	// An event that starts at 03:20 is announced at 09:00:00 of the same day; one that starts at
	// 09:00 or later, even late in the evening, at its own time.
	constexpr int firstHour = 9;
	std::tm day = Watchdog::FromUnixSeconds(time);
	if (day.tm_hour >= firstHour) return time;
	day.tm_hour = firstHour;
	day.tm_min = day.tm_sec = 0;
	return static_cast<int>(std::mktime(&day));
}

static void AnnounceEvents() {
	NotificationManager& notifications = NotificationManager::Instance();
	// All event reminders are made anew with each world, so none is left for an event that has
	// gone.
	notifications.RemoveKind(NotificationKind::EventEntry);
	for (const auto& [id, zone] : Catalogue().eventZones) {
		// Only events that are still to begin and in which he has an open stage.
		if (zone->openStages.empty() || zone->start <= Common::GetServerUnixTime()) continue;
		notifications.Add(GameText::Format("event_reminder", {{"event", zone->Name()}}),
			InTheMorning(zone->start), NotificationKind::EventEntry, zone->end);
	}
	notifications.Reschedule();
}

void ApplyWorld(const GameJSON::World& world) {
	// The order matters: the player follows the new tables, and the announcements read the open
	// stages that LoadWorld has filled in.
	Catalogue().LoadWorld(world);
	Player().FollowTables();
	AnnounceEvents();
}

// Calls then at once if the publisher has a token. Otherwise it refreshes the token first and
// reads it again, whatever the refresh reported; if there is still none, then gets an empty
// payment. So it may run long after the caller has returned, and must own what it uses.
void WithPayment(std::function<void(request::Payment)> then) {
	const auto credentials = []() -> request::Payment {
		const auto info = PublisherService::Instance().GetToken();
		if (!info) return {};
		return request::Credentials{info->openID, info->accessToken, info->pf, info->pfKey, info->payToken,
			info->channelID, info->sessionID, info->sessionType};
	};
	if (auto payment = credentials()) return then(std::move(payment));
	PublisherService::Instance().RefreshToken(std::string(LocalSettings::Instance().loginType),
		[credentials, then = std::move(then)](bool) { then(credentials()); });
}

void SendOther(const std::string& name, const std::vector<std::string>& values, Done done, Failed failed) {
	Params params;
	for (const std::string& value : values)
		params.emplace_back("p" + std::to_string(params.size() + 1), value);
	ServerCall::Send(std::string(request::miscPath) + name, std::move(params),
		[done = std::move(done)](const Json& answer) {
			ApplyUserRecord(FromJson<GameJSON::BaseJson>(answer));
			InvokeCallback(done);
		},
		std::move(failed), {.waitMode = request::QuietTwice, .awaited = false});
}

std::optional<std::string> LoadTextResource(const std::string& name) {
	return ReadTextFile(GameSession::Instance().platform.folders.resources / "texts" / (name + ".txt"));
}

bool InstallResourceText(const std::filesystem::path& target, int version, int revision) {
	const auto text = LoadTextResource(target.stem().string());
	if (!text) return false;
	std::vector<std::string> lines = Split(*text, '\n');
	lines.resize(3);
	// Another version is always installed, be it higher or lower. Within the same version only a
	// higher revision is: 4 replaces 3, but not 4 or 5.
	if (ValueParse::IntAt(lines, 0) == version && revision >= ValueParse::IntAt(lines, 1)) return false;
	return WriteFile(target, AsBytes(fmt::format("{}\n", fmt::join(lines, "\n"))));
}

} // namespace GameServer
