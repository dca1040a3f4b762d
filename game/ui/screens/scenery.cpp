/*
 * Builds a landscape from three atlas sprites: sky above the horizon, ground below it, and hills
 * standing on the line in front of both.
 */
#include "game/ui/screens/scenery.h"

#include "game/ui/ui_parts.h"

#include <algorithm>
#include <fmt/format.h>

GameObject& AddScenery(GameObject& parent, Rect where, float z, int scene, float horizon) {
	constexpr int scenes = 9;
	const std::string atlas = fmt::format("backdrop/{}", std::clamp(scene, 1, scenes));

	GameObject& view = AddPart(parent, "scenery", where.x, where.y, z);
	const auto add = [&](const char* name, float top, float height, float nearer) -> Sprite& {
		Sprite& sprite = AddSprite(view, atlas.c_str(), name, 0, top, -nearer, Anchor::UpperLeft);
		// Width and height are scaled separately to fill the place exactly.
		sprite.scale = Vec2(where.width, height) / sprite.Size();
		return sprite;
	};
	const float ground = where.height * horizon;
	add("sky", 0, ground, 0);
	add("ground", ground, where.height - ground, 1);
	Sprite& hills = AddSprite(view, atlas.c_str(), "far", 0, ground, -2, Anchor::LowerLeft);
	// One factor for both directions keeps the hills' proportions.
	hills.scale = Vec2(where.width / hills.Size().x);
	return view;
}
