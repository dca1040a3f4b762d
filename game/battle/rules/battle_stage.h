#pragma once

#include "engine/scheduler.h"
#include "game/battle/rules/battle_hold.h"

class Battle;

// Whether the player may touch gems, enemies and members.
class BattleStage {
public:
	explicit BattleStage(Battle& battle) : battle(battle) {}

	void LockInput();
	void UnlockInput();
	void ResetInputLock();

	// A menu over the battle: no touches, but the clock runs on.
	void SetPaused(bool);
	bool IsInputFree() const { return lockCount == 0 && !paused; }

	// Waits, gives the hold back and saves.
	Coroutine UnlockInputAfter(BattleHold, float seconds);
	// The same for an action that may have cleared the wave: then the input stays locked for the next one.
	Coroutine UnlockInputAfterCheck(BattleHold, float seconds);

	int lockCount = 0;
	int lockAge = 0; // raised by ResetInputLock

private:
	void Tell(bool wasFree);

	Battle& battle;
	bool paused = false;
};
