#include "game/net/game_server.h"

#include "game/bridge/publisher_service.h"
#include "game/core/common.h"
#include "game/core/game_constants.h"
#include "game/core/game_text.h"
#include "game/core/local_settings.h"
#include "game/core/manager_root.h"
#include "game/core/notification_manager.h"
#include "game/core/progress_step.h"
#include "game/core/server_clock.h"
#include "game/core/watchdog.h"
#include "game/net/keyed_store.h"
#include "platform/log.h"
#include "platform/platform.h"

#include <fmt/format.h>

bool GameServer::TutorialActive() { return ProgressStep::IsActive(); }

void GameServer::Reset() {
	GameServer& self = Instance();
	ServerCall::Instance().EndSession();
	self.gate.Cancel();
	self.gateOpen = false;
	self.player = std::make_unique<PlayerState>();
	self.catalogue = std::make_unique<GameCatalogue>();
	ResetSortMemo();
}

// Only the game's own folder, which the kept answers mark: a wrong setting must not cost the player his
// files.
static void EmptyFolder(const std::filesystem::path& documents) {
	std::error_code error;
	if (!std::filesystem::is_directory(documents / "store", error)) return;
	for (const auto& entry : std::filesystem::directory_iterator(documents, error)) {
		std::filesystem::remove_all(entry.path(), error);
		if (error) Log("could not delete a file of the game: " + error.message());
	}
}

void GameServer::ResetAllData() {
	KeyedStore::Clear();
	LocalSettings::Instance().Wipe();
	EmptyFolder(Instance().platform.folders.documents);
	ManagerRoot::Instance().ResetAll();
	Reset();
	ProgressStep::Reset();
	Instance().allDataReset.Raise();
}

// One value says which of the two is open, so that they exclude each other on disk too.
enum Pending { Nothing, Battle, Clear };

static int ReadPending() {
	const bool open = GameConstants::modeFeatureEnabled && !GameServer::TutorialActive();
	return open ? KeyedStore::ReadInt(KeyedStore::pending) : Nothing;
}

bool GameServer::BattlePending() { return ReadPending() == Battle; }
bool GameServer::ClearPending() { return ReadPending() == Clear; }

static void SetPending(int from, bool on) {
	if (!on && KeyedStore::ReadInt(KeyedStore::pending) != from) return;
	KeyedStore::Put(KeyedStore::pending, std::to_string(on ? from : Nothing));
	KeyedStore::Flush(KeyedStore::Group::Game);
}

void GameServer::SetBattlePending(bool on) { SetPending(Battle, on); }
void GameServer::SetClearPending(bool on) { SetPending(Clear, on); }

void GameServer::StartGate(int seconds) {
	if (seconds <= 0) gateOpen = true;
	if (!gateOpen) gate = platform.loop.After(seconds, [this] { gateOpen = true; });
}

bool GameServer::IsGateOpen() {
	return Instance().gateOpen && LocalSettings::Instance().loginValue > 1 && !TutorialActive() &&
		   !Player().noticeBlocked && GameConstants::noticeFeatureEnabled;
}

void GameServer::ReadCommonPart(const Json& answer, int code) {
	const auto common = FromJson<GameJSON::BaseJson>(answer);
	ServerClock& clock = ServerClock::Instance();
	if (common.time > 0) clock.Set(common.time);
	clock.zone = static_cast<int>(JsonInteger(answer, "zone", clock.zone));
	if (code != ResultCode::Success) ApplyUserRecord(common);
}

// Monsters that others need to evolve.
static bool IsMaterial(const Card& card) {
	static constexpr int marks[] = {20, 21, 22, 24, 32, 36, 37, 41, 42, 43};
	return std::ranges::find(marks, card.typeMark) != std::end(marks);
}

void GameServer::ApplyUserRecord(const GameJSON::BaseJson& answer) {
	if (!answer.user && !answer.cards && !answer.teams) return;
	const auto keep = [](KeyedStore::Name name, GameJSON::BaseJson part) {
		KeyedStore::Put(name, WriteJson(ToJson(part)));
	};
	if (answer.user) keep(KeyedStore::user, {.user = answer.user});
	if (answer.cards) keep(KeyedStore::cards, {.cards = answer.cards});
	if (answer.teams) keep(KeyedStore::teams, {.teams = answer.teams});
	KeyedStore::Flush(KeyedStore::Group::Game);
	if (answer.user) Instance().StartGate(answer.user->gateSeconds);
	ChangePlayer(answer);
}

void GameServer::ChangePlayer(const GameJSON::BaseJson& answer) {
	PlayerState& player = Player();
	// Whoever holds the old record keeps it as it was.
	const auto profile = player.profile ? std::make_shared<OwnPlayerRecord>(*player.profile)
										: std::make_shared<OwnPlayerRecord>();
	if (answer.user) profile->Apply(*answer.user);
	if (answer.cards) profile->cards.SetCards(*answer.cards);
	if (answer.teams) profile->savedTeams = *answer.teams;
	if (answer.cards || answer.teams) {
		profile->RestoreTeams();
		Instance().sorted.cards = SortMemo().cards;
	}
	player.profile = profile;

	if (answer.user) {
		const GameJSON::UserRecord& user = *answer.user;
		player.clearedStages = user.clearedStages;
		player.seenFloors = user.seenFloors;
		player.ownedKinds = user.monstersOwned;
		player.seenKinds = user.monstersSeen;
		LocalSettings& settings = LocalSettings::Instance();
		if (settings.loginValue != user.loginValue) settings.loginValue = user.loginValue;

		NotificationManager& notifications = NotificationManager::Instance();
		notifications.RemoveKind(NotificationKind::Reminder);
		if (const int missing = user.staminaMax - user.stamina; missing > 0) {
			const int full = user.staminaTime + missing * player.secondsPerPoint;
			notifications.Add(GameText::Get("stamina_reminder"), full, NotificationKind::Reminder);
		}
		notifications.Reschedule();
	}

	player.materialCounts.clear();
	for (const auto& [uid, card] : profile->cards.cards) {
		if (IsMaterial(*card) && !card->IsInUse() && !card->IsMarked1()) ++player.materialCounts[card->id];
	}
	RaiseRefreshNotice();
}

void GameServer::WithPayment(std::function<void(request::Payment)> then) {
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
