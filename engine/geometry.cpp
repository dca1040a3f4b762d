#include "engine/geometry.h"

#include <glm/gtc/matrix_transform.hpp>

#include <algorithm>
#include <cmath>

namespace Geometry {

Vec2 DirectionOf(float degrees) {
	const float angle = glm::radians(degrees);
	return {std::sin(angle), std::cos(angle)};
}

Vec2 RandomDirection(Random& random) { return DirectionOf(random.Range(0.0f, 360.0f)); }

bool Overlap(const Rect& a, const Rect& b) {
	return a.x <= b.x + b.width && b.x <= a.x + a.width && a.y <= b.y + b.height && b.y <= a.y + a.height;
}

bool Contains(const Rect& area, Vec2 point) { return Overlap(area, {point.x, point.y, 0, 0}); }

Corners CornersOf(const Rect& area) {
	const Vec2 low{area.x, area.y}, high = low + Vec2(area.width, area.height);
	return {low, {low.x, high.y}, high, {high.x, low.y}};
}

Rect RectOf(const Corners& corners) {
	const Vec2 size = corners[2] - corners[0];
	return {corners[0].x, corners[0].y, size.x, size.y};
}

Rect FromPixels(Vec2 centre, Vec2 size, float side) {
	if (size.y < 0) size.y = size.x;
	const Vec2 low = Vec2(centre.x, side - centre.y) - size / 2.0f;
	return {low.x / side, low.y / side, size.x / side, size.y / side};
}

std::vector<Vec2> MapInto(std::span<const Vec2> points, const Rect& area) {
	std::vector<Vec2> mapped;
	for (const Vec2 point : points)
		mapped.push_back(Vec2(area.x, area.y) + point * Vec2(area.width, area.height));
	return mapped;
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
	return glm::translate(turned, -middle);
}

} // namespace Geometry
