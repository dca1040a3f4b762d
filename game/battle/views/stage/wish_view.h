#pragma once

#include "game/battle/rules/battle_signs.h"
#include "game/core/behaviour.h"

#include <algorithm>

class WishRing;

// What the player must do to hurt an enemy, and how far he has come: its sign on a plate that turns green
// when all is done and red when the move went past it, and what it counts in a ring around the body. Enemies
// that feed on gems show what they have eaten.
class WishView : public BehaviourBase {
public:
	float room = 0; // in pixels, for the whole plate
	Ref<WishRing> ring;

	void Show(const EnemyDemand&, const EnemyBonds&, int sign);
	void Strike(); // a hit has hurt the enemy: what was asked for is done with
	bool IsShown() const { return width > 0; }
	float Width() const { return std::min(width, room); }

private:
	void ShowPlate();
	void ShowRing();

	EnemyDemand shown;
	int food = 0, eaten = 0, sign = 0;
	float width = 0;
};
