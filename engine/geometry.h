#pragma once

#include "engine/maths.h"

#include <array>
#include <span>
#include <vector>

// What glm and the standard library leave out. Areas include their edges.
namespace Geometry {

// The share of the way from a to b; neither is kept between its ends.
inline float ShareOf(float a, float b, float value) { return (value - a) / (b - a); }
inline float Remap(float a, float b, float c, float d, float value) {
	return glm::mix(c, d, ShareOf(a, b, value));
}

Vec2 DirectionOf(float degrees); // 0 is up, 90 to the right
Vec2 RandomDirection(Random&);
Vec2 RotateAround(Vec2 point, Vec2 centre, float degrees); // above 0 to the left, as objects turn
Vec2 CentroidOf(std::span<const Vec2>);                    // of at least one

bool Overlap(const Rect&, const Rect&);
bool Contains(const Rect&, Vec2);

// Makes half as many random exchanges as there are things.
template <class T> void Shuffle(std::span<T> things, Random& random) {
	const int count = int(things.size());
	for (int i = 0; i < count / 2; ++i) {
		const int a = random.Range(0, count), b = random.Range(0, count);
		std::swap(things[a], things[b]);
	}
}

// Places on a texture. Corners run lower left, upper left, upper right, lower right.
using Corners = std::array<Vec2, 4>;
Corners CornersOf(const Rect&);
Rect RectOf(const Corners&);
// The same four as a strip: lower left, lower right, upper left, upper right; and back.
inline Corners ToStrip(const Corners& ring) { return {ring[0], ring[3], ring[1], ring[2]}; }
inline Corners ToRing(const Corners& strip) { return {strip[0], strip[2], strip[3], strip[1]}; }
// The share of a texture that a picture covers, in pixels from the upper left corner. A height below 0 is
// the width.
Rect FromPixels(Vec2 centre, Vec2 size, float side);
// Into the area.
std::vector<Vec2> MapInto(std::span<const Vec2> points, const Rect& area);
Rect Enclosing(std::span<const Vec2>); // around at least one
// Equal cells of the area, from its lower left corner to the right and then up.
std::vector<Rect> CutGrid(int columns, int rows, const Rect& area = {});
// Turns a texture about its middle, as a material's `uv`.
Mat4 TurnedUv(float degrees);

// How a picture breaks.
struct Cut {
	int columns = 3, rows = 3;
	float jitter = 0.4f;    // by which the crossings of its lines are out of place, in cells; 0 cuts evenly
	bool triangles = false; // four in every cell
};
// The pieces as shares of the picture, column by column from its lower left corner. A triangle has its last
// corner twice.
std::vector<Corners> Break(const Cut&, Random&);

} // namespace Geometry
