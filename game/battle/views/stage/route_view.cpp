#include "game/battle/views/stage/route_view.h"

#include "engine/engine.h"
#include "engine/painter.h"
#include "game/battle/rules/battle.h"
#include "game/net/game_server.h"
#include "game/ui/ui_parts.h"

#include <array>
#include <cmath>

namespace {

// A cell is as wide as a row of enemies needs.
constexpr float cell = 9, storey = 3.2f, roomHeight = 4.6f, pictureSize = 3;
constexpr int stairSteps = 3;     // in a cell
constexpr float lookAhead = 1.1f; // cells: he turns his head before the corner
constexpr float patch = 2.3f;     // of a wall, each of whose corners has a light of its own
constexpr float gateAhead = 1.5f, wayOutAhead = 2.5f; // cells behind a halt
constexpr Colour dusk{0.46f, 0.42f, 0.74f, 1}, lamplight{0.85f, 0.52f, 0.12f, 0},
	sunlight{0.5f, 0.5f, 0.3f, 0};
constexpr std::array<glm::ivec2, 4> ways{{{0, 1}, {1, 0}, {0, -1}, {-1, 0}}}; // x and z

Vec3 MiddleOf(const PlayerState::Route::Cell& at) {
	return {float(at.x) * cell, float(at.y) * storey, float(at.z) * cell};
}

int Distance(const PlayerState::Route::Cell& a, const PlayerState::Route::Cell& b) {
	return std::abs(a.x - b.x) + std::abs(a.z - b.z);
}

glm::ivec2 WayFrom(const PlayerState::Route::Cell& a, const PlayerState::Route::Cell& b) {
	return {(b.x > a.x) - (b.x < a.x), (b.z > a.z) - (b.z < a.z)};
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
	HangLanterns(rooms);
	BuildGates();
	BuildWalls(rooms);
	StandAt(1);
}

RouteView::Rooms RouteView::FindRooms() const {
	Rooms rooms;
	for (std::size_t i = 1; i < route.cells.size(); ++i) {
		const auto &a = route.cells[i - 1], &b = route.cells[i];
		const int count = Distance(a, b);
		const glm::ivec2 way = WayFrom(a, b);
		const float start = float(a.y) * storey,
					rise = float(b.y - a.y) * storey / float(std::max(count - 1, 1));
		// Behind the last wave the road ends.
		const bool isEnd = !halts.empty() && int(i) == halts.back() + 1;
		for (int k = 0; k <= (isEnd ? int(wayOutAhead) : count); ++k) {
			const float low = start + rise * float(std::max(k - 1, 0)),
						high = start + rise * float(std::min(k, count - 1));
			const int towards = int(std::ranges::find(ways, way) - ways.begin()) % int(ways.size());
			rooms.try_emplace({a.x + k * way.x, a.z + k * way.y}, Room{low, high, towards});
		}
		if (isEnd) break;
	}
	return rooms;
}

// Corners from the lower left on, as seen from inside.
void RouteView::AddWall(Quads& walls, const std::array<Vec3, 4>& corners, float light) const {
	const Vec2 size{glm::distance(corners[0], corners[3]), glm::distance(corners[0], corners[1])};
	const Vec2 patches = glm::ceil(size / patch);
	walls.AddGrid(int(patches.x), int(patches.y), [&](int column, int row) {
		const Vec2 share = Vec2(column, row) / patches;
		const Vec3 place = glm::mix(
			glm::mix(corners[0], corners[3], share.x), glm::mix(corners[1], corners[2], share.x), share.y);
		Colour colour = dusk * Colour(light, light, light, 1);
		for (const Light& lamp : lights) {
			const float near = std::max(1 - glm::distance(place, lamp.place) / lamp.reach, 0.0f);
			colour += lamp.colour * (near * near * (3 - 2 * near));
		}
		return Vertex{place, size * share / pictureSize, colour};
	});
}

// Where no other cell goes on there is a wall.
void RouteView::BuildWalls(const Rooms& rooms) {
	Quads walls;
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
		add(up, {{{half, -half, low}, {half, half, high}, {-half, half, high}, {-half, -half, low}}}, 0.42f);
		const float floor = std::min(room.low, room.high), roof = std::max(low, high);
		for (const glm::ivec2 way : ways) {
			if (rooms.contains({at.first + way.x, at.second + way.y})) continue;
			add(way, {{{-half, half, floor}, {-half, half, roof}, {half, half, roof}, {half, half, floor}}},
				way.x != 0 ? 0.66f : 0.78f);
		}
	}
	const auto material = std::make_shared<Material>();
	material->texture = Engine::Get().resources.Load<Texture>("pictures/cave");
	material->shader = Shader::Solid;
	auto& renderer = cave->Add<MeshRenderer>();
	renderer.mesh = walls.ToMesh();
	renderer.SetMaterial(material);
}

Sprite& RouteView::AddThing(const char* name, Vec3 place, Vec2 size) {
	Sprite& thing = AddSprite(*cave, atlas.c_str(), name, 0, 0, 0, Anchor::Lower);
	thing.FitTo(size, Fit::Stretch);
	thing.Object().SetLocalPosition(place);
	things.push_back(thing);
	return thing;
}

// One in each cell, now left, now right.
void RouteView::HangLanterns(const Rooms& rooms) {
	constexpr float aside = 0.4f * cell, reach = 8.5f;
	constexpr Vec2 size{2.1f, 2.9f};
	for (const auto& [at, room] : rooms) {
		for (const glm::ivec2 way : ways) {
			const bool isTurn = (at.first + at.second + (way.x + way.y > 0)) % 2 == 0;
			if (!isTurn || rooms.contains({at.first + way.x, at.second + way.y})) continue;
			const Vec3 place{float(at.first) * cell + aside * float(way.x), (room.low + room.high) / 2,
				float(at.second) * cell + aside * float(way.y)};
			lanterns.push_back(AddThing("side", place, size).Object());
			lights.push_back({place + Vec3(0, 0.6f * size.y, 0), lamplight, reach});
		}
	}
}

// A long road has a gate behind one of its waves, and daylight waits behind the last.
void RouteView::BuildGates() {
	constexpr float nearer = 0.05f, reach = 9; // than the wall
	constexpr Vec2 wayOut{0.62f * cell, 0.9f * roomHeight}, opening{0.5f * cell, 0.87f * roomHeight};
	const auto add = [this](const char* name, int halt, float ahead, Vec2 size) -> GameObject& {
		const auto &from = route.cells[halt], &next = route.cells[halt + 1];
		const Vec2 way = WayFrom(from, next);
		const Vec3 place = MiddleOf(from) + Vec3(way.x, 0, way.y) * (ahead * cell - nearer);
		GameObject& thing = AddThing(name, place, size).Object();
		thing.SetLocalAngles({0, glm::degrees(std::atan2(way.x, way.y)), 0});
		return thing;
	};
	const auto light = [this](const GameObject& source, Colour colour) {
		lights.push_back({source.LocalPosition() + Vec3(0, roomHeight / 2, 0), colour, reach});
	};
	for (const int halt : halts) {
		if (route.tags[halt] != Route::gate) continue;
		light(add("gate", halt, gateAhead, {cell, roomHeight}), lamplight);
		bars = add("bars", halt, gateAhead + 0.01f, opening);
	}
	if (!halts.empty()) light(add("way_out", halts.back(), wayOutAhead, wayOut), sunlight);
}

// Walking

Vec3 RouteView::PlaceOn(float cells) const {
	const auto next = std::ranges::upper_bound(lengths, cells);
	const std::size_t i = std::clamp<std::size_t>(next - lengths.begin(), 1, lengths.size() - 1);
	const float share = (cells - lengths[i - 1]) / std::max(lengths[i] - lengths[i - 1], 1.0f);
	return glm::mix(MiddleOf(route.cells[i - 1]), MiddleOf(route.cells[i]), share);
}

RouteView::Pose RouteView::PoseAt(float cells) const {
	const Vec3 place = PlaceOn(cells), ahead = PlaceOn(cells + lookAhead) - place;
	return {place, glm::degrees(std::atan2(ahead.x, ahead.z))};
}

void RouteView::StandAt(int wave) {
	if (halts.empty()) return;
	from = to = lengths[halts[std::clamp(wave, 1, int(halts.size())) - 1]];
	walked = seconds = 0;
	Stand(PoseAt(to));
}

// The camera stays where it is: the cave comes towards it.
void RouteView::Stand(const Pose& pose) {
	const Vec3 turn{0, -pose.degrees, 0};
	cave->SetLocalAngles(turn);
	cave->SetLocalPosition(Vec3(0, -eyeHeight, 0) - FromAngles(turn) * pose.place);
	for (const Ref<GameObject>& lantern : lanterns) lantern->SetLocalAngles({0, pose.degrees, 0});
	for (const Ref<Sprite>& thing : things)
		thing->colour.a =
			ClearnessAt((FromAngles(turn) * thing->Object().LocalPosition() + cave->LocalPosition()).z);
}

// However long the way is, he comes in time, or even earlier.
void RouteView::Walk(float time, bool hurries) {
	const auto next = std::ranges::find_if(halts, [this](int halt) { return lengths[halt] > to; });
	if (next == halts.end()) return;
	from = to;
	to = lengths[*next];
	seconds = hurries ? 0.75f * time : time;
	if (bars && route.tags[std::ranges::find(lengths, from) - lengths.begin()] == Route::gate)
		Tween(*bars).MoveY(bars->LocalPosition().y + roomHeight, time / 3).Ease(Ease::InSine);
	walked = 0;
}

void RouteView::Update() {
	ScatterMotes();
	if (walked >= seconds) return;
	walked = std::min(walked + Time().Delta(), seconds);
	Stand(PoseAt(glm::mix(from, to, ShareWalked(walked / seconds))));
}
