/*
 * Builds a landscape from the table entry of its scene and moves it past a camera that stays where
 * it is. BuildAir lays sky, clouds, wheel and motes; Build adds hills, ground and the two rows.
 * Walk only notes a time and a speed; Update then turns them into distances for Roll, which brings
 * tiles and things back to the far end once they are behind. Build or BuildAir has to run before
 * the first Update, which needs the motes. The haze is set in the engine's own fog, so it is not
 * confined to this object.
 */
#include "game/battle/views/stage/backdrop.h"

#include "engine/atlas.h"
#include "engine/engine.h"
#include "engine/painter.h"
#include "engine/particles.h"
#include "game/battle/views/battle_palette.h"
#include "game/battle/views/stage/route_view.h"
#include "game/ui/effects/low_end_particle_switch.h"
#include "game/ui/effects/motions.h"
#include "game/ui/placing.h"
#include "game/ui/scenery.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <fmt/format.h>

namespace {

using BattlePalette::Rgb;

// Something large at the horizon that turns, in the design space.
struct Wheel {
	Vec2 place{0};
	float size = 0, degreesASecond = 0;
};

// What an entry of the table leaves out keeps the value given here.
struct Landscape {
	Colour haze;      // in which the distance disappears
	const char* mote; // what floats in it
	Colour colour;
	float rise;         // units a second; below 0 it falls
	float hills = 112;  // their height; a cave has a roof
	float sight = 44;   // through the haze …
	float clear = 0.5f; // … of which this share is clear
	float pace = 5;     // of the team, in units a second
	float spacing = 7;  // of what stands beside the road
	Wheel wheel{};
};

// In the order of the scenes, the first being scene 1. RegisterBackdrops makes a prefab for each
// entry, so a new one at the end needs no other registration.
const std::array<Landscape, 13> landscapes{{
	{.haze = Rgb(0x8cc8cc),
		.mote = "dot",
		.colour = Rgb(0xffffff, 0.5f),
		.rise = 0.1f,
		.sight = 48,
		.spacing = 8},
	{.haze = Rgb(0x86ac8c),
		.mote = "dot",
		.colour = Rgb(0xe8ff9a, 0.9f),
		.rise = 0.1f,
		.sight = 32,
		.clear = 0.35f,
		.pace = 4,
		.spacing = 5},
	{.haze = Rgb(0x4a3c78), .mote = "dot", .colour = Rgb(0xffd26a, 0.6f), .rise = 0.1f, .hills = 198},
	{.haze = Rgb(0xa0584a),
		.mote = "spark",
		.colour = Rgb(0xffb066, 0.9f),
		.rise = 0.5f,
		.sight = 40,
		.pace = 6},
	{.haze = Rgb(0x5c3c40),
		.mote = "spark",
		.colour = Rgb(0xffa04a, 0.9f),
		.rise = 0.6f,
		.sight = 38,
		.wheel = {{470, 128}, 150, 14}},
	{.haze = Rgb(0x7a2e2a),
		.mote = "spark",
		.colour = Rgb(0xff7a2a, 1),
		.rise = 0.8f,
		.sight = 36,
		.clear = 0.4f,
		.pace = 6},
	{.haze = Rgb(0x74b888),
		.mote = "shape_3",
		.colour = Rgb(0x9ae06a, 0.8f),
		.rise = -0.4f,
		.sight = 36,
		.clear = 0.4f,
		.spacing = 5},
	{.haze = Rgb(0xb8b0e4), .mote = "spark", .colour = Rgb(0xffffff, 0.9f), .rise = 0.1f, .sight = 48},
	{.haze = Rgb(0x54388a),
		.mote = "dot",
		.colour = Rgb(0xc090ff, 0.8f),
		.rise = 0.2f,
		.wheel = {{200, 116}, 190, -4}},
	{.haze = Rgb(0xf0c888),
		.mote = "dot",
		.colour = Rgb(0xfff0c0, 0.7f),
		.rise = 0.2f,
		.sight = 48,
		.clear = 0.6f,
		.pace = 6,
		.spacing = 9},
	{.haze = Rgb(0x44427c),
		.mote = "dot",
		.colour = Rgb(0xffe08a, 0.8f),
		.rise = 0.1f,
		.sight = 34,
		.clear = 0.4f},
	{.haze = Rgb(0xd4eaf8),
		.mote = "dot",
		.colour = Rgb(0xffffff, 0.95f),
		.rise = -0.5f,
		.sight = 38,
		.clear = 0.4f,
		.pace = 4},
	{.haze = Rgb(0x96909c),
		.mote = "dot",
		.colour = Rgb(0xffe0b0, 0.8f),
		.rise = 0.15f,
		.sight = 48,
		.spacing = 9,
		.wheel = {{500, 132}, 120, 22}},
}};

// Scenes count from 1, and the index is not checked: 0 or a number past the table reads outside
// it.
const Landscape& Of(int scene) { return landscapes[scene - 1]; }

// Units of the enemies' world. The ground is tilted against the camera, which would see hardly any sky
// otherwise, and lies under the enemies' feet.
constexpr float tilt = 5.6f;
constexpr float tileLength = 16.38f, tileWidth = 90, roadWidth = 16;
// A tile is exactly 6 pictures long, so the pattern runs on over the joint between two tiles. A
// length that is no whole multiple would show a seam.
constexpr float pictureSize = tileLength / 6; // of the ground; it repeats
// Just before the nearest tile jumps, the other three reach 3 * 16.38 = 49.14 ahead, still past
// the longest sight of 48. A longer sight may need more tiles.
constexpr int tileCount = 4, rowLength = 6;
constexpr float rowEnd = 4.4f, rowAside = 5.2f, rowWidth = 4, thingHeight = 2.2f;
constexpr int moteCount = 14;
constexpr int caveScene = 3;

// In the design space, a little wider than the screen: the camera shakes.
constexpr float margin = 20, horizon = 198;
constexpr Rect sky{-margin, -32, screenSize.x + 2 * margin, 428};

} // namespace

void Backdrop::BuildAir(BattleCameras& cameras) {
	// Has to come first: Paint and the wheel take their pictures from this atlas.
	atlas = fmt::format("backdrop/{}", scene);
	const Landscape& landscape = Of(scene);
	const float sight = landscape.sight;
	Engine::Get().fog = {true, landscape.haze};
	// The sky stands at sight + 1 and must stay within the far plane. Clouds, wheel and hills
	// follow, each a little nearer, so that each covers what is behind it.
	cameras.view->farPlane = sight + 2;

	Object().SetLayer(Layer::View);
	Object().Attach(cameras.world, cameras.rig->LocalPosition());
	Object().SetLocalAngles({tilt, 0, 0});
	Paint(cameras, "sky", sight + 1, sky);
	GameObject& clouds = cameras.AddPlane("clouds", sight + 0.5f).Object();
	AddClouds(AddPart(clouds, "all", sky.x, sky.y), scene, true);
	if (const Wheel& wheel = landscape.wheel; wheel.size > 0) {
		GameObject& plane = cameras.AddPlane("wheel", sight + 0.2f).Object();
		Sprite& turning = AddSprite(plane, atlas.c_str(), "turn", wheel.place.x, wheel.place.y);
		turning.FitTo(Vec2(wheel.size));
		Motion::Spin(turning.Object(), wheel.degreesASecond);
	}
	AddMotes();
}

void Backdrop::Build(BattleCameras& cameras) {
	BuildAir(cameras);
	const float height = Of(scene).hills;
	// The hills stand on the horizon and grow upwards from it: 112 high, they start at 198 - 112 =
	// 86, and the cave's 198 reach up to 0.
	Paint(cameras, "far", Of(scene).sight, {sky.x, horizon - height, sky.width, height});
	AddGround();
	AddRow(-1);
	AddRow(1);
}

void Backdrop::Paint(BattleCameras& cameras, const char* name, float distance, Rect where) {
	GameObject& plane = cameras.AddPlane(name, distance).Object();
	FitToArea(AddSprite(plane, atlas.c_str(), name, 0, 0), where, Fit::Stretch);
}

// Lighter in the middle, where the road is.
void Backdrop::AddGround() {
	constexpr float far = tileWidth / 2, near = roadWidth / 2;
	// Four strips between five lines. Colours blend between the vertices, so the ground is
	// lightest at 0, darkens up to 8 on either side, and stays evenly dark from there.
	constexpr std::array lines{-far, -near, 0.0f, near, far};
	constexpr Colour light(1), shade(0.72f, 0.72f, 0.78f, 1);
	Quads strips;
	strips.AddGrid(int(lines.size()) - 1, 1, [&](int column, int row) {
		const float x = lines[column], end = float(row);
		return Vertex{{x, 0, end * tileLength}, {x / tileWidth, end}, x == 0 ? light : shade};
	});
	// All tiles share this mesh and material.
	const auto mesh = strips.ToMesh();
	const auto material = std::make_shared<Material>();
	material->texture = Engine::Get().resources.Load<Texture>(fmt::format("pictures/ground_{}", scene));
	material->shader = Shader::Solid;
	material->tiling = {tileWidth / pictureSize, tileLength / pictureSize};

	for (int i = 0; i < tileCount; ++i) {
		auto& tile = GameObject::Create("ground", Object());
		// The first tile starts half a length behind the camera, so there is ground below it from
		// the beginning.
		tile.SetLocalPosition({0, -eyeHeight, tileLength * (float(i) - 0.5f)});
		auto& renderer = tile.Add<MeshRenderer>();
		renderer.mesh = mesh;
		renderer.SetMaterial(material);
		ground.push_back(tile);
	}
}

void Backdrop::AddRow(float side) {
	for (int i = 0; i < rowLength; ++i) {
		auto& thing = AddSprite(Object(), atlas.c_str(), "side", 0, 0, 0, Anchor::Lower);
		thing.FitTo({0, thingHeight});
		rows.push_back({thing, side});
		// Each thing gets a stretch as long as the spacing and stands in its middle: with 8 that
		// is 8.4, 16.4 and so on. Place moves it by half a spacing at most, so at first none is
		// nearer than rowEnd.
		Place(rows.back(), rowEnd + Of(scene).spacing * (float(i) + 0.5f));
	}
}

// Somewhere near this point of its row, in some size.
void Backdrop::Place(const Aside& aside, float ahead) {
	Random& random = Engine::Get().random;
	const float out = rowAside + random.Range(0.0f, rowWidth);
	const float half = Of(scene).spacing / 2, nearer = random.Range(-half, half);
	const float size = random.Range(0.8f, 1.4f);
	GameObject& thing = aside.thing->Object();
	thing.SetLocalPosition({aside.side * out, -eyeHeight, ahead + nearer});
	// A negative width mirrors the picture, for about half of them. As place, size and side are
	// drawn anew each time, a thing that comes back looks like another.
	thing.SetLocalScale({random.Value() < 0.5f ? -size : size, size, 1});
	ShowThroughHaze(aside);
}

// Things of the distance have the haze before them.
void Backdrop::ShowThroughHaze(const Aside& aside) {
	const float ahead = aside.thing->Object().LocalPosition().z;
	const auto& [sight, clear] = std::pair(Of(scene).sight, Of(scene).clear);
	// With a sight of 44 and a clear share of 0.5 a thing is solid up to 22, half seen at 33 and
	// gone at 44. A clear share of 1 would divide by zero.
	aside.thing->colour.a = glm::clamp((sight - ahead) / (sight * (1 - clear)), 0.0f, 1.0f);
}

// They float anywhere before the camera; whoever ends comes back elsewhere.
void Backdrop::AddMotes() {
	const Landscape& air = Of(scene);
	motes = AddPart(Object(), "motes").Add<Particles>();
	motes->SetMaterial(Engine::Get().resources.Load<Atlas>("fx")->Cut(air.mote, Shader::Additive));
	motes->colour = air.colour;
	motes->direction = {0.2f, air.rise, 0};
	motes->spread = 30;
	// The speed is without sign; whether motes rise or fall is in the direction above.
	motes->speed = {0.5f * std::abs(air.rise), std::abs(air.rise)};
	motes->size = {0.03f, 0.09f};
	motes->lifetime = {3, 6};
	motes->spin = {-40, 40};
	// None come by themselves: ScatterMotes emits them, to choose their places.
	motes->rate = 0;
	motes->Object().Add<LowEndParticleSwitch>();
}

void Backdrop::ScatterMotes() {
	if (int(motes->Live().size()) >= moteCount) return;
	Random& random = Engine::Get().random;
	// Four out of five calls end here, so that the motes do not all start, and later end,
	// together.
	if (random.Value() > 0.2f) return;
	motes->Emit(1);
	const float ahead = random.Range(4.0f, 14.0f);
	// The ranges widen with the distance, as the view does: 10 units ahead it is 8 to either side,
	// and from the ground up to 4.
	motes->Live().back().position = {
		random.Range(-0.8f, 0.8f) * ahead, random.Range(-eyeHeight, 0.4f * ahead), ahead};
}

void Backdrop::Walk(float seconds, bool hurries) {
	walkSeconds = seconds;
	// A new walk starts from nothing, even if the last one is not over.
	walked = 0;
	walkSpeed = Of(scene).pace * (hurries ? 2 : 1);
}

// Crystals and obelisks hang in the air.
void Backdrop::Float() {
	if (scene != 8 && scene != 9) return;
	constexpr float height = 0.16f, reach = 0.1f, speed = 1.3f;
	for (std::size_t i = 0; i < rows.size(); ++i) {
		GameObject& thing = rows[i].thing->Object();
		Vec3 place = thing.LocalPosition();
		// Set from the clock, not added to the last height, so it cannot drift: between 0.06 and
		// 0.26 over the ground. The index puts neighbours out of step. Only the height changes,
		// which leaves the rest to Roll.
		place.y = -eyeHeight + height + reach * std::sin(float(Time().Now()) * speed + float(i));
		thing.SetLocalPosition(place);
	}
}

void Backdrop::Update() {
	ScatterMotes();
	Float();
	// Also keeps a walk of 0 seconds away from the division below.
	if (walked >= walkSeconds) return;
	// It gathers speed and brakes, and still comes as far as at an even pace.
	const float done = walked / walkSeconds;
	// Counted after `done` is taken, so the first step has length 0.
	walked += Time().Delta();
	// The curve 6 * done * (1 - done) averages 1 and peaks at 1.5 halfway. At pace 5, 2 seconds
	// make about 10 units, with 7.5 a second in the middle.
	Roll(walkSpeed * 6 * done * (1 - done) * Time().Delta());
}

void Backdrop::Roll(float distance) {
	for (const auto& tile : ground) {
		Vec3 place = tile->LocalPosition();
		place.z -= distance;
		// Adds the length of the whole chain instead of setting a fixed place; so the bit it went
		// too far is kept and no gap opens.
		if (place.z < -tileLength) place.z += tileLength * tileCount;
		tile->SetLocalPosition(place);
	}
	for (const Aside& aside : rows) {
		GameObject& thing = aside.thing->Object();
		thing.SetLocalPosition(thing.LocalPosition() - Vec3(0, 0, distance));
		const float ahead = thing.LocalPosition().z;
		// Going back by the length of the row keeps the things in order. With a spacing of 7 that
		// is 42 units, close to a sight of 44, where the haze nearly hides the arrival.
		ahead < rowEnd ? Place(aside, ahead + Of(scene).spacing * rowLength) : ShowThroughHaze(aside);
	}
}

void RegisterBackdrops() {
	for (int scene = 1; scene <= int(landscapes.size()); ++scene) {
		Prefab::Register(fmt::format("backdrop/{}", scene), [scene](GameObject& root) {
			// The scene is captured by value, because this runs long after the loop. It has to be
			// set before Build, which takes everything from it.
			Backdrop& backdrop = scene == caveScene ? root.Add<RouteView>() : root.Add<Backdrop>();
			backdrop.scene = scene;
		});
	}
}
