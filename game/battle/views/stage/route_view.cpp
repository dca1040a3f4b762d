/*
 * Builds a cave out of cells along a route and moves it past a camera that stands still. Follow
 * picks the route, measures it and adds walls, lanterns, gate and daylight to the cave, which
 * Build must have made before. From then on a position is one number, the cells walked from the
 * first waypoint: Walk sets the stretch to the next halt, Update eases along it, PoseAt turns the
 * number into a place and a heading, and Stand moves the cave to match.
 */
#include "game/battle/views/stage/route_view.h"

#include "engine/engine.h"
#include "engine/painter.h"
#include "game/battle/rules/battle.h"
#include "game/net/game_server.h"
#include "game/ui/effects/motions.h"
#include "game/ui/ui_parts.h"

#include <array>
#include <cmath>

namespace {

// A cell is as wide as a row of enemies needs.
constexpr float cell = 9, storey = 3.2f, roomHeight = 4.6f, pictureSize = 3;
constexpr int stairSteps = 3;     // in a cell
constexpr float lookAhead = 1.1f; // cells: he turns his head before the corner
constexpr std::array<glm::ivec2, 4> ways{{{0, 1}, {1, 0}, {0, -1}, {-1, 0}}}; // x and z

// Corners from the lower left on, as seen from inside.
void AddWall(Quads& walls, const std::array<Vec3, 4>& corners, float light) {
	// The picture repeats every 3 units, so a cell's wall of 9 takes it three times and the next
	// cell starts on a whole repeat.
	const float width = glm::distance(corners[0], corners[3]) / pictureSize,
				height = glm::distance(corners[0], corners[1]) / pictureSize;
	const Colour colour(light, light, light * 1.06f, 1);
	walls.Add({{{corners[0], {0, 0}, colour}, {corners[1], {0, height}, colour},
		{corners[2], {width, height}, colour}, {corners[3], {width, 0}, colour}}});
}

Vec3 MiddleOf(const PlayerState::Route::Cell& at) {
	return {float(at.x) * cell, float(at.y) * storey, float(at.z) * cell};
}

int Distance(const PlayerState::Route::Cell& a, const PlayerState::Route::Cell& b) {
	return std::abs(a.x - b.x) + std::abs(a.z - b.z);
}

} // namespace

void RouteView::Build(BattleCameras& cameras) {
	BuildAir(cameras);
	cave = AddPart(Object(), "cave");
}

// A battle that is taken up again goes on in the same cave.
void RouteView::Follow(const Battle& battle) {
	PlayerState& player = GameServer::Player();
	const int waves = int(battle.setup.waves.size());
	if (battle.setup.lesson == Lesson::First) {
		route = Route::OfFirstBattle();
	} else if (!battle.setup.battleRecord.empty() && int(Route::Halts(player.KeptRoute()).size()) == waves) {
		// Taken only if its halts match the waves, since wave n stands at halt n - 1. Otherwise a
		// new way is drawn and stored.
		route = player.KeptRoute();
	} else {
		route = Route::Draw(waves, Engine::Get().random);
		player.StoreRoute(route);
	}
	halts = Route::Halts(route);
	lengths = {0};
	for (std::size_t i = 1; i < route.cells.size(); ++i)
		lengths.push_back(lengths.back() + float(Distance(route.cells[i - 1], route.cells[i])));
	const Rooms rooms = FindRooms();
	BuildWalls(rooms);
	HangLanterns(rooms);
	PlaceGate();
	LightTheEnd();
	// Comes last, for Stand also turns the lanterns, which must hang by then.
	StandAt(1);
}

RouteView::Rooms RouteView::FindRooms() const {
	Rooms rooms;
	for (std::size_t i = 1; i < route.cells.size(); ++i) {
		const auto &a = route.cells[i - 1], &b = route.cells[i];
		const int count = Distance(a, b);
		const glm::ivec2 way{(b.x > a.x) - (b.x < a.x), (b.z > a.z) - (b.z < a.z)};
		const float start = float(a.y) * storey,
					rise = float(b.y - a.y) * storey / float(std::max(count - 1, 1));
		// Both end cells stay flat and those between them climb: over 5 cells and one storey of
		// 3.2 the rise is 0.8, so k = 1 goes from 0 to 0.8 and k = 4 from 2.4 to 3.2.
		for (int k = 0; k <= count; ++k) {
			const float low = start + rise * float(std::max(k - 1, 0)),
						high = start + rise * float(std::min(k, count - 1));
			// A leg of no length has no way; the remainder then turns 4, for not found, into 0.
			const int towards = int(std::ranges::find(ways, way) - ways.begin()) % int(ways.size());
			// A corner belongs to two legs, and the earlier one keeps it.
			rooms.try_emplace({a.x + k * way.x, a.z + k * way.y}, Room{low, high, towards});
		}
	}
	return rooms;
}

// Where no other cell goes on there is a wall.
void RouteView::BuildWalls(const Rooms& rooms) {
	Quads walls;
	// From side, ahead and up to x, y and z: for the way {1, 0}, 4 to the right and 2 ahead become
	// x = 2 and z = -4.
	const auto turned = [](glm::ivec2 way, float side, float ahead, float up) {
		return Vec3(
			side * float(way.y) + ahead * float(way.x), up, ahead * float(way.y) - side * float(way.x));
	};
	constexpr float half = cell / 2;
	for (const auto& [at, room] : rooms) {
		const Vec3 middle{float(at.first) * cell, 0, float(at.second) * cell};
		const auto add = [&](glm::ivec2 way, std::array<Vec3, 4> corners, float light) { // side, ahead, up
			for (Vec3& corner : corners) corner = middle + turned(way, corner.x, corner.y, corner.z);
			AddWall(walls, corners, light);
		};
		const glm::ivec2 up = ways[room.towards];
		const int steps = room.high != room.low ? stairSteps : 1;
		for (int i = 0; i < steps; ++i) {
			const float depth = cell / float(steps), near = -half + depth * float(i), far = near + depth;
			const float before = room.low + (room.high - room.low) * float(i) / float(steps);
			// Each tread lies at the top of its step, so the last one meets the next cell's floor:
			// between 0 and 0.8 they are at 0.27, 0.53 and 0.8. A flat cell has a single one, at
			// its low.
			const float height = room.low + (room.high - room.low) * float(i + (steps > 1)) / float(steps);
			add(up,
				{{{-half, near, height}, {-half, far, height}, {half, far, height}, {half, near, height}}},
				0.95f);
			if (height != before)
				add(up,
					{{{-half, near, before}, {-half, near, height}, {half, near, height},
						{half, near, before}}},
					0.6f);
		}
		const float low = room.low + roomHeight, high = room.high + roomHeight;
		// Wound the other way round than the floor, as it is seen from below.
		add(up, {{{half, -half, low}, {half, half, high}, {-half, half, high}, {-half, -half, low}}}, 0.42f);
		// Beside a stair the walls reach from the lowest floor to the highest ceiling, so no gap
		// opens along the slope.
		const float floor = std::min(room.low, room.high), roof = std::max(low, high);
		for (const glm::ivec2 way : ways) {
			if (rooms.contains({at.first + way.x, at.second + way.y})) continue;
			add(way, {{{-half, half, floor}, {-half, half, roof}, {half, half, roof}, {half, half, floor}}},
				way.x != 0 ? 0.66f : 0.78f);
		}
	}
	const auto material = std::make_shared<Material>();
	material->texture = Engine::Get().resources.Load<Texture>(fmt::format("pictures/ground_{}", scene));
	material->shader = Shader::Solid;
	auto& renderer = cave->Add<MeshRenderer>();
	renderer.mesh = walls.ToMesh();
	renderer.SetMaterial(material);
}

// One after the other along the walls, now left, now right.
void RouteView::HangLanterns(const Rooms& rooms) {
	constexpr float aside = 0.4f * cell, height = 2.6f;
	int count = 0;
	for (const auto& [at, room] : rooms) {
		for (const glm::ivec2 way : ways) {
			// The count goes on just at walls, as a neighbour ends the check first. Every second
			// wall gets a lantern, in the map's order: by x, then by z.
			if (rooms.contains({at.first + way.x, at.second + way.y}) || ++count % 2) continue;
			auto& thing = AddSprite(*cave, atlas.c_str(), "side", 0, 0, 0, Anchor::Lower);
			thing.FitTo({0, height});
			thing.Object().SetLocalPosition({float(at.first) * cell + aside * float(way.x),
				(room.low + room.high) / 2, float(at.second) * cell + aside * float(way.y)});
			lanterns.push_back(thing.Object());
			LightUp(thing.Object());
		}
	}
}

// A warm pool on the ground, and a glow around the flame.
void RouteView::LightUp(GameObject& lantern) {
	constexpr float flame = 1.1f, glow = 4.2f, pool = 8;
	constexpr Colour warm{1, 0.62f, 0.24f, 0.5f};
	const auto add = [&](float size, Vec3 place, Vec3 angles) {
		Sprite& light = AddSprite(lantern, Look::shapes, "dot", 0, 0);
		light.FitTo(Vec2(size));
		light.colour = warm;
		light.OwnMaterial().shader = Shader::Additive;
		light.Object().SetLocalPosition(place);
		light.Object().SetLocalAngles(angles);
		return Ref(light);
	};
	// Both are children of the lantern, which Stand turns to the camera, so a negative z keeps
	// them on the viewer's side of it. The pool lies flat, 0.03 above the floor, so that the two
	// don't compete for the same depth.
	Motion::Flicker(*add(glow, {0, flame, -0.1f}, {}), 200);
	add(pool, {0, 0.03f, -1}, {90, 0, 0});
}

// Behind whoever guards it.
void RouteView::PlaceGate() {
	constexpr float ahead = 1.1f, opening = 0.56f; // cells; a share of its width
	const auto tag = std::ranges::find(route.tags, Route::gate);
	// Without a gate, bars stays empty, which Walk checks.
	if (tag == route.tags.end()) return;
	const Pose pose = PoseAt(lengths[tag - route.tags.begin()] + ahead);
	GameObject& place = AddPart(*cave, "gate");
	place.SetLocalPosition(pose.place);
	place.SetLocalAngles({0, pose.degrees, 0});
	Sprite& grid = AddSprite(place, atlas.c_str(), "bars", 0, 0, 0.1f, Anchor::Lower);
	grid.FitTo({opening * cell, 0.92f * roomHeight}, Fit::Stretch);
	bars = grid.Object();
	AddSprite(place, atlas.c_str(), "gate", 0, 0, 0, Anchor::Lower).FitTo({cell, roomHeight}, Fit::Stretch);
}

// Daylight, far behind the last enemy.
void RouteView::LightTheEnd() {
	constexpr float ahead = 4, size = 7;
	constexpr Colour day{1, 0.93f, 0.7f, 0.9f};
	if (halts.empty()) return;
	// Route::Draw ends a way 6 cells past the last halt, enough for these 4 and the look ahead of
	// 1.1.
	const Pose pose = PoseAt(lengths[halts.back()] + ahead);
	for (const float share : {1.0f, 0.5f}) {
		Sprite& light = AddSprite(*cave, Look::shapes, "dot", 0, 0);
		light.FitTo(Vec2(share * size));
		light.colour = day;
		light.OwnMaterial().shader = Shader::Additive;
		light.Object().SetLocalPosition(pose.place + Vec3(0, roomHeight / 2, 0));
		light.Object().SetLocalAngles({0, pose.degrees, 0});
	}
}

// Walking

Vec3 RouteView::PlaceOn(float cells) const {
	// In the first battle the lengths start with 0, 2, 4, 6: for 5 cells i is 3 and share 0.5,
	// halfway between waypoints 2 and 3. There must be two waypoints at least. Beyond either end
	// the share leaves 0 to 1 and the line simply runs on. The divisor of at least 1 allows for
	// two waypoints in the same cell.
	const auto next = std::ranges::upper_bound(lengths, cells);
	const std::size_t i = std::clamp<std::size_t>(next - lengths.begin(), 1, lengths.size() - 1);
	const float share = (cells - lengths[i - 1]) / std::max(lengths[i] - lengths[i - 1], 1.0f);
	return glm::mix(MiddleOf(route.cells[i - 1]), MiddleOf(route.cells[i]), share);
}

RouteView::Pose RouteView::PoseAt(float cells) const {
	const Vec3 place = PlaceOn(cells), ahead = PlaceOn(cells + lookAhead) - place;
	// 0 degrees look along z, 90 along x. In the first battle, at 3.5 cells, the corner at 4
	// already turns him by 50.
	return {place, glm::degrees(std::atan2(ahead.x, ahead.z))};
}

void RouteView::StandAt(int wave) {
	if (halts.empty()) return;
	from = to = lengths[halts[std::clamp(wave, 1, int(halts.size())) - 1]];
	// Equal, so Update has nothing to walk.
	walked = seconds = 0;
	Stand(PoseAt(to));
}

// The camera stays where it is: the cave comes towards it.
void RouteView::Stand(const Pose& pose) {
	const Vec3 turn{0, -pose.degrees, 0};
	cave->SetLocalAngles(turn);
	// The turned place cancels out, which puts the walker's feet at (0, -eyeHeight, 0).
	cave->SetLocalPosition(Vec3(0, -eyeHeight, 0) - FromAngles(turn) * pose.place);
	for (const Ref<GameObject>& lantern : lanterns) lantern->SetLocalAngles({0, pose.degrees, 0});
}

// However long the way is, he comes in time, or even earlier.
void RouteView::Walk(float time, bool hurries) {
	// Lengths rise along the way, so this is the next halt. After the last one he stays where he
	// is.
	const auto next = std::ranges::find_if(halts, [this](int halt) { return lengths[halt] > to; });
	if (next == halts.end()) return;
	from = to;
	to = lengths[*next];
	seconds = hurries ? 0.75f * time : time;
	// The value of from was copied out of lengths, so an exact comparison finds its waypoint.
	if (bars && route.tags[std::ranges::find(lengths, from) - lengths.begin()] == Route::gate)
		Tween(*bars).MoveY(roomHeight, time / 3).Ease(Ease::InSine);
	walked = 0;
}

void RouteView::Update() {
	ScatterMotes();
	if (walked >= seconds) return;
	walked = std::min(walked + Time().Delta(), seconds);
	const float share = walked / seconds;
	// Slow at both ends: a quarter of the time covers 0.16 of the stretch, half of it 0.5. The
	// check above also keeps seconds from being 0 in the division.
	Stand(PoseAt(glm::mix(from, to, share * share * (3 - 2 * share))));
}
