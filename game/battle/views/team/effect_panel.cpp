/*
 * Keeps one badge per lasting effect in a column: Show drops the badges of ended effects, adds
 * those of new ones and closes the gaps.
 */
#include "game/battle/views/team/effect_panel.h"

#include "engine/engine.h"
#include "engine/tween.h"
#include "game/battle/rules/status.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/press_effect.h"

#include <algorithm>
#include <fmt/format.h>

constexpr float step = 46, iconScale = 0.64f;

void EffectPanel::Show(const std::vector<std::shared_ptr<CountdownStatus>>& effects) {
	std::erase_if(badges, [&](const Badge& badge) {
		// An effect that no longer exists locks to an empty pointer and so matches none of the
		// live ones.
		const bool lasts = std::ranges::find(effects, badge.effect.lock()) != effects.end();
		if (!lasts) {
			Tween(*badge.object).Scale(0, 0.2f);
			Destroy(badge.object, 0.2f);
		}
		return !lasts;
	});
	// Badges and effects are paired by index, so the effects must keep their order and new ones
	// come last. With 46 a step, the third rests at -92.
	for (std::size_t i = 0; i < effects.size(); ++i) {
		const float y = step * float(i);
		if (i == badges.size()) badges.push_back(AddBadge(effects[i], y));
		Tween(*badges[i].object).MoveY(-y, 0.25f);
		badges[i].turns->Write(effects[i]->GetCountText());
	}
}

EffectPanel::Badge EffectPanel::AddBadge(const std::shared_ptr<CountdownStatus>& effect, float y) {
	GameObject& object = AddPart(Object(), "effect", 0, y);
	AddSprite(object, "battle/icons", fmt::format("icon_{}", effect->iconId), 0, 0).scale = Vec2(iconScale);
	PressEffect::Pop(object);
	return {effect, object, AddDigits(object, 12, 12, -1, 22)};
}
