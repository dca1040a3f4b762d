#pragma once

#include "game/battle/rules/battle_signs.h"
#include "game/core/behaviour.h"

#include <algorithm>

// What the player must do to hurt an enemy, and how far he has come: its sign and what it counts, on a plate
// that turns green when it is done and red when the move went past it. Enemies that feed on gems show what
// they have eaten.
class WishView : public BehaviourBase {
public:
	float room = 0; // in pixels, for the whole plate

	void Show(const EnemyDemand&, const EnemyBonds&, int sign);
	bool IsShown() const { return width > 0; }
	float Width() const { return std::min(width, room); }

private:
	void AddCombos(const EnemyDemand&);
	void AddPip(bool isMade, Colour);
	void AddPicture(const char* atlas, std::string_view name, float size, float alpha = 1);
	float Take(float size); // the middle of the next piece

	EnemyDemand shown;
	int food = 0, eaten = 0, sign = 0;
	float width = 0;
};
