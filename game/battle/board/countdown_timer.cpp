/*
 * Paints a ring that shrinks with share, from 1 for a full circle to 0 for nothing, over a dark
 * ring that stays whole. Colour and beat are both worked out from share, so the timer keeps no
 * state of its own.
 */
#include "game/battle/board/countdown_timer.h"

#include "engine/painter.h"
#include "game/battle/views/battle_palette.h"

#include <array>
#include <numbers>

namespace {

constexpr int steps = 48;
constexpr float radius = 74, thickness = 9, rim = 3;
using BattlePalette::calm, BattlePalette::soon, BattlePalette::late;

// Clockwise from the top.
void PaintArc(
	Painter& painter, const Material& material, float inner, float outer, float share, Colour colour) {
	std::array<Vertex, 2 * (steps + 1)> vertices;
	std::array<int, 6 * steps> triangles;
	for (int i = 0; i <= steps; ++i) {
		// The steps divide the arc and not the circle, so a short arc is as finely cut. At share 1
		// the last pair of vertices meets the first and closes the ring.
		const float angle = 2 * std::numbers::pi_v<float> * share * float(i) / steps;
		const Vec2 way{std::sin(angle), std::cos(angle)};
		vertices[2 * i] = {{way * inner, 0}, {}, colour};
		vertices[2 * i + 1] = {{way * outer, 0}, {}, colour};
	}
	int next = 0;
	for (int i = 0; i < steps; ++i) {
		// Even vertices are inner and odd ones outer; step 0 gives the triangles 0 1 3 and 0 3 2.
		for (const int corner : {0, 1, 3, 0, 3, 2}) triangles[next++] = 2 * i + corner;
	}
	painter.Draw(material, nullptr, vertices, triangles);
}

} // namespace

void CountdownTimer::Paint(Painter& painter) const {
	const auto material = SharedMaterial();
	const Colour colour =
		share > 0.5f ? glm::mix(soon, calm, (share - 0.5f) * 2) : glm::mix(late, soon, share * 2);
	// The last quarter beats.
	const float beat = share < 0.25f ? 5 * std::abs(std::sin(share * 80)) : 0;
	PaintArc(painter, *material, radius - rim, radius + thickness + rim, 1, BattlePalette::Shade(0.8f));
	PaintArc(painter, *material, radius, radius + thickness + beat, share, colour);
}
