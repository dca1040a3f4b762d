/*
 * Lays eight squares in a ring and sets their alpha from the steady clock each frame, so that a
 * bright head with a fading tail runs round; when not busy their alpha is 0.
 */
#include "game/ui/widgets/busy_dots.h"

#include "engine/engine.h"
#include "game/ui/ui_parts.h"
#include "platform/platform.h"

#include <cmath>
#include <numbers>

BusyDots& BusyDots::Create(GameObject& parent, Vec2 middle, float z, Colour colour) {
	GameObject& ring = AddPart(parent, "busy", middle.x, middle.y, z);
	auto& busy = ring.Add<BusyDots>();
	busy.colour = colour;
	for (std::size_t i = 0; i < busy.dots.size(); ++i) {
		const float angle = 2 * std::numbers::pi_v<float> * float(i) / float(busy.dots.size());
		busy.dots[i] = AddWhite(ring, {32 * std::sin(angle) - 5, -32 * std::cos(angle) - 5, 10, 10}, 0, {});
	}
	return busy;
}

void BusyDots::Update() {
	const double count = double(dots.size()), turn = Engine::Get().platform.clock.Steady() * count;
	for (std::size_t i = 0; i < dots.size(); ++i) {
		// The large multiple of count keeps the dividend positive without changing the remainder.
		// Age 0 has full alpha, and 7/8 has 0.3 of it.
		const float age = float(std::fmod(turn - double(i) + count * 1e6, count) / count);
		dots[i]->colour = {Vec3(colour), isBusy ? colour.a * (1 - age * 0.8f) : 0};
	}
}
