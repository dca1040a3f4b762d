#pragma once

#include "engine/scheduler.h"

// Hosts every sequence of a battle and ends them with it.
class BattleTimeKeeper : public CoroutineHost {
public:
	using CoroutineHost::CoroutineHost;
	using CoroutineHost::EndAll;

	// By game time: at a scale of 0.3 a delay of 0.6 takes two seconds of the player's.
	Coroutine SetTimeScaleAfter(float delay, float scale);
};
