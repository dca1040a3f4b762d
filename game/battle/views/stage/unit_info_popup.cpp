#include "game/battle/views/stage/unit_info_popup.h"

#include "engine/engine.h"
#include "game/core/game_text.h"
#include "game/net/monster.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"

#include <fmt/format.h>

constexpr Rect place{120, 70, 400, 92};
constexpr float openSeconds = 0.2f, readSeconds = 1;

void UnitInfoPopup::Open(const EnemyInstance& enemy) {
	Close();
	const EnemyUnit& unit = *enemy.stats.unit;
	panel = AddPart(Object(), "unit", place.x + place.width / 2, place.y + place.height / 2);
	AddFrame(*panel, "panel", {-place.width / 2, -place.height / 2, place.width, place.height});
	AddSprite(
		*panel, Look::common, fmt::format("element_{}", enemy.stats.element), -place.width / 2 + 46, 0, -1);
	const float textX = -place.width / 2 + 86;
	AddLabel(*panel, "", textX, -16, -1, {.anchor = Anchor::Left, .width = place.width - 110})
		.SetText(Monster(unit.monsterId).Name());
	AddLabel(*panel, "", textX, 20, -1, {.size = Look::small, .colour = Look::quiet, .anchor = Anchor::Left})
		.SetText(GameText::Format("battle_level", {{"level", unit.level}}));
	SoundManager::Se().Play(SoundId::PanelOpens);
	panel->SetLocalScale({1, 0, 1});
	Tween(*panel).Scale({1, 1, 1}, openSeconds).Ease(Ease::OutBack);
}

void UnitInfoPopup::CloseSoon() {
	Stop(closing);
	closing = After(readSeconds, [this] { Close(); });
}

void UnitInfoPopup::Close() {
	Stop(closing);
	if (!panel) return;
	Tween(*panel).Scale({1, 0, 1}, openSeconds).Then([old = panel] { Destroy(old); });
	panel = {};
}
