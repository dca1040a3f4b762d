#include "game/battle/views/stage/volley.h"

#include "engine/engine.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/battle_sound.h"
#include "game/battle/views/stage/flight_effect.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>

namespace {

constexpr int shots = 5;
constexpr float step = 0.12f, fall = 0.22f; // seconds
constexpr float margin = 0.2f * screenSize.x, spacing = (screenSize.x - 2 * margin) / (shots - 1);

Vec2 Ground(int shot) {
	return {margin + float(shot) * spacing, BattleLayout::enemyGround - (shot % 2 ? 40.0f : 16.0f)};
}

void Land(GameObject& view, int element, Vec2 place) {
	const Prefab flash(fmt::format("battle/flash_{}", element));
	flash.Spawn(view, BattleLayout::At(place, BattleDepth::effects));
	PlayBattleSound(fmt::format("clip_{}", element));
}

} // namespace

void Volley::Fire(GameObject& view, int element) {
	constexpr float aside = 70;
	for (int i = 0; i < shots; ++i) {
		GameObject& start = AddPart(view, "volley");
		const Vec2 ground = Ground(i);
		start.Add<BehaviourBase>().After(step * float(i), [&view, &start, element, ground] {
			const Prefab shot(fmt::format("battle/shot_{}", element));
			const Vec2 sky{ground.x + aside, BattleLayout::headerHeight};
			GameObject& flying = shot.Spawn(view, BattleLayout::At(sky, BattleDepth::effects));
			flying.SetLocalScale(Vec3(1.6f));
			flying.Get<FlightEffect>()->Fly({ground.x, -ground.y}, fall);
			start.Get<BehaviourBase>()->After(fall, [&view, &start, element, ground] {
				Land(view, element, ground);
				Destroy(start);
			});
		});
	}
}

float Volley::LandsAt(float x) {
	const int shot = std::clamp(int(std::lround((x - margin) / spacing)), 0, shots - 1);
	return step * float(shot) + fall;
}
