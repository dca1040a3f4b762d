#pragma once

#include "game/battle/views/battle_view.h"

struct BattleSetup;

// What teaches a newcomer in a battle: the prefab "battle/tutorial". It sees what the views see, and may
// prepare the battle beforehand.
class BattleTutorial : public BattleView {
public:
	virtual void Prepare(BattleSetup&) {}
};
