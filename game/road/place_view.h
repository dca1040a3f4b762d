#pragma once

#include "engine/object.h"

struct Floor;

// A stage or floor as it looks from afar.
struct PlaceLook {
	int scene = 1;
	int boss = 0;       // who waits there, 0: nobody; a monster never met is a shadow
	bool isOpen = true; // else it lies in the dark
	float bossX = 0.8f; // shares of the width: where the boss stands, …
	float textEnd = 0;  // … and how far the land is shaded for a text
};

inline constexpr Colour shadeBelowText{0.08f, 0.07f, 0.2f, 0.7f}; // on a landscape

bool HasMet(int monster);
GameObject& AddPlaceView(GameObject& parent, Rect where, float z, const PlaceLook&);

// A floor in a frame, with its name and what is told of it. y downwards; flat ones have no room for words.
void AddFloorView(GameObject& parent, Rect where, const Floor&);
