#pragma once

#include "engine/particles.h"
#include "engine/tween.h"

// What effects are made of.

// A light that changes its size and goes out.
struct Glow {
	const char* sprite;
	Vec2 from, to; // times its natural size
	float seconds, delay = 0, alpha = 1;
	float spin = 0; // degrees a second
	Ease ease = Ease::OutCubic;
};
Sprite& AddGlow(GameObject& parent, const Glow&, Colour);

// Particles that fly off at once, or come one after another.
struct Spray {
	const char* sprite;
	int count; // 0: as many as its rate brings
	Interval speed, size, life;
	float gravity = 0;
	Vec3 way{0, 1, 0};
	float spread = 180;
	Vec3 drift{0};
	float damping = 0;
	float gatherFor = 0; // then they run back together
	Interval spin{-180, 180};
	float rate = 0; // a second
};
Particles& AddSpray(GameObject& parent, const Spray&, Colour);
