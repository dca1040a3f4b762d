#pragma once

#include "game/battle/attributes/enemy_attribute.h"
#include "game/core/behaviour.h"

// What the player must do to hurt an enemy: around it so many combos or the elements still to be cleared, on
// the board the cells from which to clear.
class DemandView : public BehaviourBase {
public:
	float reach = 0; // of the marks around the enemy's middle
	Colour colour{1};

	void Show(const EnemyAttribute::Demand&, int combosDone);
};
