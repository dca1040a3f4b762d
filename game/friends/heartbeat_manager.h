#pragma once

#include "game/core/manager_root.h"
#include "platform/signal.h"

// Keeps the friend list fresh while somebody plays, and tells the server so. Nobody sees anything of it.
class HeartbeatManager : public Manager<HeartbeatManager> {
public:
	HeartbeatManager();
	bool NeedsTick() const override { return true; }
	void Tick(float seconds) override;
	void Load() override { ResetTimer(); }

	void ComeBackIn(int seconds); // news is to be expected by then

private:
	void ResetTimer();
	void Beat();
	void BeatIfDue();

	float elapsed = 0;
	int nextTime = 0;
	const Connection loggedIn, homeShown;
};
