#pragma once

#include "game/battle/rules/battle_observer.h"
#include "game/core/behaviour.h"

// Counts the groups of a move: at each group as it goes, and all of them before the team attacks.
class ComboView : public BehaviourBase {
public:
	void CountGroup(const GroupClear&, int rowCount);
	void ShowTotal(int comboCount, float attackFactor);
	void EndTotal(float after = 0); // seconds

private:
	Ref<GameObject> total;
};
