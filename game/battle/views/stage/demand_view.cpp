/*
 * Lays out an enemy's demand as a fan of marks, built anew at each Show: first the combos, those
 * done in the accent colour, then the gems of the elements.
 */
#include "game/battle/views/stage/demand_view.h"

#include "engine/engine.h"
#include "game/ui/ui_parts.h"

#include <cmath>
#include <fmt/format.h>

constexpr float markSize = 26, step = 0.42f; // radians from one mark to the next

void DemandView::Show(const EnemyDemand& demand, int combosDone) {
	for (GameObject* old : Object().Children()) Destroy(*old);

	const int count = demand.combos + int(demand.elements.size());
	const auto add = [&](int index, const char* atlas, std::string_view name) -> Sprite& {
		// Centred on the vertical: three marks stand at -0.42, 0 and 0.42 radians, a single one
		// straight above.
		const float angle = (float(index) - float(count - 1) / 2) * step;
		auto& mark = AddSprite(Object(), atlas, name, reach * std::sin(angle), -reach * std::cos(angle));
		mark.scale = Vec2(markSize / mark.Size().x);
		return mark;
	};
	for (int i = 0; i < demand.combos; ++i) {
		add(i, "battle/sprites", "turns").colour = i < combosDone ? Look::accent : Look::quiet;
	}
	for (int i = 0; i < int(demand.elements.size()); ++i) {
		add(demand.combos + i, "battle/gems", fmt::format("gem_{}", demand.elements[i]));
	}
}
