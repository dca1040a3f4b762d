/*
 * Computes enclosing boxes, curve values, angle conversions and random numbers. ToAngles reads the
 * matrix that the y * x * z order of FromAngles produces, so that order can only be changed in
 * both. Random's state moves one step per number drawn, so results depend on the order of the
 * draws.
 */
#include "engine/maths.h"

#include <algorithm>
#include <bit>
#include <cmath>

Bounds operator*(const Mat4& matrix, const Bounds& box) {
	Vec3 size{0};
	// Absolute values keep the axes from cancelling out: a size of (2, 1, 1) turned by 90 degrees
	// about z gives (1, 2, 1).
	for (int axis = 0; axis < 3; ++axis) size += glm::abs(Vec3(matrix[axis]) * box.size[axis]);
	return {matrix * glm::vec4(box.centre, 1), size};
}

float Curve::At(float time) const {
	if (keys.empty()) return 0;
	// The first key later than `time`, so `span` is above zero even where keys share a time.
	const auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
	if (next == keys.begin()) return keys.front().value;
	if (next == keys.end()) return keys.back().value;

	const Key& from = next[-1];
	const float span = next->time - from.time;
	const float t = (time - from.time) / span;
	const float rest = 1 - t;
	return rest * rest * ((1 + 2 * t) * from.value + t * span * from.out) +
		   t * t * ((3 - 2 * t) * next->value - rest * span * next->in);
}

Quat FromAngles(Vec3 degrees) {
	const Vec3 angles = glm::radians(degrees);
	return glm::angleAxis(angles.y, Vec3(0, 1, 0)) * glm::angleAxis(angles.x, Vec3(1, 0, 0)) *
		   glm::angleAxis(angles.z, Vec3(0, 0, 1));
}

Vec3 ToAngles(Quat rotation) {
	const glm::mat3 m = glm::mat3_cast(rotation);
	// m[column][row]
	const float sine = glm::clamp(-m[2][1], -1.0f, 1.0f);
	Vec3 angles{std::asin(sine), 0, 0};
	if (std::abs(sine) < 0.99999f) {
		angles.y = std::atan2(m[2][0], m[2][2]);
		angles.z = std::atan2(m[0][1], m[1][1]);
	} else {
		// Looking straight up or down, turns about y and z are one.
		angles.y = std::atan2(-m[0][2], m[0][0]);
	}
	angles = glm::degrees(angles);
	return angles - 360.0f * glm::floor(angles / 360.0f);
}

// PCG: a multiplier steps the state, and its upper bits choose how the rest is turned.
Random::Random(std::uint32_t seed) : state(seed + 1442695040888963407u) { Next(); }

std::uint32_t Random::Next() {
	const std::uint64_t old = state;
	state = old * 6364136223846793005u + 1442695040888963407u;
	const auto mixed = std::uint32_t(((old >> 18) ^ old) >> 27);
	const auto turn = int(old >> 59);
	return std::rotr(mixed, turn);
}

// Keeps 24 bits, which a float holds exactly, so rounding can't reach 1.
float Random::Value() { return float(Next() >> 8) / (1 << 24); }

float Random::Range(float low, float high) { return low + (high - low) * Value(); }

int Random::Range(int low, int end) {
	if (end <= low) return low;
	const auto count = std::uint64_t(std::int64_t(end) - low);
	// Scales 32 bits to the range: from 10 to 14, a draw of 2^31 gives 10 + (4 * 2^31 >> 32) = 12.
	return int(low + std::int64_t(count * Next() >> 32));
}
