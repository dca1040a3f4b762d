/*
 * Builds the team and card panels and the row with a switch in code, each under a name by which
 * Prefab can spawn it. A builder adds the panel component to the root, then creates frames, labels
 * and icons and stores them in the component's fields, so that the panel can fill them later. Most
 * labels therefore start empty. Areas given to the helpers count y downwards, while positions
 * handed to Spawn count it upwards and carry a minus.
 */
#include "game/ui/panel_prefabs.h"

#include "engine/prefab.h"
#include "game/core/game_text.h"
#include "game/ui/placing.h"
#include "game/ui/touch_box.h"
#include "game/ui/widgets/team_panels.h"
#include "game/ui/widgets/toggles.h"

#include <fmt/format.h>

namespace {

constexpr float width = 610;

// Wrapping text hangs from its upper left corner, so further lines grow downwards; a single line
// is centred on its y.
TextStyle Left(int size, Colour colour = Look::text, float room = 0, bool wraps = false) {
	return {.size = size,
		.colour = colour,
		.anchor = wraps ? Anchor::UpperLeft : Anchor::Left,
		.width = room,
		.wraps = wraps};
}

// A quiet caption with its value behind it.
TextLabel& AddValue(GameObject& parent, std::string_view key, float x, float y) {
	// The value starts empty. That works because it is last in the row: its later width moves
	// nothing else.
	const std::vector<RowText> texts{
		{GameText::Get(key), Left(Look::small, Look::quiet)}, {"", Left(Look::small + 2)}};
	// The caption needs no further access, so only the value label is handed back.
	return *AddLabelRow(parent, texts, {x, y, 0, 0}, -2, 8, Anchor::Left).back();
}

void BuildTeamSummary(GameObject& root) {
	auto& panel = root.Add<TeamSummaryPanel>();
	AddFrame(root, "panel", {0, 0, width, 326});
	for (int i = 0; i < 5; ++i) {
		// Centres run from 66 to 544. With cells 108 wide, 12 units stay free at both ends of the
		// 610.
		const float x = 66 + 119.5f * i;
		panel.cells[i] = AddFrame(root, "cell", {x - 54, 8, 108, 130}, -1);
		GameObject& place = AddPart(root, "icon", x, 54, -2);
		// The part carries the scale, so the icon spawned in it shrinks as a whole.
		place.SetLocalScale({0.84f, 0.84f, 1});
		panel.icons[i] = Prefab("ui/card_icon").Spawn<CardIcon>(place);
		panel.nameLabels[i] = AddLabel(root, "", x, 106, -4, {.size = Look::small - 2});
		// Keeps long names within the cell of 108.
		panel.nameLabels[i]->fitScaleWidth = 100;
		panel.levelLabels[i] =
			AddLabel(root, "", x, 125, -4, {.size = Look::small - 3, .colour = Look::quiet});
		// Element pictures count from 1, the arrays from 0. This row belongs to the five elements,
		// not to the cards above, and only shares their columns.
		AddSprite(root, Look::common, fmt::format("element_{}", i + 1), x - 36, 183, -2).scale = Vec2(0.7f);
		panel.attackLabels[i] = AddLabel(root, "", x - 16, 183, -2, Left(Look::small + 2, Look::text, 80));
	}
	panel.costLabel = AddValue(root, "team_cost_caption", 24, 154);
	panel.hitPointsLabel = AddValue(root, "hit_points", 190, 154);
	panel.recoveryLabel = AddValue(root, "recovery", 440, 154);
	panel.skillNameLabel = AddLabel(root, "", 24, 214, -2, Left(Look::small + 2, Look::accent, width - 48));
	panel.skillTextLabel = AddLabel(root, "", 24, 226, -2, Left(Look::small, Look::text, width - 48, true));
	GameObject& party = AddPart(root, "party skills", 12, 287, -2);
	AddFrame(party, "row", {0, 0, width - 24, 35});
	// Reaches 6 units above the row and 5 below it, so that the low strip is easier to hit.
	AddTouchBox(party, {0, -6, width - 24, 46});
	panel.partyButton = party.Add<TapButton>();
	panel.partyLabel = AddLabel(party, "", 14, 17, -2, Left(Look::small, Look::text, width - 52));
	// Hidden at first; the panel has to switch it on when there is something to show.
	party.SetActive(false);
}

void BuildTeamTabs(GameObject& root) {
	auto& panel = root.Add<TeamTabs>();
	constexpr float tabWidth = 114, gap = 10;
	for (int i = 0; i < 5; ++i) {
		// Five tabs of 114 and four gaps of 10 make 610, the width of the team panel.
		const float x = i * (tabWidth + gap);
		panel.tabs[i] = AddButton(root, "", {x, 0, tabWidth, 54}, 0, ButtonStyle::Quiet);
		// The picture and the caption are only a start; the component holds both pictures and
		// buttons to change them.
		panel.pictures[i] = AddSprite(root, Look::common, "element_1", x + 24, 24, -4);
		panel.pictures[i]->scale = Vec2(0.6f);
		panel.locks[i] = SpriteBadge::Create(root, BadgeKind::Locked);
		panel.locks[i]->SetScreenPosition(x + tabWidth - 12, 6, -6);
		panel.locks[i]->SetScalePreset(BadgeSize::Small);
	}
}

// Stands around a list of cards: a line above it, the rest below, where the right side belongs to a button.
void BuildTeamStrip(GameObject& root) {
	// The list fits between these two heights, so a change to its size has to be matched here.
	constexpr float above = 16, below = 526, side = 50;
	auto& panel = root.Add<TeamStripPanel>();
	panel.costLabel = AddValue(root, "team_cost_caption", 4, above);
	AddFrame(root, "panel", {-4, below - 5, 314, 98}, 2);
	// Six units larger than a cell and one step deeper, so it shows as a rim of 3 around the cell
	// it is moved behind. It stays off until then.
	panel.mark = AddFrame(root, "bar", {0, 0, side + 6, side + 6});
	panel.mark->colour = Look::accent;
	panel.mark->SetEnabled(false);
	for (int i = 0; i < 5; ++i) {
		// Two rows with steps of their own: elements stand at 150, 243 and so on to 522, cards at
		// 29, 89 and so on to 269.
		const float element = 150 + 93 * i, x = 4 + side / 2 + 60 * i;
		AddSprite(root, Look::common, fmt::format("element_{}", i + 1), element, above, -2).scale =
			Vec2(0.55f);
		panel.attackLabels[i] =
			AddLabel(root, "", element + 17, above, -2, Left(Look::small, Look::text, 64));
		panel.cells[i] = AddFrame(root, "cell", {x - side / 2, below, side, side}, -1);
		// The same middle as the cell's: 526 + 25 downwards becomes -551 here.
		panel.icons[i] = Prefab("ui/card_icon").Spawn<CardIcon>(root, {x, -below - side / 2, -2});
		panel.icons[i]->Object().SetLocalScale({0.46f, 0.46f, 1});
	}
	panel.leaderLabel =
		AddLabel(root, "", 8, below + side + 11, -2, Left(Look::small - 2, Look::accent, 290));
	panel.skillLabel = AddLabel(root, "", 8, below + side + 29, -2, Left(Look::small - 2, Look::quiet, 290));
}

void BuildCardDetail(GameObject& root) {
	auto& panel = root.Add<CardDetailPanel>();
	AddFrame(root, "panel", {0, 0, width, 420});
	panel.icon = Prefab("ui/card_icon").Spawn<CardIcon>(root, {74, -74, -2});
	panel.nameLabel = AddLabel(root, "", 142, 36, -2, Left(Look::title - 4, Look::text, 440));
	panel.kindLabel = AddLabel(root, "", 142, 68, -2, Left(Look::small, Look::quiet));
	// Shrinks the line to 440 instead of giving the style a width.
	panel.kindLabel->fitScaleWidth = 440;
	panel.levelLabel = AddLabel(root, "", 142, 100, -2, Left(Look::small + 2, Look::accent, 160));
	panel.nextLabel = AddLabel(
		root, "", 582, 100, -2, {.size = Look::small, .colour = Look::quiet, .anchor = Anchor::Right});
	panel.experience = AddGauge(AddPart(root, "experience", 122, 112, -8), {24, 10, 432, 22}, {480, 42});

	constexpr std::array captions{"hit_points", "attack", "recovery"};
	for (std::size_t i = 0; i < captions.size(); ++i) {
		// The values start at 24, 220 and 416, each behind its caption.
		panel.statLabels[i] = AddValue(root, captions[i], 24 + 196 * i, 178);
	}
	// The caption serves as object name and text key. The two references point at fields of the
	// panel, which the call fills.
	const auto addSkill = [&](const char* caption, float y, float room, Ref<TextLabel>& name,
							  Ref<TextLabel>& text) -> GameObject& {
		GameObject& skill = AddPart(root, caption, 0, y);
		AddLabel(skill, caption, 24, 0, -2, Left(Look::small, Look::quiet));
		name = AddLabel(skill, "", 170, 0, -2, Left(Look::small + 2, Look::accent, room));
		text = AddLabel(skill, "", 24, 16, -2, Left(Look::small, Look::text, width - 48, true));
		return skill;
	};
	// The name ends at 420, which leaves the right side to the charge label.
	addSkill("skill_caption", 222, 250, panel.skillNameLabel, panel.skillTextLabel);
	// The object itself is kept, so that caption, name and text can be reached as one. Its name
	// may be wider, up to 586, as nothing stands beside it.
	panel.leaderSkill =
		addSkill("leader_caption", 318, width - 194, panel.leaderNameLabel, panel.leaderTextLabel);
	panel.chargeLabel = AddLabel(
		root, "", 582, 222, -2, {.size = Look::small, .colour = Look::quiet, .anchor = Anchor::Right});
}

void BuildCheckRow(GameObject& root) {
	constexpr float height = 96, rowWidth = 600;
	AddTouchBox(root, {0, 0, rowWidth, height});
	auto& row = root.Add<CheckRow>();
	AddFrame(root, "row", {0, 0, rowWidth, height});
	row.picture = AddSprite(root, "ui/goods", "options", 56, height / 2, -2);
	row.picture->scale = Vec2(0.75f);
	row.titleLabel = AddLabel(root, "", 110, 32, -2, Left(Look::body, Look::text, 400));
	// Ends at 474, short of the switch, whose middle is at 534.
	row.textLabel = AddLabel(root, "", 110, 66, -2, Left(Look::small, Look::quiet, 364));
	row.slide = AddSlideSwitch(root, rowWidth - 66, height / 2, -2);
}

} // namespace

// Must run before the first of these names is spawned.
void RegisterPanelPrefabs() {
	Prefab::Register("ui/team", BuildTeamSummary);
	Prefab::Register("ui/team_tabs", BuildTeamTabs);
	Prefab::Register("ui/team_strip", BuildTeamStrip);
	Prefab::Register("ui/card_detail", BuildCardDetail);
	Prefab::Register("ui/check_row", BuildCheckRow);
}
