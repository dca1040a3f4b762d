/*
 * Builds and fills the list rows for stages, floors and helpers. RegisterRoadRows registers a
 * builder for each prefab name, which lays out the labels and sprites through AddRow; the row's
 * OnShow then puts a record into them. OnShow casts that record without a check, so a list must
 * pair each prefab with its own type: StageRecord, FloorRecord or HelperRecord. A row can be shown
 * again with other data, so marks are set both on and off, and parts built in OnShow replace their
 * forerunners.
 */
#include "game/road/road_rows.h"

#include "engine/prefab.h"
#include "game/core/game_text.h"
#include "game/net/game_server.h"
#include "game/road/area_rules.h"
#include "game/road/place_view.h"
#include "game/ui/monster_picture.h"
#include "game/ui/player_texts.h"
#include "game/ui/touch_box.h"
#include "game/ui/ui_parts.h"

#include <array>
#include <fmt/format.h>

namespace {

constexpr float width = 600, stageHeight = 136; // so that a fifth one peeps in

// The frame and what all rows have.
template <class Row> Row& AddRow(GameObject& root, float height, Vec3 textAt, TextStyle text) {
	// The touch box sits on the root, while the visible parts go below "body".
	AddTouchBox(root, {0, 0, width, height});
	auto& row = root.Add<Row>();
	row.body = AddPart(root, "body");
	row.background = AddFrame(*row.body, "row", {0, 0, width, height});
	// Overrides the anchor in the caller's style, so textAt.x is the left edge of the label in
	// each kind of row.
	text.anchor = Anchor::Left;
	row.label = AddLabel(*row.body, "", textAt.x, textAt.y, textAt.z, text);
	return row;
}

TextStyle Small(float room, Colour colour = Look::quiet, Anchor anchor = Anchor::Left) {
	return {.size = Look::small, .colour = colour, .anchor = anchor, .width = room};
}

} // namespace

void StageRow::OnShow() {
	const Stage& stage = *static_cast<const StageRecord&>(*record).stage;
	const bool isOpen = stage.IsOpen();
	const int cleared = stage.GetProgress(), total = stage.progressTotal;
	label->SetText(stage.Name(), isOpen ? Look::text : Look::quiet);
	progress->SetText(isOpen ? GameText::Format("stage_progress", {{"cleared", cleared}, {"total", total}})
							 : GameText::Get("stage_closed"));
	// The bonus takes the place of the progress text written just before, so this must come
	// second. A closed stage keeps its "closed" text even if it has a bonus.
	if (const int more = GameServer::Player().CoinBonus(stage.id); isOpen && more > 0)
		progress->SetText(GameText::Format("stage_bonus", {{"percent", more}}), Look::accent);
	clearedMark->SetEnabled(stage.IsCleared());
	newMark->SetEnabled(isOpen && AreaRules::HasNew(stage));
	lock->SetEnabled(!isOpen);
	// The landscape depends on the stage, so it is built anew; without this a second OnShow would
	// lay one landscape over another. The stars below are handled the same way.
	if (view) Destroy(view);
	// Takes the boss of the floor with the last key. A stage without floors gives 0, which
	// AddPlaceView reads as nobody.
	const int boss = stage.floors.empty() ? 0 : stage.floors.rbegin()->second->boss;
	view = AddPlaceView(*body, {7, 7, width - 14, stageHeight - 14}, -1,
		{.scene = stage.scene, .boss = boss, .isOpen = isOpen, .bossX = 0.72f, .textEnd = 0.7f});
	if (stars) Destroy(stars);
	stars = AddPart(*body, "stars", 42, 103, -20);
	// A closed stage gets no stars. With 2 of 5 cleared, stars stand at 0, 34, 68, 102 and 136;
	// the first two keep their colour and the other three are darkened.
	for (int i = 0; isOpen && i < total; ++i) {
		Sprite& star = AddSprite(*stars, Look::common, "star", 34 * float(i), 0);
		star.scale = Vec2(0.8f);
		if (i >= cleared) star.colour = {0.25f, 0.22f, 0.4f, 0.9f};
	}
}

// Zero or less means no limit and gives an empty string, so callers can join the parts without
// asking which of them apply. The separator belongs to the part, which is why the joined text
// starts with one.
static std::string Limit(const char* key, int value) {
	return value > 0 ? " · " + GameText::Format(key, {{"count", value}}) : "";
}

std::string LimitsOfBattle(const Floor& floor) {
	return Limit("floor_turns", floor.turnLimit) + Limit("floor_no_revival", floor.endRule);
}

// Who waits there and what it takes.
static std::string AboutFloor(const Floor& floor) {
	// A lent team is asked for first and hides the boss's name, even if the player has met him.
	// Otherwise an unmet boss stays unnamed, to match his dark picture in the row.
	const bool lendsTeam = !master::LentTeam(GameServer::Catalogue().lentCards, floor.id).empty();
	const std::string boss = lendsTeam            ? GameText::Get("floor_lent")
							 : HasMet(floor.boss) ? GameText::Get(fmt::format("monster_name_{}", floor.boss))
												  : GameText::Get("floor_unmet");
	return boss + Limit("floor_cost", floor.costLimit) + Limit("floor_diamonds", floor.itemsNeeded) +
		   LimitsOfBattle(floor);
}

void FloorRow::OnShow() {
	const auto& shown = static_cast<const FloorRecord&>(*record);
	const Floor& floor = *shown.floor;
	label->SetText(floor.Name());
	number->SetText(std::to_string(floor.slot));
	const int price = GameServer::Player().FloorCost(floor);
	// Any price below the floor's stamina counts as reduced: with stamina 20 and a price of 10,
	// the row shows 10 in the good colour and 20 as the usual cost. At the full price the second
	// label is emptied, so that nothing remains from an earlier record.
	const bool isHalf = price < floor.stamina; // today
	cost->SetText(std::to_string(price), isHalf ? Look::good : Look::text);
	usualCost->SetText(isHalf ? GameText::Format("floor_usually", {{"count", floor.stamina}}) : "");
	about->SetText(AboutFloor(floor));
	ShowMonster(*boss, floor.boss, 74);
	// Set in both cases, because a row that showed an unmet boss before would otherwise stay
	// black.
	boss->colour = HasMet(floor.boss) ? Colour(1) : Colour(0, 0, 0, 0.7f);

	const bool isLocked = floor.IsLocked();
	lock->SetEnabled(isLocked);
	// The lock wins over both other marks, which stand in the same place.
	clearedMark->SetEnabled(!isLocked && shown.isCleared);
	newMark->SetEnabled(!isLocked && shown.isNew);
}

void HelperRow::OnShow() {
	const RemotePlayerRecord& player = *static_cast<const HelperRecord&>(*record).player;
	card->SetCard(player.FeaturedCard());
	card->Object().Get<BoxCollider>()->SetEnabled(false); // the row takes the taps
	label->SetText(player.name);
	about->SetText(PlayerTexts::About(player));
	// The colour tells whether the lead skill will count: quiet for a stranger, whose monster does
	// not lead, and good for others.
	skill->SetText(PlayerTexts::Lead(player), player.IsStranger() ? Look::quiet : Look::good);
	kind->SetText(GameText::Get(fmt::format("helper_kind_{}", player.record.kind)));
}

void RegisterRoadRows() {
	Prefab::Register("row/stage", [](GameObject& root) {
		auto& row = AddRow<StageRow>(
			root, stageHeight, {28, 38, -20}, {.size = Look::title - 4, .width = 360, .shadow = true});
		row.progress = AddLabel(*row.body, "", 28, 72, -20, Small(340, Look::text));
		// The three marks share one spot at the right edge; StageRow::OnShow decides which of them
		// are seen.
		const auto mark = [&](const char* sprite) -> Sprite& {
			return AddSprite(*row.body, Look::common, sprite, width - 44, stageHeight / 2, -20);
		};
		row.newMark = mark("new");
		row.clearedMark = mark("check_on");
		row.lock = mark("lock");
	});
	Prefab::Register("row/floor", [](GameObject& root) {
		constexpr float height = 96;
		auto& row = AddRow<FloorRow>(root, height, {116, 34, -4}, {.width = 320});
		AddFrame(*row.body, "cell", {10, 8, 92, 80}, -2);
		// Its depth of -2.5 puts the shine between the cell at -2 and the boss at -3, so that a
		// blackened boss stands out from the cell.
		Sprite& shine = AddSprite(*row.body, Look::shapes, "smoke", 58, height / 2, -2.5f);
		shine.FitTo({92, 80}, Fit::Stretch);
		shine.colour = {0.75f, 0.7f, 1, 1}; // a shadow is seen before it
		row.boss = AddMonster(*row.body, 58, height / 2, -3, 74);
		row.number = AddLabel(*row.body, "", 24, 24, -6, {.colour = Look::accent, .shadow = true});
		row.about = AddLabel(*row.body, "", 116, 66, -4, Small(330));
		AddSprite(*row.body, Look::common, "stamina", 466, height / 2, -4);
		row.cost = AddLabel(*row.body, "", 486, height / 2, -4, {.anchor = Anchor::Left, .width = 50});
		row.usualCost = AddLabel(*row.body, "", 488, 76, -4, Small(104, Look::quiet, Anchor::Centre));
		const auto mark = [&](const char* name) -> Sprite& {
			return AddSprite(*row.body, Look::common, name, width - 42, height / 2, -4);
		};
		row.newMark = mark("new");
		row.clearedMark = mark("check_on");
		row.lock = mark("lock");
	});
	Prefab::Register("row/helper", [](GameObject& root) {
		constexpr float height = 118;
		auto& row = AddRow<HelperRow>(root, height, {128, 32, -4}, {.width = 260});
		row.card = Prefab("ui/card_icon").Spawn<CardIcon>(*row.body, {64, -height / 2, -4});
		row.kind = AddLabel(*row.body, "", width - 24, 32, -4, Small(180, Look::accent, Anchor::Right));
		row.about = AddLabel(*row.body, "", 128, 62, -4, Small(440));
		// Gets no width from its style; its limit of 440 is set through fitScaleWidth on the next
		// line.
		row.skill = AddLabel(*row.body, "", 128, 89, -4, Small(0));
		row.skill->fitScaleWidth = 440;
	});
}
