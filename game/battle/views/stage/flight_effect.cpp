/*
 * Moves an object along one curve for x and one for y, then destroys it. Fly and FlyAside differ
 * in their curves alone; Follow does the rest. The trail must be set before the flight, the layer
 * may stay empty.
 */
#include "game/battle/views/stage/flight_effect.h"

#include "engine/engine.h"

#include <cmath>

constexpr float trailSeconds = 0.3f;

void FlightEffect::Fly(Vec2 to, float seconds) {
	constexpr float climb = 120; // pixels a second of flight
	const Vec2 from = Object().LocalPosition();
	// A flight of 0.5 seconds is 60 above its goal after 0.375 and drops in the last quarter.
	Follow({{{0, from.x}, {seconds, to.x}}},
		{{{0, from.y}, {0.75f * seconds, to.y + climb * seconds}, {seconds, to.y}}}, seconds);
}

void FlightEffect::FlyAside(Vec2 to, float seconds) {
	constexpr float swing = 1600; // pixels a second, outwards
	const Vec2 from = Object().LocalPosition();
	const bool isLeft = from.x < screenSize.x / 2;
	const float edge = isLeft ? 0 : screenSize.x, slope = isLeft ? -swing : swing;
	// From x 120 it passes 100 after a third of the time, still moving outwards.
	Follow({{{0, from.x}, {seconds / 3, from.x + (edge - from.x) / 6, slope, slope}, {seconds, to.x}}},
		{{{0, from.y}, {seconds / 3, from.y - 0.3f * (to.y - from.y)}, {seconds, to.y}}}, seconds);
}

void FlightEffect::Follow(Curve x, Curve y, float seconds) {
	const auto at = [=](float time) { return Vec2(x.At(time), y.At(time)); };
	const auto place = [=, this](float time) {
		constexpr float ahead = 0.01f;
		const Vec2 goal = at(seconds), rest{goal.x, -goal.y};
		// The goal's shift is added in proportion to time: nothing at the start, all at the end.
		const Vec2 moved = layer ? (layer->Seen(rest) - rest) * time / seconds : Vec2(0);
		if (const Vec2 way = at(time + ahead) - at(time); way != Vec2(0))
			Object().SetLocalAngles({0, 0, glm::degrees(std::atan2(way.y, way.x))});
		Object().SetLocalPosition({at(time) + Vec2(moved.x, -moved.y), Object().LocalPosition().z});
	};
	Tween(Object()).Value(0, seconds, seconds, place).Then([this] {
		// The trail outlives the rest, so its last particles can fade.
		for (GameObject* part : Object().Children()) part->SetActive(part == &trail->Object());
		trail->Stop();
		Destroy(Object(), trailSeconds);
	});
}
