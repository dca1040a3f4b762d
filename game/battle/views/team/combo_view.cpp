/*
 * Shows the combo count on the board as groups are cleared, and the total with its attack bonus
 * afterwards. CountGroup makes labels that fade by themselves, while ShowTotal keeps a single
 * total on screen until EndTotal lets it go. Counts below two show nothing in either.
 */
#include "game/battle/views/team/combo_view.h"

#include "engine/engine.h"
#include "engine/tween.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/battle_palette.h"
#include "game/battle/views/battle_sound.h"
#include "game/battle/views/digits.h"
#include "game/battle/views/stage/effects.h"
#include "game/core/game_text.h"
#include "game/ui/effects/effect_table.h"
#include "game/ui/effects/group_fader.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/press_effect.h"

#include <algorithm>
#include <fmt/format.h>

namespace {

constexpr float stay = 0.4f, fade = 0.6f, countSeconds = 0.35f;
constexpr int largeCombo = 5;

} // namespace

void ComboView::CountGroup(const GroupClear& group, int rowCount) {
	if (group.comboCount < 2) return;
	// Held inside the screen, also for groups at its edge.
	Vec2 place = BattleLayout::CellCentre(0, 0, rowCount) + group.centre * BattleLayout::cell;
	// Keeps the label's middle at least 80 from either side.
	place.x = std::clamp(place.x, 80.0f, screenSize.x - 80);
	GameObject& label = AddPart(Object(), "combo", place.x, place.y);

	Sprite& ground = AddSprite(label, Look::shapes, "dot", 0, 0, 1);
	ground.colour = BattlePalette::Shade(0.74f);
	ground.scale = Vec2(2.4f);
	// Digits grow with the combo up to ten: 56 for two, 80 for ten and beyond.
	const float size = 50 + 3 * float(std::min(group.comboCount, 10));
	AddDigits(label, 0, -16, 0, size, group.kind).Write(group.comboCount);
	AddLabel(label, "battle_combos", 0, 26, 0, {.size = Look::body, .shadow = true});
	PressEffect::Pop(label);
	PlayEffect("flash", label, {0, -16, 0.5f}, Element::colours[group.kind], 0.55f);
	// The rise lasts one second in all; fading starts after 0.4 s and ends together with it.
	Tween(label).MoveY(label.LocalPosition().y + 20, stay + fade);
	After(stay, [&label] { GroupFader::FadeAway(label, fade); });
}

void ComboView::ShowTotal(int comboCount, float attackFactor) {
	if (comboCount < 2) return;
	// A total still on screen is sent off first, so that only the new one is held.
	EndTotal();
	total = AddPart(Object(), "total", screenSize.x / 2, BattleLayout::boardTop + 150, -10);
	const bool isLarge = comboCount >= largeCombo;
	Digits& count = AddDigits(*total, 0, -6, 0, isLarge ? 120 : 90, isLarge ? 4 : 0);
	count.SetSheet("battle/large_digits");
	count.Write(comboCount);
	TextLabel& word =
		AddLabel(*total, "battle_combos", 0, -6, 0, {.size = 48, .anchor = Anchor::Left, .shadow = true});
	PlaceInRow({&count, &word.Mesh()}, 0, 18);
	AddSprite(*total, "battle/banners", "ribbon_6", 0, 12, 1).scale = {1.3f, 4};
	auto& bonus =
		AddLabel(*total, "", 0, 66, 0, {.size = Look::title, .colour = Look::accent, .shadow = true});
	// Three significant digits: a factor of 3.456 is written as 3.46.
	const auto tell = [&bonus](float factor) {
		bonus.SetText(GameText::Format("battle_combo_bonus", {{"factor", fmt::format("{:.3g}", factor)}}));
	};
	// The tween waits 0.15 s, and without this the line would be empty until then.
	tell(1);
	Tween(bonus).Value(1, attackFactor, countSeconds, tell).Ease(Ease::Linear).Delay(0.15f);
	PlayBattleSound("total");
	total->SetLocalScale(Vec3(0.3f));
	Tween(*total).Scale(1, 0.3f).Ease(Ease::OutBack);
	// Placed after the row has been laid out, since the spray takes its x from the count.
	if (isLarge)
		Effects::AddSpray(
			AddPart(*total, "burst", count.Object().LocalPosition().x, 0, 0.5f), Element::none, 30, 2.4f);
}

void ComboView::EndTotal(float after) {
	// The delayed fade refers to the object itself, not to the member, which is cleared at once. A
	// new total may thus appear before the old one is gone, and a second call does nothing to it.
	if (total) After(after, [&ending = *total] { GroupFader::FadeAway(ending, 0.3f); });
	total = {};
}
