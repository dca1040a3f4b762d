#include "game/net/game_services.h"

#include "game/core/game_constants.h"
#include "game/core/game_text.h"
#include "game/core/watchdog.h"
#include "platform/platform.h"

GameServices::Ground::Ground(Platform& platform) {
	Watchdog::UseClock(&platform.clock);
	GameConstants::Reset();
	GameConstants::SetPatchBaseUrl(platform.application.Setting("game.patch", GameConstants::PatchBaseUrl()));
	TextTable::Load(ReadTextFile(platform.folders.resources / "texts" / "en.txt").value_or(""));
}

GameServices::Ground::~Ground() { Watchdog::UseClock(nullptr); }

static constexpr float tickSeconds = 1 / 35.0f; // once a frame

GameServices::GameServices(Platform& platform, RequestDialogs& dialogs)
	: ground(platform), settings(platform), prefs(platform), store(platform), queue(platform),
	  calls(platform, dialogs), session(platform) {
	ticking = platform.loop.Every(tickSeconds, [this] { managers.Tick(tickSeconds); });
	for (auto* moment : {&platform.lifecycle.didEnterBackground, &platform.lifecycle.willTerminate}) {
		connections.push_back(moment->Connect([this] { managers.SaveAll(); }));
	}
}
