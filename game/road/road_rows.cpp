#include "game/road/road_rows.h"

#include "engine/prefab.h"
#include "game/core/game_text.h"
#include "game/net/game_server.h"
#include "game/road/area_rules.h"
#include "game/ui/scenery.h"
#include "game/ui/ui_parts.h"

#include <array>
#include <fmt/format.h>

namespace {

constexpr float width = 600;

// The frame and what all rows have.
template <class Row> Row& AddRow(GameObject& root, float height, float textX, float textY, float textWidth) {
	root.Add<BoxCollider>().SetSize({width, height, 0}, {width / 2, -height / 2, 0});
	auto& row = root.Add<Row>();
	row.body = AddPart(root, "body");
	row.background = AddFrame(*row.body, "row", {0, 0, width, height});
	row.label = AddLabel(*row.body, "", textX, textY, -4, {.anchor = Anchor::Left, .width = textWidth});
	return row;
}

TextStyle Small(float room, Colour colour = Look::quiet, Anchor anchor = Anchor::Left) {
	return {.size = Look::small, .colour = colour, .anchor = anchor, .width = room};
}

} // namespace

void StageRow::OnShow() {
	const Stage& stage = *static_cast<const StageRecord&>(*record).stage;
	label->SetText(stage.Name());
	progress->SetText(GameText::Format(
		"stage_progress", {{"cleared", stage.GetProgress()}, {"total", stage.progressTotal}}));
	clearedMark->SetEnabled(stage.IsCleared());
	newMark->SetEnabled(AreaRules::HasNew(stage));
	if (view) Destroy(view);
	view = AddScenery(*body, {14, 14, 132, 82}, -2, stage.scene);
}

void FloorRow::OnShow() {
	const auto& shown = static_cast<const FloorRecord&>(*record);
	const Floor& floor = *shown.floor;
	label->SetText(floor.Name());
	number->SetText(std::to_string(floor.slot));
	cost->SetText(std::to_string(GameServer::Player().FloorCost(floor)));

	std::string text;
	const auto add = [&](const char* key, int value) {
		if (value <= 0) return;
		if (!text.empty()) text += "  ·  ";
		text += GameText::Format(key, {{"count", value}});
	};
	add("floor_turns", floor.turnLimit);
	add("floor_cost", floor.costLimit);
	add("floor_diamonds", floor.itemsNeeded);
	add("floor_no_revival", floor.endRule);
	rules->SetText(text);
	const bool isLocked = floor.locks > 0 && !floor.unlocked;
	lock->SetEnabled(isLocked);
	clearedMark->SetEnabled(!isLocked && shown.isCleared);
	newMark->SetEnabled(!isLocked && shown.isNew);
	label->Object().SetLocalPosition({92, text.empty() ? -48.0f : -34.0f, -4});
}

void HelperRow::OnShow() {
	const RemotePlayerRecord& player = *static_cast<const HelperRecord&>(*record).player;
	const CardPtr leader = player.FeaturedCard();
	card->SetCard(leader);
	card->Object().Get<BoxCollider>()->SetEnabled(false); // the row takes the taps
	label->SetText(player.name);
	about->SetText(
		GameText::Format("helper_about", {{"level", player.level}, {"card", leader ? leader->Name() : ""},
											 {"card_level", leader ? leader->LevelText() : ""}}));
	const LeaderSkillRef leads = leader ? leader->LeaderSkill() : LeaderSkillRef();
	skill->SetText(leads.id ? GameText::Format(player.IsStranger() ? "friend_would_lead" : "leader_skill", {{"name", leads.Name()}}) : std::string(),
		player.IsStranger() ? Look::quiet : Look::good);
	kind->SetText(GameText::Get(fmt::format("helper_kind_{}", player.record.kind)));
}

void RegisterRoadRows() {
	Prefab::Register("row/stage", [](GameObject& root) {
		constexpr float height = 110;
		auto& row = AddRow<StageRow>(root, height, 166, 40, 340);
		row.progress = AddLabel(*row.body, "", 166, 74, -4, Small(340));
		row.newMark = AddSprite(*row.body, Look::common, "new", width - 50, height / 2, -4);
		row.clearedMark = AddSprite(*row.body, Look::common, "check_on", width - 50, height / 2, -4);
	});
	Prefab::Register("row/floor", [](GameObject& root) {
		constexpr float height = 96;
		auto& row = AddRow<FloorRow>(root, height, 92, 34, 330);
		row.number =
			AddLabel(*row.body, "", 50, height / 2, -4, {.size = Look::title, .colour = Look::accent});
		row.rules = AddLabel(*row.body, "", 92, 66, -4, Small(340));
		AddSprite(*row.body, Look::common, "stamina", 466, height / 2, -4);
		row.cost = AddLabel(*row.body, "", 486, height / 2, -4, {.anchor = Anchor::Left, .width = 50});
		const auto mark = [&](const char* name) -> Sprite& {
			return AddSprite(*row.body, Look::common, name, width - 42, height / 2, -4);
		};
		row.newMark = mark("new");
		row.clearedMark = mark("check_on");
		row.lock = mark("lock");
	});
	Prefab::Register("row/helper", [](GameObject& root) {
		constexpr float height = 118;
		auto& row = AddRow<HelperRow>(root, height, 128, 32, 260);
		row.card = Prefab("ui/card_icon").Spawn<CardIcon>(*row.body, {64, -height / 2, -4});
		row.kind = AddLabel(*row.body, "", width - 24, 32, -4, Small(180, Look::accent, Anchor::Right));
		row.about = AddLabel(*row.body, "", 128, 62, -4, Small(440));
		row.skill = AddLabel(*row.body, "", 128, 89, -4, Small(440));
	});
}
