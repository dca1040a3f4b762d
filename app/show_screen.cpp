#include "app/show_screen.h"

#include "engine/engine.h"
#include "game/bridge/publisher_service.h"
#include "game/cards/card_work.h"
#include "game/core/game_constants.h"
#include "game/core/local_settings.h"
#include "game/data/login_type.h"
#include "game/friends/inbox_manager.h"
#include "game/friends/ranking_manager.h"
#include "game/net/floors.h"
#include "game/net/friends.h"
#include "game/net/game_server.h"
#include "game/ui/dialogs/dialog_builder.h"
#include "game/ui/framework/screen_manager.h"
#include "platform/log.h"
#include "platform/platform.h"

#include <chrono>
#include <fmt/format.h>
#include <thread>

namespace {

constexpr double patience = 20; // seconds of the real clock, for each step
constexpr float settleTime = 2; // of game time, until what slides in stands

bool Until(Engine& engine, const std::function<bool()>& holds) {
	for (const double end = engine.platform.clock.Steady() + patience;
		 engine.platform.clock.Steady() < end;) {
		engine.Step(frameLength, false);
		if (holds()) return true;
		std::this_thread::sleep_for(std::chrono::microseconds(200));
	}
	return false;
}

bool Reach(Engine& engine, int screen) {
	if (screen == ScreenId::Waiting || screen == ScreenId::BackToBattle)
		screen = ScreenId::AreaMap; // there is nothing to see on these, they lead on
	const bool reached = Until(engine, [&engine, screen] {
		if (DialogBuilder::IsOpen()) engine.input.Press(Input::Key::Escape); // read the news another time
		return ScreenManager::CurrentScreenKind() == screen &&
			   ScreenManager::CurrentPhase() == ScreenManager::Phase::Idle;
	});
	if (!reached)
		Log(fmt::format("Screen {} did not come up; {} did", screen, ScreenManager::CurrentScreenKind()));
	return reached;
}

// Whatever the server answers; a screen that misses something shows it.
void Ask(Engine& engine, const std::function<void(GameServer::Done, GameServer::Failed)>& request) {
	const auto ended = std::make_shared<bool>(false);
	request([ended] { *ended = true; },
		[ended](int code) {
			Log(fmt::format("A request was refused: {}", code));
			*ended = true;
		});
	Until(engine, [ended] { return *ended; });
}

// The last floor that he has cleared, else his first one, a helper for it, and his first card. A battle that
// waits keeps its own.
void Choose(Engine& engine) {
	PlayerState& player = GameServer::Player();
	const bool isFree = !GameServer::BattlePending();
	for (const auto& [id, floor] : GameServer::Catalogue().floors) {
		const StagePtr stage = floor->GetStage();
		if (!stage || stage->area == GameCatalogue::eventArea || floor->itemsNeeded > 0) continue;
		if (player.floor && !(isFree && stage->IsCleared())) continue;
		player.SetArea(stage->area);
		player.SetStage(stage->id);
		player.SetFloor(id);
	}
	if (player.floor) {
		Ask(engine,
			[&](auto done, auto failed) { GameServer::GetFloorHelpers(player.floor->id, done, failed); });
	}
	if (!player.helpers.empty() && isFree) player.SetSupport(player.helpers.front());
	Ask(engine, [](auto done, auto failed) { GameServer::GetFriends(done, failed, true); });
	if (const auto& cards = player.profile->cards.cards; !cards.empty())
		player.focusCard = player.detailCard = cards.begin()->second;
}

// What a screen is sent on the way to it.
void Fetch(Engine& engine, int screen) {
	const auto rankings = [](auto done, auto failed) { RankingManager::Instance().Refresh(done, failed); };
	const auto rewards = [](auto done, auto failed) { GameServer::GetRewardList(0, 0, 0, done, failed); };
	switch (screen) {
	case ScreenId::FriendRequests: return Ask(engine, GameServer::GetFriendRequests);
	case ScreenId::Ranking: return Ask(engine, rankings);
	case ScreenId::Inbox: return Ask(engine, InboxManager::RequestList);
	case ScreenId::Rewards: return Ask(engine, rewards);
	}
}

// Its result can only be seen after a victory.
void WinFloor(Engine& engine) {
	Ask(engine, GameServer::EnterFloor);
	PlayerState& player = GameServer::Player();
	player.SetWaveIndex(int(player.waves.size()));
	Ask(engine, [](auto done, auto failed) { GameServer::ClearFloor("{}", done, failed); });
}

// The chosen card as if it had just grown, or taken its next form.
void GrowCard(bool evolves) {
	const CardPtr card = GameServer::Player().focusCard;
	CardWork& work = GameServer::Player().Of<CardWork>();
	work.before = card->WithLevel(card->Level() / 2);
	if (!evolves) return;
	work.before = *card;
	GameServer::Player().focusCard = std::make_shared<Card>(CardWork::Evolved(*card));
}

bool LogIn(Engine& engine) {
	const bool hasBattle = GameServer::BattlePending();
	if (hasBattle) GameConstants::modeFeatureEnabled = false; // it would begin at once
	PublisherService::Instance().Login(LoginType::guest);
	if (!Reach(engine, ScreenId::AreaMap)) return false;
	if (hasBattle) GameConstants::modeFeatureEnabled = true;
	// What a player is told once; it is kept for each of them.
	LocalSettings& settings = LocalSettings::Instance();
	for (auto* tip : {&settings.tip1Seen, &settings.tip2Seen, &settings.tip3Seen}) *tip = true;
	settings.promptCount = 3;
	Choose(engine);
	return true;
}

} // namespace

bool ShowScreen(Engine& engine, int id) {
	if (!GameServer::HasPlayer() && !Reach(engine, ScreenId::TitleLogin)) return false;
	if (!ScreenManager::IsKnown(id)) {
		Log(fmt::format("There is no screen {}", id));
		return false;
	}
	if (id == ScreenId::TitleLogin) return true;
	if (!GameServer::HasPlayer() && !LogIn(engine)) return false;
	if (id == ScreenId::FloorResult) WinFloor(engine);
	Fetch(engine, id);
	if (id == ScreenId::PowerUpResult || id == ScreenId::EvolutionResult)
		GrowCard(id == ScreenId::EvolutionResult);
	if (id != ScreenId::AreaMap) {
		ScreenManager::ChangeScreen(id);
		if (!Reach(engine, id)) return false;
	}
	for (float time = 0; time < settleTime; time += frameLength) engine.Step(frameLength, false);
	return true;
}
