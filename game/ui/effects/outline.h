#pragma once

#include "engine/render.h"

// A rim in one colour around what a sprite shows, in the colour of its own material.
class Outline : public Renderer {
public:
	// Below the sprite's object and behind it, so many of its units wide.
	static Outline& Around(Sprite&, Colour, float width);

	void Paint(Painter&) const override;

private:
	Ref<const Sprite> sprite;
	float width = 0;
};
