#pragma once

#include "game/battle/rules/battle_observer.h"
#include "game/battle/views/battle_cameras.h"

class Battle;

// All that is seen and touched of a battle: the component on the root of the prefab "battle/view". It is made
// first, watches from the first moment and outlives the battle.
class BattleView : public BehaviourBase, public BattleObserver {
public:
	Ref<BattleCameras> cameras;
	Fn menuAsked; // the player touched the pause button

	// The battle is whole, and starts as soon as this returns.
	virtual void Show(Battle&) {}

	// What explains a sign and stays until the next touch. False: there is nothing to close.
	virtual bool CloseText() { return false; }
};
