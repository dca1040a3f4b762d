/*
 * Hands a hold's claim on the turn or the input from owner to owner; whoever gives it up is left
 * with Nothing, so a later Release has no effect.
 */
#include "game/battle/rules/battle.h"

#include <utility>

BattleHold::BattleHold(BattleHold&& other) noexcept
	: battle(other.battle), what(std::exchange(other.what, Nothing)), age(other.age) {}

BattleHold& BattleHold::operator=(BattleHold&& other) noexcept {
	if (this == &other) return *this;
	Release();
	battle = other.battle;
	what = std::exchange(other.what, Nothing);
	age = other.age;
	return *this;
}

void BattleHold::Release() {
	const auto held = std::exchange(what, Nothing);
	if (held == Nothing || battle->state.ended) return;
	if (held == Turn && age == battle->rules.busyAge) --battle->rules.busyCount;
	if (held == Input && age == battle->stage.lockAge) battle->stage.UnlockInput();
}

void BattleHold::LeaveToWave() {
	if (what == Input) {
		// The moved-from hold is empty, so its destructor can't unlock the input early.
		battle->rules.waveHolds.push_back(std::move(*this));
	} else {
		Release();
	}
}
