#include "game/ui/scenery.h"

#include "engine/filled_area.h"
#include "game/ui/effects/colour_grid.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <fmt/format.h>

GameObject& AddScenery(GameObject& parent, Rect where, float z, int scene, float horizon) {
	constexpr int scenes = 13;
	const std::string atlas = fmt::format("backdrop/{}", std::clamp(scene, 1, scenes));

	GameObject& view = AddPart(parent, "scenery", where.x, where.y, z);
	view.Add<FilledArea>().area = {0, -where.height, where.width, where.height};
	const auto add = [&](const char* name, float top, float height, float nearer) -> Sprite& {
		Sprite& sprite = AddSprite(view, atlas.c_str(), name, 0, top, -nearer, Anchor::UpperLeft);
		sprite.scale = Vec2(where.width, height) / sprite.Size();
		return sprite;
	};
	const float ground = where.height * horizon;
	add("sky", 0, ground, 0);
	add("ground", ground, where.height - ground, 1);
	Sprite& hills = AddSprite(view, atlas.c_str(), "far", 0, ground, -2, Anchor::LowerLeft);
	hills.scale = Vec2(where.width / hills.Size().x);
	return view;
}

GameObject& AddBackground(GameObject& screen, int scene) {
	constexpr float width = screenSize.x, height = screenSize.y;
	GameObject& view = AddScenery(screen, {0, 0, width, height}, 2000, scene, 0.62f);

	Colour middle = Look::groundLow, edge = Look::groundLow;
	middle.a = 0.35f;
	edge.a = 0.7f;
	AddColourGrid(view, {0, width}, {0, height / 2, height}, -100,
		[=](Vec2 corner) { return corner.y == height / 2 ? middle : edge; });
	return view;
}
