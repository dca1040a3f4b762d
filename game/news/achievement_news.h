#pragma once

#include "game/core/manager_root.h"
#include "platform/signal.h"

// Tells the player what the device's game service has just written down.
class AchievementNews : public Manager<AchievementNews> {
public:
	AchievementNews();
	bool NeedsTick() const override { return true; }
	void Tick(float seconds) override;
	static std::string NameOf(int achievement);

private:
	std::string achievement, record; // not told yet
	float quiet = 0;                 // seconds since the last one came
	std::vector<Connection> connections;
};
