#include "game/ui/effects/motions.h"

#include "engine/tween.h"

#include <cmath>

void Motion::Spin(GameObject& object, float speed) {
	const auto turn = [&object, way = std::copysign(360.0f, speed)](float share) {
		object.SetLocalAngles({0, 0, way * share});
	};
	Tween(object).Value(0, 1, 360 / std::abs(speed), turn).Repeat(Repeat::Restart);
}

void Motion::CycleColours(Renderer& renderer, std::vector<Colour> colours, float secondsEach) {
	const auto count = float(colours.size());
	const auto show = [&renderer, colours = std::move(colours)](float at) {
		const auto from = std::size_t(at) % colours.size(), to = (from + 1) % colours.size();
		TintOf(renderer) = glm::mix(colours[from], colours[to], at - std::floor(at));
	};
	Tween(renderer).Value(0, count, count * secondsEach, show).Repeat(Repeat::Restart);
}
