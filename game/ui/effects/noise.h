#pragma once

#include "engine/maths.h"

#include <vector>

// Smooth ups and downs without a pattern: gradient noise in several octaves, each finer and weaker than the
// one before. Two of them differ.
class FractalNoise {
public:
	// `roughness` weakens the finer octaves, `step` makes them finer; a part of an octave counts in part.
	FractalNoise(float roughness = 1.27f, float step = 2.04f, float octaves = 8.36f);

	float Sum(Vec2) const;                  // about 0
	float Plains(Vec2, float offset) const; // rough on its heights, smooth in its valleys
	float Ridges(Vec2, float offset, float gain) const;

private:
	float Octave(Vec2) const; // -1 to 1; 0 at whole numbers

	std::vector<float> weights;
	int whole;
	float step, rest;
	Vec2 shift; // into a part of the noise of its own
};

// Places that drift slowly with the seconds, always the same way round the same middle.
Vec3 Wander(double seconds, float speed);
float Wander1(double seconds, float speed); // about 0
