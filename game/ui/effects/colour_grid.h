#pragma once

#include "engine/render.h"

#include <functional>

// A plane that shows nothing but colours, cut along these lines: `colourAt` gives each of their crossings its
// own. Places count from the parent's place, x to the right and y downwards.
MeshRenderer& AddColourGrid(GameObject& parent, const std::vector<float>& columns,
	const std::vector<float>& rows, float z, const std::function<Colour(Vec2)>& colourAt);
