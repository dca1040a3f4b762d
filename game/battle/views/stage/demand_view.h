#pragma once

#include "game/battle/rules/battle_signs.h"
#include "game/core/behaviour.h"

// What the player must do to hurt an enemy, in an arc above it: so many combos, or the elements still to be
// cleared.
class DemandView : public BehaviourBase {
public:
	float reach = 0; // of the marks around the enemy's middle

	void Show(const EnemyDemand&, int combosDone);
};
