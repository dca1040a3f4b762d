#pragma once

#include "engine/object.h"

#include <vector>

// Shots that come down across the enemies' view. Each skill has its own: more or fewer of them, one after the
// other, in any order or all at once.
class Volley {
public:
	static Volley Fire(GameObject& view, int element, int skill);
	// Seconds from its start until the shot next to this place of the view lands.
	float LandsAt(float x) const;

private:
	struct Shot {
		Vec2 ground{0}; // in the design space
		float lands = 0;
	};
	void Launch(GameObject& view, int element, const Shot&, float size) const;

	std::vector<Shot> shots;
};
