#include "game/net/progress_step.h"

#include "game/core/local_settings.h"
#include "game/net/game_server.h"

#include <algorithm>

namespace ProgressStep {

static bool done = false;

bool IsActive() {
	const LocalSettings& settings = LocalSettings::Instance();
	if (done && settings.tutorialStep > lastGuided) return false; // whoever is logged in
	const auto& profile = GameServer::Player().profile;
	if (settings.loginValue <= 1 || !profile || profile->userId == 1) return true;
	done = settings.tutorialStep > lastGuided;
	return !done;
}

int Get() { return std::min<int>(LocalSettings::Instance().tutorialStep, finished); }
void Set(int step) { LocalSettings::Instance().tutorialStep = step; }
void Advance() { Set(Get() + 1); }

void Reset() {
	done = false;
	Set(0);
}

} // namespace ProgressStep
