/*
 * Sends a skill's shots down across the enemies' view and tells when they land. Fire lays out all
 * landing places and times at once and has Launch set the timers for each shot. The returned
 * volley is only a record for LandsAt; it can be copied or replaced while shots still fall.
 */
#include "game/battle/views/stage/volley.h"

#include "engine/engine.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/battle_sound.h"
#include "game/battle/views/stage/flight_effect.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <fmt/format.h>

constexpr float fall = 0.22f, longest = 0.5f; // seconds; the latter from the first shot to the last

Volley Volley::Fire(GameObject& view, int element, int skill) {
	enum Order { InTurn, AnyHow, AtOnce };
	constexpr int fewest = 4, kinds = 4, orders = 3;
	constexpr float margin = 0.2f * screenSize.x;
	// The skill's id gives one of twelve patterns: 22 has 4 + 22 % 4 = 6 shots and order 22 / 4 %
	// 3 = 2, all at once. Four at the least keeps the divisor count - 1 above zero.
	const int count = fewest + skill % kinds;
	const auto order = Order(skill / kinds % orders);
	Random& random = Engine::Get().random;
	Volley volley;
	for (int i = 0; i < count; ++i) {
		const float share = float(i) / float(count - 1);
		const float x = margin + (order == AnyHow ? random.Value() : share) * (screenSize.x - 2 * margin);
		const Vec2 ground{x, BattleLayout::enemyGround - (i % 2 ? 40.0f : 16.0f)};
		// Landings lie between 0.22 and 0.72 s, or all at 0.22. A random order changes the places,
		// not the rhythm.
		volley.shots.push_back({ground, fall + (order == AtOnce ? 0 : longest * share)});
		volley.Launch(view, element, volley.shots.back(), 8.0f / float(count));
	}
	return volley;
}

void Volley::Launch(GameObject& view, int element, const Shot& shot, float size) const {
	constexpr float aside = 70;
	// An object of its own carries both timers and is destroyed by the later one. They copy what
	// they need of the shot, because its element in the vector may move.
	auto& start = AddPart(view, "volley").Add<BehaviourBase>();
	start.After(shot.lands - fall, [&view, element, ground = shot.ground, size] {
		const Prefab prefab(fmt::format("battle/shot_{}", element));
		const Vec2 sky{ground.x + aside, BattleLayout::headerHeight};
		GameObject& flying = prefab.Spawn(view, BattleLayout::At(sky, BattleDepth::effects));
		flying.SetLocalScale(Vec3(size));
		flying.Get<FlightEffect>()->Fly({ground.x, -ground.y}, fall);
	});
	start.After(shot.lands, [&view, &start, element, ground = shot.ground] {
		const Prefab flash(fmt::format("battle/flash_{}", element));
		flash.Spawn(view, BattleLayout::At(ground, BattleDepth::effects));
		PlayBattleSound(fmt::format("clip_{}", element));
		Destroy(start.Object());
	});
}

// Nearest by horizontal distance alone; a volley without shots gives 0, so there is no wait.
float Volley::LandsAt(float x) const {
	const auto distance = [x](const Shot& shot) { return std::abs(shot.ground.x - x); };
	return shots.empty() ? 0 : std::ranges::min_element(shots, {}, distance)->lands;
}
