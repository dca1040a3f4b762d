/*
 * Composes landscapes from an atlas, a ground mesh in perspective and slowly moving or still
 * clouds. AddScenery stacks sky, clouds, haze, ground and hills, with smaller z in front;
 * AddBackground puts a veil over the result. Scenes count from 1 and choose the pictures, the haze
 * colour and whether there are clouds.
 */
#include "game/ui/scenery.h"

#include "engine/engine.h"
#include "engine/filled_area.h"
#include "engine/painter.h"
#include "game/ui/effects/colour_grid.h"
#include "game/ui/effects/motions.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <fmt/format.h>

// Expects 1 to landscapeCount and doesn't check it; AddScenery clamps its scene before it gets
// here.
Colour HazeOf(int scene) {
	using Look::Rgb;
	constexpr std::array<Colour, landscapeCount> hazes{Rgb(0x8cc8cc), Rgb(0x86ac8c), Rgb(0x4a3c78),
		Rgb(0xa0584a), Rgb(0x5c3c40), Rgb(0x7a2e2a), Rgb(0x74b888), Rgb(0xb8b0e4), Rgb(0x54388a),
		Rgb(0xf0c888), Rgb(0x44427c), Rgb(0xd4eaf8), Rgb(0x96909c)};
	return hazes[scene - 1];
}

void AddClouds(GameObject& sky, int scene, bool pass) {
	constexpr std::array cloudy{1, 2, 7, 8, 10, 12};
	// Each layer drifts by this much in its time: 1060 in 133 seconds is about 8 units a second
	// for the largest cloud, 1060 in 267 about 4 for the smallest. The second cloud must be
	// exactly this far behind the first, or the restart would show as a jump.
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

// Seen from a standing man's eyes: its picture repeats, smaller towards the horizon, until the haze has it.
static void AddGround(GameObject& view, Rect where, int scene) {
	constexpr int columns = 8, rows = 18;
	constexpr float farthest = 0.03f, clear = 0.5f; // shares of the way down from the horizon
	constexpr float flatness = 0.5f, picturesAcross = 2.5f, shade = 0.3f;
	// For a width of 640 this is 0.5 * 640 / 2.5 = 128.
	const float pictureHeight = flatness * where.width / picturesAcross;
	const float fromMiddle = picturesAcross / 2;

	// The haze lies just behind the ground and reaches as far down as the ground is still partly
	// transparent.
	AddColourGrid(view, {0, where.width}, {where.y, where.y + clear * where.height}, -0.9f,
		[haze = HazeOf(scene)](Vec2) { return haze; });
	Quads land;
	land.AddGrid(columns, rows, [&](int column, int row) {
		// Row 0 is the bottom edge with 1; row 9 gives about 0.17. The rows thus crowd towards the
		// horizon, where the picture changes fastest.
		const float down = std::pow(farthest, float(row) / rows);
		// Full light in the middle, 0.7 at both sides.
		const float across = 2 * float(column) / columns - 1, light = 1 - shade * across * across;
		// Rises from 0 at the far end to 1 halfway down, so the haze shows through only in the
		// distance.
		const float seen = glm::smoothstep(farthest, clear, down);
		// Dividing by down makes the perspective: at the bottom edge 2.5 pictures fit across, at
		// down = 0.5 twice as many. The y is negated because positions here point upwards.
		return Vertex{{(across + 1) / 2 * where.width, -where.y - down * where.height, 0},
			{across * fromMiddle / down, where.height / pictureHeight / down},
			Colour(light, light, light, seen)};
	});
	auto& ground = AddPart(view, "ground", 0, 0, -1).Add<MeshRenderer>();
	ground.mesh = land.ToMesh();
	Material& material = ground.OwnMaterial();
	material.texture = Engine::Get().resources.Load<Texture>(fmt::format("pictures/ground_{}", scene));
	material.offset = {0.5f, 0}; // no seam in the middle
}

GameObject& AddScenery(GameObject& parent, Rect where, float z, int scene, float horizon) {
	scene = std::clamp(scene, 1, landscapeCount);
	const std::string atlas = fmt::format("backdrop/{}", scene);

	GameObject& view = AddPart(parent, "scenery", where.x, where.y, z);
	view.Add<FilledArea>().area = {0, -where.height, where.width, where.height};
	const float ground = where.height * horizon;
	Sprite& sky = AddSprite(view, atlas.c_str(), "sky", 0, 0, 0, Anchor::UpperLeft);
	sky.FitTo({where.width, ground}, Fit::Stretch);
	GameObject& clouds = AddPart(view, "clouds", 0, 0, -0.5f);
	// Cloud places are in the sky picture's own units, so they must be stretched as the sky is.
	clouds.SetLocalScale({sky.scale, 1});
	AddClouds(clouds, scene, false);
	AddGround(view, {0, ground, where.width, where.height - ground}, scene);
	Sprite& hills = AddSprite(view, atlas.c_str(), "far", 0, ground, -2, Anchor::LowerLeft);
	hills.FitTo({where.width, 0});
	return view;
}

GameObject& AddBackground(GameObject& screen, int scene) {
	constexpr float width = screenSize.x, height = screenSize.y;
	GameObject& view = AddScenery(screen, {0, 0, width, height}, 2000, scene, 0.62f);

	Colour middle = Look::groundLow, edge = Look::groundLow;
	middle.a = 0.18f;
	edge.a = 0.35f;
	// The veil is weakest at half height, 0.18, and rises to 0.35 at the top and bottom. The
	// comparison needs the grid to pass the row's value back unchanged.
	AddColourGrid(view, {0, width}, {0, height / 2, height}, -100,
		[=](Vec2 corner) { return corner.y == height / 2 ? middle : edge; });
	return view;
}
