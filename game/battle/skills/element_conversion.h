#pragma once

#include <vector>

class Battle;
struct GemsCleared;

// Lets cleared gems of some elements attack as others too, at a fraction of their strength.
struct ElementConversion {
	std::vector<int> sources, targets;
	float fraction = 1;

	void Apply(Battle&, const GemsCleared&) const;
};
