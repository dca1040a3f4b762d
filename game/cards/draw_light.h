#pragma once

#include "engine/maths.h"
#include "game/net/card.h"

#include <algorithm>
#include <array>

struct DrawnCard {
	CardPtr card;
	bool isNew = false; // the first of its kind
};

// The colour that tells how rare a card is before it is seen.
inline Colour LightOfRarity(int rarity) {
	constexpr std::array<Colour, 5> lights{Colour(0.80f, 0.87f, 0.96f, 1), Colour(0.35f, 0.78f, 1, 1),
		Colour(0.74f, 0.46f, 1, 1), Colour(1, 0.56f, 0.26f, 1), Colour(1, 0.80f, 0.22f, 1)};
	return lights[std::clamp(rarity, 1, int(lights.size())) - 1];
}
inline constexpr int highestRarity = 5;
