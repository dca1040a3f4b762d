/*
 * Moves an object out and back along random directions, one after another, then puts it back at
 * its rest.
 */
#include "game/ui/effects/shake_effect.h"

#include "engine/engine.h"

#include <cmath>

void ShakeEffect::Begin(GameObject& object, float distance, int count, float seconds) {
	auto* shake = object.Get<ShakeEffect>();
	if (!shake) shake = &object.Add<ShakeEffect>();
	// During a shake the object is out of place, so its rest is taken just when none runs.
	if (shake->ways.empty()) shake->rest = object.LocalPosition();

	Random& random = Engine::Get().random;
	shake->ways.resize(count);
	for (Vec3& way : shake->ways) {
		const float angle = random.Range(0.0f, 6.2831853f);
		way = Vec3(std::cos(angle), std::sin(angle), 0) * distance;
	}
	shake->length = seconds;
	shake->age = 0;
	shake->SetEnabled(true);
}

void ShakeEffect::Update() {
	age += Time().Delta();
	if (age >= length) {
		ways.clear();
		SetEnabled(false);
		return Object().SetLocalPosition(rest);
	}
	const float progress = age / length * float(ways.size());
	// With 4 ways, 0.625 of the time gives 2.5: the third way, fully out.
	const float out = 1 - std::abs(2 * (progress - std::floor(progress)) - 1);
	Object().SetLocalPosition(rest + ways[std::size_t(progress)] * out);
}
