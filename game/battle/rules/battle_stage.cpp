/*
 * Counts the locks on the player's input and tells the observer only when the answer of
 * IsInputFree flips, so nested locks go unreported. The coroutines carry a hold through a delay
 * and then save the battle.
 */
#include "game/battle/rules/battle.h"

#include <algorithm>

void BattleStage::LockInput() {
	const bool wasFree = IsInputFree();
	++lockCount;
	Tell(wasFree);
}

void BattleStage::UnlockInput() {
	const bool wasFree = IsInputFree();
	// An unlock that comes after a reset finds the count at 0 and must not push it below.
	lockCount = std::max(lockCount - 1, 0);
	if (lockCount == 0 && battle.state.snapshotDue) battle.state.WriteSnapshotNow();
	Tell(wasFree);
}

void BattleStage::ResetInputLock() {
	const bool wasFree = IsInputFree();
	lockCount = 0;
	++lockAge;
	Tell(wasFree);
}

void BattleStage::SetPaused(bool value) {
	const bool wasFree = IsInputFree();
	paused = value;
	Tell(wasFree);
}

void BattleStage::Tell(bool wasFree) {
	if (IsInputFree() != wasFree && !battle.state.ended) battle.observer.InputChanged(IsInputFree());
}

Coroutine BattleStage::UnlockInputAfter(BattleHold hold, float seconds) {
	co_await Seconds(seconds);
	hold.Release();
	battle.state.WriteSnapshot();
}

Coroutine BattleStage::UnlockInputAfterCheck(BattleHold hold, float seconds) {
	co_await Seconds(seconds);
	co_await NextFrame();
	if (battle.rules.IsAnyEnemyLeft()) {
		hold.Release();
		battle.state.WriteSnapshot();
	} else {
		// The input stays locked, so WriteSnapshot would only mark the snapshot as due; this one
		// is written at once.
		hold.LeaveToWave();
		battle.state.WriteSnapshotNow();
	}
}
