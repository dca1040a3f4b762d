#pragma once

#include "game/core/service.h"
#include "game/net/player_state.h"
#include "platform/loop.h"

struct Platform;

// What GameServer knows between two answers.
class GameSession : public Service<GameSession> {
public:
	explicit GameSession(Platform& platform) : platform(platform) {}

	void Reset(); // as before the first login
	void StartGate(int seconds);

	Platform& platform;
	std::unique_ptr<PlayerState> player = std::make_unique<PlayerState>();
	std::unique_ptr<GameCatalogue> catalogue = std::make_unique<GameCatalogue>();
	Signal<> refreshNotice, allDataReset;
	bool gateOpen = false; // the gated notices may be shown
	Timer gate, loginAgain;
};
