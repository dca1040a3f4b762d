#pragma once

#include "game/core/delay_timer.h"
#include "game/core/service.h"
#include "game/net/player_state.h"

struct Platform;

// What GameServer knows between two answers.
class GameSession : public Service<GameSession> {
public:
	explicit GameSession(Platform& platform);
	~GameSession();

	void Reset();                // as before the first login
	void StartGate(int seconds); // below 0 there is nothing to wait for

	Platform& platform;
	std::unique_ptr<PlayerState> player = std::make_unique<PlayerState>();
	std::unique_ptr<GameCatalogue> catalogue = std::make_unique<GameCatalogue>();
	Signal<> refreshNotice, allDataReset;
	Signal<std::string, std::string> reportHandler;
	bool gateOpen = false; // there is an urgent notice to ask for
	Timer loginAgain;

private:
	void ReportFault(const std::string& text);

	std::set<std::string> faults; // of this run
	DelayTimer gate;
};
