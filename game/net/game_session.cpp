#include "game/net/game_session.h"

#include "platform/platform.h"

void GameSession::Reset() {
	gate.Cancel();
	gateOpen = false;
	player = std::make_unique<PlayerState>();
	catalogue = std::make_unique<GameCatalogue>();
}

void GameSession::StartGate(int seconds) {
	if (seconds <= 0) gateOpen = true;
	if (!gateOpen) gate = platform.loop.After(seconds, [this] { gateOpen = true; });
}
