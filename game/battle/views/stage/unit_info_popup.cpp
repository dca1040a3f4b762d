/*
 * Shows a panel about one enemy and takes it away again. Open replaces whatever is there,
 * CloseSoon starts a delay, and Close does the work for both as well as for a press on the panel.
 * The panel reference is cleared as soon as closing begins, so IsOpen is false while the old panel
 * still shrinks.
 */
#include "game/battle/views/stage/unit_info_popup.h"

#include "engine/engine.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/board_touch.h"
#include "game/battle/views/signs.h"
#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/net/monster.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"

constexpr float openSeconds = 0.2f, readSeconds = 1;

// One note at most, the most urgent first: danger this turn, danger at the next attack, armour
// from 150 up. The remark that there are no signs appears only if nothing else applies.
static std::string NoteOn(const EnemyInstance& enemy, bool hasSigns) {
	constexpr float thickArmour = 150;
	if (enemy.danger == Danger::ThisTurn) return GameText::Get("battle_danger_now");
	if (enemy.danger == Danger::NextAttack) return GameText::Get("battle_danger");
	if (enemy.stats.defence >= thickArmour)
		return GameText::Format("battle_armour", {{"count", Common::FormatNumber(int(enemy.stats.defence))}});
	return hasSigns ? "" : GameText::Get("battle_no_signs");
}

// Over the team, so that the enemy itself stays in view.
void UnitInfoPopup::Open(const EnemyInstance& enemy) {
	// Also stops a pending CloseSoon, which would otherwise close the new panel.
	Close();
	const EnemyUnit& unit = *enemy.stats.unit;
	const std::string level = GameText::Format("card_level", {{"level", unit.level}});
	const auto signs = Signs::OfEnemy(enemy);
	panel = Signs::AddPanel(Object(),
		{.title = Monster(unit.monsterId).Name() + " · " + level,
			.element = enemy.stats.element,
			.weakness = enemy.GetWeakness(),
			.signs = signs,
			.note = NoteOn(enemy, !signs.empty())},
		BattleLayout::memberTop, 0);
	panel->Add<BoardButton>().pressed = [this] { Close(); };
	SoundManager::Se().Play(SoundId::PanelOpens);
	// Flat before the tween begins, so that it unfolds from nothing.
	panel->SetLocalScale({1, 0, 1});
	Tween(*panel).Scale({1, 1, 1}, openSeconds).Ease(Ease::OutBack);
}

// A new touch means the panel and nobody below it; a finger that has opened it may go on to others.
void UnitInfoPopup::Update() {
	if (!panel) return;
	const auto touches = Engine::Get().input.Touches();
	panel->Get<BoxCollider>()->SetEnabled(touches.empty() || touches.front().phase == Touch::Began);
}

void UnitInfoPopup::CloseSoon() {
	// Calling again restarts the second instead of adding another timer.
	Stop(closing);
	closing = After(readSeconds, [this] { Close(); });
}

void UnitInfoPopup::Close() {
	Stop(closing);
	if (!panel) return;
	// The tween keeps its own reference to the old panel, as the member may already hold a new one
	// when it ends.
	Tween(*panel).Scale({1, 0, 1}, openSeconds).Then([old = panel] { Destroy(old); });
	panel = {};
}
