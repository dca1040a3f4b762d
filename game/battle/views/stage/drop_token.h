#pragma once

#include "game/battle/rules/battle_controller.h"
#include "game/core/behaviour.h"

// What a fallen enemy has left: it lies on the ground until the wave is over, then flies to its counter.
class DropToken : public BehaviourBase {
public:
	void Build(const FieldDrop&);
	int EnemySlot() const { return enemySlot; }
	bool IsCollected() const { return collected; }
	void Collect(Vec2 counter); // local

private:
	Coroutine FlyToCounter(Vec2 counter);

	Drop drop;
	int enemySlot = 0;
	bool collected = false;
};
