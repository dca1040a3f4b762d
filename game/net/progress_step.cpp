/*
 * Keeps the step of the guided start in LocalSettings; a player who isn't known yet counts as
 * still being guided, whatever the step.
 */
#include "game/net/progress_step.h"

#include "game/core/local_settings.h"
#include "game/net/game_server.h"

#include <algorithm>

namespace ProgressStep {

bool IsActive() {
	const LocalSettings& settings = LocalSettings::Instance();
	const auto& profile = GameServer::Player().profile;
	const bool isKnown = settings.loginValue > 1 && profile && profile->userId != 1;
	return !isKnown || settings.tutorialStep <= lastGuided;
}

int Get() { return std::min<int>(LocalSettings::Instance().tutorialStep, finished); }
void Set(int step) { LocalSettings::Instance().tutorialStep = step; }
// At 90 this stores 91, which Get still returns as 90.
void Advance() { Set(Get() + 1); }
void Reset() { Set(0); }

} // namespace ProgressStep
