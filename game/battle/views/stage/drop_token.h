#pragma once

#include "game/battle/rules/battle_controller.h"
#include "game/core/behaviour.h"

// What a fallen enemy has left: it lies on the ground until the wave is over, then flies to its counter, or
// opens and lets its coins fly.
class DropToken : public BehaviourBase {
public:
	void Build(const FieldDrop&);
	int EnemySlot() const { return field.enemySlot; }
	void Collect();

private:
	void Idle(), Open(), Pay();
	Coroutine FlyToCounter();

	FieldDrop field;
	Ref<Sprite> picture;
	Routine idling;
};

// They spring from a local place and follow one another to their counter.
void ThrowCoins(GameObject& parent, Vec3 from, int coins);
