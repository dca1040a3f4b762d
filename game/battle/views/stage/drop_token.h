#pragma once

#include "game/battle/rules/battle_controller.h"
#include "game/core/behaviour.h"

// What a fallen enemy has left: it lies on the ground until the wave is over, then flies to its counter.
class DropToken : public BehaviourBase {
public:
	void Build(const FieldDrop&);
	int EnemySlot() const { return field.enemySlot; }
	void Collect() { StartCoroutine(FlyToCounter()); }

private:
	Coroutine FlyToCounter();

	FieldDrop field;
};

// They spring from a local place and follow one another to their counter.
void ThrowCoins(GameObject& parent, Vec3 from, int coins);
