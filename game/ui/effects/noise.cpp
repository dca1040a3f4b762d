/*
 * Adds up octaves of Perlin noise in three ways, with weights that fall from octave to octave, and
 * lets points wander along it. The wandering functions share one noise, and each axis reads its
 * own row of it, so the axes move differently.
 */
#include "game/ui/effects/noise.h"

#include "engine/engine.h"

#include <glm/gtc/noise.hpp>

#include <algorithm>
#include <cmath>

// `rest` is computed from `whole`, which must stay declared before it.
FractalNoise::FractalNoise(float roughness, float step, float octaves)
	: whole(int(octaves)), step(step), rest(octaves - float(whole)) {
	Random& random = Engine::Get().random;
	shift = Vec2(random.Range(0, 256), random.Range(0, 256));
	// One weight more than whole octaves, for the part of one: 8.36 octaves give 9 weights and a
	// rest of 0.36.
	for (int i = 0; i <= whole; ++i) weights.push_back(std::pow(step, -roughness * float(i)));
}

float FractalNoise::Octave(Vec2 place) const { return glm::perlin(place + shift); }

float FractalNoise::Sum(Vec2 place) const {
	float sum = 0;
	for (int i = 0; i < whole; ++i, place *= step) sum += Octave(place) * weights[i];
	return sum + rest * Octave(place) * weights[whole];
}

float FractalNoise::Plains(Vec2 place, float offset) const {
	float sum = (Octave(place) + offset) * weights[0], weight = sum;
	place *= step;
	for (int i = 1; i < whole; ++i, place *= step) {
		weight = std::min(weight, 1.0f);
		const float signal = (Octave(place) + offset) * weights[i];
		sum += weight * signal;
		// The weight carries the product of the octaves so far, so where the first ones are low
		// the finer ones hardly count.
		weight *= signal;
	}
	return sum + rest * Octave(place) * weights[whole];
}

float FractalNoise::Ridges(Vec2 place, float offset, float gain) const {
	const auto ridge = [&] {
		// Folding at 0 makes a crest wherever the noise changes its sign; squaring sharpens it.
		const float height = offset - std::abs(Octave(place));
		return height * height;
	};
	float signal = ridge(), sum = signal;
	for (int i = 1; i < whole; ++i) {
		place *= step;
		signal = ridge() * std::clamp(signal * gain, 0.0f, 1.0f);
		sum += signal * weights[i];
	}
	return sum;
}

static float Wander(double seconds, float speed, float way) {
	static const FractalNoise noise;
	constexpr float offset = 0.58f, middle = 0.9f;
	// At speed 40 a second moves 0.4 along the row. The offset lifts the sum, and taking off the
	// middle brings it back to about 0.
	return noise.Plains({float(seconds * 0.01 * speed), way}, offset) - middle;
}

Vec3 Wander(double seconds, float speed) {
	return {Wander(seconds, speed, 15.73f), Wander(seconds, speed, 63.94f), Wander(seconds, speed, 0.2f)};
}

float Wander1(double seconds, float speed) { return Wander(seconds, speed, 15.7f); }
