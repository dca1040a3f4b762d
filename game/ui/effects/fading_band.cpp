/*
 * Builds bands of quads whose inner edge has the full colour and whose outer edge has the same
 * colour at alpha 0, so that blending across a quad makes the fade. The strip feeds its outline,
 * and a copy of it pushed away from the light, into such a band whenever it paints.
 */
#include "game/ui/effects/fading_band.h"

void AddFadingBand(
	Quads& quads, std::span<const Vec2> line, std::span<const Vec2> outer, Colour colour, bool isClosed) {
	const Colour clear = colour * Colour(1, 1, 1, 0);
	const std::size_t count = line.size();
	// Four corners give three quads on an open line and four on a closed one, where the last quad
	// leads back to corner 0.
	for (std::size_t i = 0; i + (isClosed ? 0 : 1) < count; ++i) {
		const std::size_t next = (i + 1) % count;
		quads.Add({{{{line[i], 0}, {}, colour}, {{outer[i], 0}, {}, clear}, {{outer[next], 0}, {}, clear},
			{{line[next], 0}, {}, colour}}});
	}
}

std::vector<Vec2> PushedFrom(Vec2 point, std::span<const Vec2> corners, float distance) {
	std::vector<Vec2> pushed;
	for (const Vec2 corner : corners) {
		const Vec2 way = corner - point;
		const float length = glm::length(way);
		// A corner on the point has no direction, and its length of 0 must not be divided by.
		pushed.push_back(length > 0 ? corner + way / length * distance : corner);
	}
	return pushed;
}

ShadowStrip::ShadowStrip() { OwnMaterial().shader = Shader::Colours; }

Bounds ShadowStrip::LocalBounds() const {
	Vec2 low{0}, high{0};
	for (const Vec2 corner : shape) {
		// A corner may be pushed any way, so the box grows by the reach on all sides.
		low = glm::min(low, corner - reach);
		high = glm::max(high, corner + reach);
	}
	return {Vec3((low + high) / 2.0f, 0), Vec3(high - low, 0)};
}

void ShadowStrip::Paint(Painter& painter) const {
	Quads quads;
	AddFadingBand(quads, shape, PushedFrom(light, shape, reach), colour, true);
	painter.Draw(*SharedMaterial(), nullptr, quads.vertices, quads.triangles);
}
