#include "game/net/game_services.h"

#include "game/core/event_hub.h"
#include "game/core/game_constants.h"
#include "game/core/game_text.h"
#include "game/net/account.h"
#include "platform/platform.h"

GameServices::Ground::Ground(Platform& platform) {
	GameConstants::Reset();
	GameConstants::SetPatchBaseUrl(platform.application.Setting("game.patch", GameConstants::PatchBaseUrl()));
	TextTable::Load(TextTable::ReadFolder(platform.folders.resources / "texts" / "en"));
}

// The server may have forgotten whoever was away for long.
static void CheckSession() {
	if (GameServer::HasPlayer()) GameServer::VerifyAccountQuiet({}, {});
}

static void RenewSession() {
	if (GameServer::HasPlayer()) GameServer::VerifyAccount({}, {});
}

static constexpr float tickSeconds = 1 / 35.0f; // once a frame

GameServices::GameServices(Platform& platform, RequestDialogs& dialogs)
	: ground(platform), clock(platform.clock), settings(platform), prefs(platform), store(platform),
	  queue(platform), calls(platform, dialogs), session(platform) {
	DropOldData(platform);
	const auto tick = [this, &clock = platform.clock, last = platform.clock.Steady()]() mutable {
		const double now = clock.Steady();
		managers.Tick(float(now - std::exchange(last, now)));
	};
	ticking = platform.loop.Every(tickSeconds, tick);
	for (auto* moment : {&platform.lifecycle.didEnterBackground, &platform.lifecycle.willTerminate}) {
		connections.push_back(moment->Connect([this] { managers.SaveAll(); }));
	}
	// Whoever kills the game later hears nothing twice and finds his settings.
	connections.push_back(EventHub::screenShown.Connect([this](ScreenBase&, int) { managers.SaveAll(); }));
	connections.push_back(platform.lifecycle.willEnterForeground.Connect(CheckSession));
	connections.push_back(calls.sessionForgotten.Connect(RenewSession));
}

// Older data than this can't be read any more. Without a version the player is new or has lost his settings:
// what else is kept stays good.
void GameServices::DropOldData(Platform& platform) {
	constexpr int dataVersion = 3;
	const int found = settings.dataVersion;
	if (found >= dataVersion) return;
	if (found > 0) {
		platform.preferences.RemoveAll();
		prefs.Clear();
		KeyedStore::Clear();
	}
	settings.dataVersion = dataVersion;
}
