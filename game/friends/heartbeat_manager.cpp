#include "game/friends/heartbeat_manager.h"

#include "game/core/common.h"
#include "game/core/event_hub.h"
#include "game/core/game_constants.h"
#include "game/net/friends.h"

#include <algorithm>

static constexpr float checkSeconds = 10;

HeartbeatManager::HeartbeatManager()
	: loggedIn(EventHub::loggedIn.Connect([this] { Beat(); })),
	  homeShown(EventHub::homeShown.Connect([this](ScreenBase&) {
		  if (GameServer::Player().profile) BeatIfDue();
	  })) {}

void HeartbeatManager::Tick(float seconds) {
	elapsed += seconds;
	if (elapsed <= checkSeconds) return;
	elapsed = 0;
	BeatIfDue();
}

static int Interval() { return GameConstants::HeartbeatIntervalMinutes() * 60; }

void HeartbeatManager::ResetTimer() { nextTime = Common::GetServerUnixTime() + Interval(); }

void HeartbeatManager::ComeBackIn(int seconds) {
	nextTime = std::min(nextTime, Common::GetServerUnixTime() + seconds);
}

void HeartbeatManager::BeatIfDue() {
	const int left = nextTime - Common::GetServerUnixTime();
	if (left < 0 || left > Interval()) Beat(); // no beat is further away, unless the clock was ahead
}

// The next one is due an interval after this one, also when it fails.
void HeartbeatManager::Beat() {
	ResetTimer();
	const auto& profile = GameServer::Player().profile;
	if (profile && profile->userId != 1) GameServer::GetFriends({}, {}, true);
}
