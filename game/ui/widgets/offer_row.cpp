/*
 * Builds and fills two kinds of list row: a wide one with a description and price, and a tile with
 * a picture and name. RegisterOfferRow gives their parts to the prefab registry, which has to
 * happen before such a row can be spawned. MakeOffer makes the record for the wide one, and the
 * base class's Show leads to the OnShow here, which arranges the parts around what the record
 * holds.
 */
#include "game/ui/widgets/offer_row.h"

#include "engine/prefab.h"
#include "game/core/game_text.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/touch_box.h"
#include "game/ui/ui_parts.h"

#include <fmt/format.h>

namespace {

constexpr float width = 600, height = 118;
constexpr float textX = 126, priceWidth = 150;

} // namespace

void OfferRow::OnShow() {
	MenuRow::OnShow();
	// Nothing checks this cast: the record has to be an OfferRecord, as MakeOffer returns, and not
	// a plain RowRecord.
	const auto& shown = static_cast<const OfferRecord&>(*record);
	about->SetText(shown.about);
	price->SetText(shown.price);
	priceIcon->SetEnabled(!shown.priceIcon.empty());
	if (!shown.priceIcon.empty()) priceIcon->Show(shown.priceIcon);
	plate->SetEnabled(shown.count > 0);
	// What stands on the right takes room from the texts: 600 - 126 - 150 leaves 324 beside a
	// price, 400 beside an icon alone and 450 with neither.
	label->maxWidth = about->maxWidth = width - textX -
										(!shown.price.empty()          ? priceWidth
											: !shown.priceIcon.empty() ? 74
																	   : 24);
	// The texts were set before their width was known, and LineCount below has to count the lines
	// at the new width.
	label->UpdateText();
	about->UpdateText();
	// Without a description the name sits in the middle, at 59. One line of description lifts it
	// to 44, more lines to 32.
	const float top = shown.about.empty() ? height / 2 : about->LineCount() > 1 ? 32 : 44;
	label->Object().SetLocalPosition({textX, -top, -2});
	about->Object().SetLocalPosition({textX, -top - 20, -2});
	price->Object().SetLocalPosition({width - (shown.priceIcon.empty() ? 26 : 66), -height / 2, -2});
}

void TileRow::OnShow() {
	MenuRow::OnShow();
	// The same condition by which the base class writes the badge, so no empty plate is left
	// behind.
	plate->SetEnabled(record->count > 0);
}

std::shared_ptr<OfferRecord> MakeOffer(std::string_view key, const char* picture, Fn onTap) {
	auto row = std::make_shared<OfferRecord>();
	row->text = GameText::Get(key);
	const std::string about = fmt::format("{}_about", key);
	if (TextTable::Has(about)) row->about = GameText::Get(about);
	row->icon = picture;
	row->onTap = [onTap = std::move(onTap)] {
		SoundManager::Se().Play(SoundId::Confirm);
		onTap();
	};
	return row;
}

void RegisterOfferRow() {
	Prefab::Register("row/offer", [](GameObject& root) {
		AddTouchBox(root, {0, 0, width, height});
		auto& row = root.Add<OfferRow>();
		GameObject& body = AddPart(root, "body");
		row.body = body;
		row.background = AddFrame(body, "row", {0, 0, width, height});
		row.icon = AddSprite(body, "ui/goods", "draw", 66, height / 2, -2);
		row.label = AddLabel(body, "", textX, 36, -2, {.anchor = Anchor::Left, .width = 340});
		row.about = AddLabel(body, "", textX, 58, -2,
			{.size = Look::small,
				.colour = Look::quiet,
				.anchor = Anchor::UpperLeft,
				.width = 340,
				.wraps = true});
		row.priceIcon = AddSprite(body, Look::common, "diamond", width - 40, height / 2, -2);
		row.price = AddLabel(body, "", width - 66, height / 2, -2,
			{.colour = Look::accent, .anchor = Anchor::Right, .width = priceWidth - 30});
		row.plate = AddFrame(body, "plate", {8, 8, 40, 30}, -3);
		row.badge = AddLabel(body, "", 28, 23, -4, {.size = Look::small, .width = 40});
	});
	Prefab::Register("row/tile", [](GameObject& root) {
		constexpr float side = 193, tall = 150;
		AddTouchBox(root, {0, 0, side, tall});
		auto& tile = root.Add<TileRow>();
		GameObject& body = AddPart(root, "body");
		tile.body = body;
		tile.background = AddFrame(body, "row", {0, 0, side, tall});
		tile.icon = AddSprite(body, "ui/goods", "draw", side / 2, 60, -2);
		tile.label = AddLabel(body, "", side / 2, 122, -2, {.size = Look::small + 2, .width = side - 20});
		tile.plate = AddFrame(body, "plate", {side - 52, 12, 40, 30}, -3);
		tile.badge = AddLabel(body, "", side - 32, 27, -4, {.size = Look::small, .width = 40});
	});
}
