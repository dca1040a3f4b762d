#pragma once

#include <cstdint>
#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>
#include <vector>

using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Colour = glm::vec4;
using Quat = glm::quat;
using Mat4 = glm::mat4;

// The lower left corner and the size.
struct Rect {
	float x = 0, y = 0, width = 1, height = 1;
};

struct Bounds {
	Vec3 centre{}, size{};
};

// What encloses a box that is moved and turned.
Bounds operator*(const Mat4&, const Bounds&);

// A curve's point, with the slopes at which the curve comes in and goes out.
struct Key {
	float time, value, in = 0, out = 0;
};

// Hermite between its keys, which are in order of time; held beyond both ends. 0 without keys.
struct Curve {
	std::vector<Key> keys;

	float At(float time) const;
};

// Turns about z first, then x, then y.
Quat FromAngles(Vec3 degrees);
// Each from 0 to 360.
Vec3 ToAngles(Quat);

// The same numbers from the same seed on every machine.
class Random {
public:
	explicit Random(std::uint32_t seed);

	// From 0 up to, but never, 1.
	float Value();
	float Range(float low, float high);
	// `end` is excluded; an empty range gives `low`.
	int Range(int low, int end);
	// There must be one.
	template <class T> auto& PickAnyElement(T&& things) {
		return things[std::size_t(Range(0, int(std::size(things))))];
	}

private:
	std::uint32_t Next();

	std::uint64_t state;
};
