#pragma once

#include "engine/painter.h"

#include <span>
#include <vector>

// A band around a flat shape that fades out away from it, as a shadow or a shine: from a line to another of
// as many corners. Closed lines go round.
void AddFadingBand(Quads&, std::span<const Vec2> line, std::span<const Vec2> outer, Colour, bool isClosed);

// The corners pushed away from a point; one that lies there stays.
std::vector<Vec2> PushedFrom(Vec2 point, std::span<const Vec2> corners, float distance);
