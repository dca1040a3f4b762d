/*
 * Holds the player and catalogue between answers. Exception lines go masked through the loop to
 * reportHandler, and a delay timer's callback sets gateOpen.
 */
#include "game/net/game_session.h"

#include "game/core/watchdog.h"
#include "platform/log.h"
#include "platform/platform.h"

GameSession::GameSession(Platform& platform) : platform(platform), gate(platform.loop) {
	gate.keep = true;
	gate.SetCallback([this](bool fired) { gateOpen = fired; });
	SetExceptionListener([&loop = platform.loop](std::string_view line) {
		// The task may run after the session is gone, so it carries its own text and looks the
		// instance up anew.
		loop.Post([text = Watchdog::Mask(line)] {
			if (Exists()) Instance().ReportFault(text);
		});
	});
}

GameSession::~GameSession() { SetExceptionListener({}); }

// One that comes back with each frame is no news.
void GameSession::ReportFault(const std::string& text) {
	// Size is tested first: after 20 different texts nothing more is stored or raised.
	constexpr std::size_t most = 20;
	if (faults.size() < most && faults.insert(text).second) reportHandler.Raise("fault", text);
}

void GameSession::Reset() {
	gate.Cancel();
	player = std::make_unique<PlayerState>();
	catalogue = std::make_unique<GameCatalogue>();
}

void GameSession::StartGate(int seconds) {
	if (seconds < 0) return gate.Cancel(); // closes it, too
	if (gateOpen) return;
	gate.SetDuration(seconds);
	gate.Start();
}
