#pragma once

#include "engine/render.h"

// A sprite as a leaf of cardboard that turns about its upright middle: the side that comes nearer grows.
class Leaf : public Renderer {
public:
	// Once round, in place of the sprite; `edgeOn` runs while nothing of it can be seen, and may change it.
	static void TurnAround(Sprite&, float seconds, Fn edgeOn = {});

	Bounds LocalBounds() const override;
	void Paint(Painter&) const override;

	Ref<Sprite> sprite;
	float angle = 0; // degrees
};
