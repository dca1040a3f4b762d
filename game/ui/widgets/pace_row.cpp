/*
 * Builds a row that steps through the paces by touch and shows the chosen one in hourglasses and
 * words. AddPaceRow makes the parts but chooses nothing, so its caller has to call Show for the
 * first pace. Show itself does not call onChanged.
 */
#include "game/ui/widgets/pace_row.h"

#include "game/core/game_text.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/touch_box.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <fmt/format.h>

void PaceRow::Show(int next) {
	// A pace out of range, perhaps from a stored setting, is brought to the nearest end. Pace 1
	// then lights glasses 0 and 1, both with the sprite "pace_1".
	pace = std::clamp(next, 0, count - 1);
	for (int i = 0; i < count; ++i) {
		glasses[i]->SetEnabled(i <= pace);
		glasses[i]->Show(fmt::format("pace_{}", pace));
	}
	textLabel->SetText(GameText::Get(fmt::format("option_pace_{}", pace)));
}

void PaceRow::Start() {
	onClick = [this] {
		constexpr std::array<int, count> sounds{SoundId::CardLands, SoundId::CardLeaves, SoundId::CardShines};
		// After 2 comes 0 again. Show goes first because the sound and onChanged below read the
		// new pace.
		Show((pace + 1) % count);
		SoundManager::Se().Play(sounds[pace]);
		if (onChanged) onChanged(pace);
	};
}

PaceRow& AddPaceRow(GameObject& parent, float x, float y, float z) {
	constexpr float width = 600, height = 96, step = 34;
	GameObject& object = AddPart(parent, "option_pace", x, y, z);
	AddTouchBox(object, {0, 0, width, height});
	auto& row = object.Add<PaceRow>();
	AddFrame(object, "row", {0, 0, width, height});
	AddSprite(object, "ui/goods", "card", 56, height / 2, -2).scale = Vec2(0.75f);
	AddLabel(object, "option_pace", 110, 32, -2, {.anchor = Anchor::Left, .width = 340});
	row.textLabel = AddLabel(
		object, "", 110, 66, -2, {.size = Look::small, .colour = Look::quiet, .anchor = Anchor::Left});
	row.textLabel->fitScaleWidth = 364;
	for (int i = 0; i < PaceRow::count; ++i) {
		// Glasses are lined up from the right, at 568, 534 and 500, so added ones grow towards the
		// text.
		row.glasses[i] =
			AddSprite(object, "ui/goods", "pace_0", width - 32 - step * float(i), height / 2, -2);
		row.glasses[i]->scale = Vec2(0.48f);
	}
	return row;
}
