/*
 * Computes directions, rectangles, grids and broken pieces, mostly as shares of a texture. The
 * functions keep nothing between calls, and the random ones draw from the generator they are
 * given. A rectangle is its lower left corner and size; Corners run round it, and CornersOf and
 * RectOf convert between the two. Break builds on these corners and on CentroidOf.
 */
#include "engine/geometry.h"

#include <glm/gtc/matrix_transform.hpp>

#include <algorithm>
#include <cmath>
#include <numeric>

namespace Geometry {

Vec2 DirectionOf(float degrees) {
	const float angle = glm::radians(degrees);
	return {std::sin(angle), std::cos(angle)};
}

Vec2 RandomDirection(Random& random) { return DirectionOf(random.Range(0.0f, 360.0f)); }

Vec2 RotateAround(Vec2 point, Vec2 centre, float degrees) {
	const float angle = glm::radians(degrees), c = std::cos(angle), s = std::sin(angle);
	const Vec2 arm = point - centre;
	// With a centre of (0, 0) and 90 degrees, (1, 0) goes to (0, 1).
	return centre + Vec2(arm.x * c - arm.y * s, arm.x * s + arm.y * c);
}

Vec2 CentroidOf(std::span<const Vec2> points) {
	return std::accumulate(points.begin(), points.end(), Vec2(0)) / float(points.size());
}

bool Overlap(const Rect& a, const Rect& b) {
	// Touching edges count as overlap, which lets Contains ask with a rectangle of no size.
	return a.x <= b.x + b.width && b.x <= a.x + a.width && a.y <= b.y + b.height && b.y <= a.y + a.height;
}

bool Contains(const Rect& area, Vec2 point) { return Overlap(area, {point.x, point.y, 0, 0}); }

Corners CornersOf(const Rect& area) {
	const Vec2 low{area.x, area.y}, high = low + Vec2(area.width, area.height);
	return {low, {low.x, high.y}, high, {high.x, low.y}};
}

Rect RectOf(const Corners& corners) {
	// Only the lower left and upper right corners are read, so the four must form an upright
	// rectangle.
	const Vec2 size = corners[2] - corners[0];
	return {corners[0].x, corners[0].y, size.x, size.y};
}

Rect FromPixels(Vec2 centre, Vec2 size, float side) {
	if (size.y < 0) size.y = size.x;
	// Pixels count from the top, shares from the bottom. With side 100, centre (30, 20) and size
	// (10, -1) the result is 0.25, 0.75, 0.1, 0.1.
	const Vec2 low = Vec2(centre.x, side - centre.y) - size / 2.0f;
	return {low.x / side, low.y / side, size.x / side, size.y / side};
}

std::vector<Vec2> MapInto(std::span<const Vec2> points, const Rect& area) {
	std::vector<Vec2> mapped;
	for (const Vec2 point : points)
		mapped.push_back(Vec2(area.x, area.y) + point * Vec2(area.width, area.height));
	return mapped;
}

Rect Enclosing(std::span<const Vec2> points) {
	// Starting from the first point rather than from zero keeps the origin out of the result.
	Vec2 low = points[0], high = low;
	for (const Vec2 point : points) {
		low = glm::min(low, point);
		high = glm::max(high, point);
	}
	return {low.x, low.y, high.x - low.x, high.y - low.y};
}

std::vector<Rect> CutGrid(int columns, int rows, const Rect& area) {
	const Vec2 size{area.width / float(columns), area.height / float(rows)};
	std::vector<Rect> cells;
	for (int row = 0; row < rows; ++row) {
		for (int column = 0; column < columns; ++column)
			cells.push_back({area.x + size.x * float(column), area.y + size.y * float(row), size.x, size.y});
	}
	return cells;
}

Mat4 TurnedUv(float degrees) {
	const Vec3 middle{0.5f, 0.5f, 0};
	const Mat4 turned = glm::rotate(glm::translate(Mat4(1), middle), glm::radians(degrees), {0, 0, 1});
	// The last factor applies first: the middle moves to the origin, the turn follows, and the
	// middle moves back.
	return glm::translate(turned, -middle);
}

// Outer crossings stay on the edge that they lie on.
std::vector<Corners> Break(const Cut& cut, Random& random) {
	const int columns = cut.columns, rows = cut.rows;
	std::vector<Vec2> crossings;
	for (int column = 0; column <= columns; ++column) {
		for (int row = 0; row <= rows; ++row) {
			const auto shift = [&](int line, int count) {
				// The first and last lines give remainder 0 and stay put. With a jitter of 0.4
				// neighbouring lines still keep 0.2 of a cell between them; from 0.5 on they could
				// meet or cross.
				return line % count == 0 ? 0 : random.Range(-cut.jitter, cut.jitter);
			};
			const float x = float(column) + shift(column, columns), y = float(row) + shift(row, rows);
			crossings.push_back(Vec2(x, y) / Vec2(columns, rows));
		}
	}
	std::vector<Corners> pieces;
	for (int column = 0; column < columns; ++column) {
		for (int row = 0; row < rows; ++row) {
			// Crossings lie column by column, rows + 1 in each. With three rows, column 1 and row
			// 2 start at 6, and the neighbour to the right is 10.
			const Vec2* left = &crossings[std::size_t(column * (rows + 1) + row)];
			const Vec2* right = left + rows + 1;
			const Corners cell{left[0], left[1], right[1], right[0]};
			if (!cut.triangles) {
				pieces.push_back(cell);
				continue;
			}
			const Vec2 middle = CentroidOf(cell);
			// Each side of the cell forms a triangle with the middle, which stands twice to fill
			// four corners.
			for (int i = 0; i < 4; ++i) pieces.push_back({cell[i], cell[(i + 1) % 4], middle, middle});
		}
	}
	return pieces;
}

} // namespace Geometry
