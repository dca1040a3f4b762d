#include "game/ui/scenery.h"

#include "engine/filled_area.h"
#include "game/ui/effects/colour_grid.h"
#include "game/ui/effects/motions.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <array>
#include <fmt/format.h>

void AddClouds(GameObject& sky, int scene, bool pass) {
	constexpr std::array cloudy{1, 2, 7, 8, 10, 12};
	constexpr float way = 1060; // no cloud is in sight all the time
	constexpr struct {
		Vec2 at;
		float size, seconds; // the large ones are near, and fast
	} clouds[] = {{{440, 125}, 1.05f, 133}, {{133, 97}, 1, 178}, {{300, 196}, 0.66f, 267}};
	if (!std::ranges::count(cloudy, scene)) return;
	for (const auto& [at, size, seconds] : clouds) {
		GameObject& layer = AddPart(sky, "cloud", at.x, at.y);
		const auto add = [&layer, size = size](float x) {
			Sprite& cloud = AddSprite(layer, Look::shapes, "cloud", x, 0);
			cloud.scale = Vec2(size);
			cloud.colour.a = 0.28f;
		};
		add(0);
		if (!pass) continue;
		add(way); // is there when the layer starts anew
		Motion::Drift(layer, {-way, 0}, seconds);
	}
}

GameObject& AddScenery(GameObject& parent, Rect where, float z, int scene, float horizon) {
	constexpr int scenes = 13;
	const std::string atlas = fmt::format("backdrop/{}", std::clamp(scene, 1, scenes));

	GameObject& view = AddPart(parent, "scenery", where.x, where.y, z);
	view.Add<FilledArea>().area = {0, -where.height, where.width, where.height};
	const auto add = [&](const char* name, float top, float height, float nearer) -> Sprite& {
		Sprite& sprite = AddSprite(view, atlas.c_str(), name, 0, top, -nearer, Anchor::UpperLeft);
		sprite.FitTo({where.width, height}, Fit::Stretch);
		return sprite;
	};
	const float ground = where.height * horizon;
	const Sprite& sky = add("sky", 0, ground, 0);
	GameObject& clouds = AddPart(view, "clouds", 0, 0, -0.5f);
	clouds.SetLocalScale({sky.scale, 1});
	AddClouds(clouds, scene, false);
	add("ground", ground, where.height - ground, 1);
	Sprite& hills = AddSprite(view, atlas.c_str(), "far", 0, ground, -2, Anchor::LowerLeft);
	hills.FitTo({where.width, 0});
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
