#pragma once

#include "engine/painter.h"
#include "engine/render.h"

#include <span>
#include <vector>

// A band around a flat shape that fades out away from it, as a shadow or a shine: from a line to another of
// as many corners. Closed lines go round.
void AddFadingBand(Quads&, std::span<const Vec2> line, std::span<const Vec2> outer, Colour, bool isClosed);

// The shadow of a flat shape, which falls away from a point in the shape's own units.
class ShadowStrip : public Renderer {
public:
	ShadowStrip();
	Bounds LocalBounds() const override;
	void Paint(Painter&) const override;

	std::vector<Vec2> shape; // closed
	Vec2 light{0};
	float reach = 30;
	Colour colour{1, 1, 1, 0.3f};
};

// The corners pushed away from a point; one that lies there stays.
std::vector<Vec2> PushedFrom(Vec2 point, std::span<const Vec2> corners, float distance);
