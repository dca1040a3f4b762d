/*
 * Fills the two panels of the result screen: one with the numbers earned, one with the drops. The
 * number panel keeps no values of its own, so whoever counts calls its Show methods again with
 * each new number. The drop panel is filled by SetDrops, then each place may be announced and is
 * revealed, and LetTouch comes last. Its drops and places run side by side under one index.
 */
#include "game/road/floor_result_panels.h"

#include "engine/engine.h"
#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/net/player_records.h"
#include "game/ui/effects/effect_table.h"
#include "game/ui/effects/shake_effect.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/kind_icon.h"

#include <fmt/format.h>

namespace {

constexpr float width = 610;
constexpr int unknownDrop = 28;
constexpr float cellSize = 118, side = 100;

struct DropRow {
	int places;
	float scale;
};

// The team below them stays in sight.
DropRow RowFor(int count) {
	// Each choice keeps a full row within the width of 610: 5 cells of 118 take 590, 7 at 0.7 take
	// about 578, and 8 at 0.62 about 585. From nine on, further rows of eight are added.
	return count <= 5 ? DropRow{5, 1} : count <= 7 ? DropRow{7, 0.7f} : DropRow{8, 0.62f};
}

} // namespace

void FloorResultPanel::ShowRewards(int coinGain, int pointGain, bool morePoints) {
	coins->SetText("+" + Common::FormatNumber(coinGain));
	points->SetText("+" + Common::FormatNumber(pointGain), morePoints ? Look::accent : Look::text);
	pointsReason->SetVisible(morePoints);
}

void FloorResultPanel::ShowExperienceGain(int gain) { experience->SetText("+" + Common::FormatNumber(gain)); }

void FloorResultPanel::ShowPlayer(const OwnPlayerRecord& player) {
	const int span = player.ExperienceForLevel(), into = player.ExperienceIntoLevel();
	// No span means there is no next level: the bar stands full and the text is empty. With a span
	// of 200 and 50 of it done, the bar shows 25 and the text 150.
	bar->SetPercent(span > 0 ? 100.0f * into / span : 100, false);
	level->SetText(player.LevelLabel());
	next->SetText(
		span > 0 ? GameText::Format("card_next", {{"exp", Common::FormatNumber(span - into)}}) : "");
}

void FloorDropPanel::SetDrops(std::vector<DropEntry> entries) {
	drops = std::move(entries);
	const auto [inRow, scale] = RowFor(Count());
	const float step = scale * cellSize;
	// Rounded up, so a row that is begun counts whole: 12 drops at 8 in a row give (12 + 7) / 8 =
	// 2.
	const int rows = (Count() + inRow - 1) / inRow;
	frame->size = {width, float(rows) * step + 24};
	for (int i = 0; i < Count(); ++i) {
		const int column = i % inRow, row = i / inRow;
		// Each row is centred by its own number of gaps. Of 12 drops the second row holds 4, so 3
		// gaps of 73.16 put its first icon at (610 - 219.48) / 2, about 195.
		const int neighbours = std::min(Count() - row * inRow, inRow) - 1;
		const float x = (width - float(neighbours) * step) / 2 + float(column) * step;
		KindIcon& icon = KindIcon::Create(unknownDrop, Object());
		icon.Object().SetLocalPosition({x, -(12 + step / 2 + float(row) * step), -4});
		icon.Object().SetLocalScale({scale, scale, 1});
		icon.Object().Get<BoxCollider>()->SetEnabled(false); // the screen takes the touches
		places.push_back(icon.Object());
	}
}

float FloorDropPanel::Announce(int index) {
	constexpr float seconds = 0.7f;
	GameObject& place = *places[index];
	ShakeEffect::Begin(place, 7, 14, seconds);
	PlayEffect("bloom", place, {0, 0, -10}, Look::accent, 0.6f);
	SoundManager::Se().Play(SoundId::LightGathers);
	return seconds;
}

void FloorDropPanel::Reveal(int index) {
	const DropEntry& drop = drops[index];
	GameObject& place = AddPart(Object(), "drop");
	// The new part takes its position from the closed icon, which is destroyed further down. So
	// PlaceOf and Announce are for the time before this call, and each index is revealed once.
	place.SetLocalPosition(places[index]->LocalPosition());
	if (drop.card) {
		CardIcon::Spawn(drop.card, place).Object().Get<BoxCollider>()->SetEnabled(false);
	} else {
		AddFrame(place, "cell", {-side / 2, -side / 2, side, side});
		AddSprite(place, Look::common, "coin", 0, -12, -2).scale = Vec2(1.4f);
		AddLabel(place, "", 0, 30, -2, {.size = Look::small}).SetText(Common::FormatNumber(drop.amount));
	}
	Destroy(places[index]);
	const float scale = RowFor(Count()).scale;
	// Grows from 0.6 of the row's scale to all of it: in a row of seven from 0.42 to 0.7.
	place.SetLocalScale({0.6f * scale, 0.6f * scale, 1});
	Tween(place).Scale({scale, scale, 1}, 0.25f).Ease(Ease::OutBack);
	SoundManager::Se().Play(SoundId::Drop);
}

void FloorDropPanel::LetTouch() {
	// Finds only the cards already revealed, so it must come after the last Reveal. Coins have no
	// CardIcon and stay without touch.
	for (CardIcon* icon : Object().GetInTree<CardIcon>()) icon->Object().Get<BoxCollider>()->SetEnabled(true);
}

void BuildFloorResultPanel(GameObject& root) {
	auto& panel = root.Add<FloorResultPanel>();
	AddFrame(root, "panel", {0, 0, width, 300});
	panel.floorName = AddLabel(root, "", width / 2, 36, -2, {.colour = Look::accent, .width = 560});

	const auto addGain = [&](const char* icon, const char* caption, float x) -> TextLabel& {
		AddSprite(root, Look::common, icon, x, 100, -2);
		AddLabel(root, caption, x + 34, 84, -2, {.size = 16, .colour = Look::quiet, .anchor = Anchor::Left});
		return AddLabel(root, "", x + 34, 110, -2, {.anchor = Anchor::Left, .width = 130});
	};
	panel.coins = addGain("coin", "gain_coins", 50);
	panel.points = addGain("point", "gain_points", 246);
	panel.pointsReason = AddLabel(
		root, "gain_by_friend", 280, 134, -2, {.size = 16, .colour = Look::accent, .anchor = Anchor::Left});
	panel.experience = addGain("star", "gain_experience", 442);

	panel.level = AddLabel(root, "", 92, 176, -2, {.anchor = Anchor::Left, .width = 200});
	panel.next = AddLabel(
		root, "", 518, 176, -2, {.size = Look::small, .colour = Look::quiet, .anchor = Anchor::Right});
	panel.diamonds = AddLabel(
		root, "", width / 2, 264, -2, {.size = Look::small + 2, .colour = Look::accent, .width = 560});
	panel.bar = AddGauge(AddPart(root, "experience", 72, 200, -8), {24, 10, 418, 22}, {466, 42});
}

void BuildFloorDropPanel(GameObject& root) {
	// The height for one row, 118 + 24; SetDrops sets it anew for the real number.
	root.Add<FloorDropPanel>().frame = AddFrame(root, "panel", {0, 0, width, 142});
}
