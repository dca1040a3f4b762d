#pragma once

#include "engine/camera.h"
#include "engine/input.h"

// The design space of all screens: 640 × 960, origin at the upper left corner, y growing downwards.
namespace ScreenSpace {

Vec2 ScreenToDesign(Vec2 screen); // clamped to the screen
Vec2 DesignToScreen(Vec2 design);
GameObject* PickObject(const Camera&, Vec2 screen, std::vector<Layer> layers = {}); // null: nothing there
std::vector<GameObject*> PickAll(
	const Camera&, Vec2 screen, std::vector<Layer> layers = {}); // nearest z first
bool RectContains(const Rect&, Vec2);

} // namespace ScreenSpace
