/*
 * Shows the team, its helper and their skills during a battle without changing anything. The
 * builder lays out empty icons and labels, and Prepare fills them from the player's state, so it
 * has to run after the builder. Places 0 to 4 are the members and 5 is the helper, in the builder
 * as well as in Prepare.
 */
#include "game/cards/team_overview_screen.h"

#include "engine/prefab.h"
#include "game/core/game_text.h"
#include "game/net/game_server.h"
#include "game/ui/effects/colour_grid.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/ui_parts.h"

namespace {

constexpr Colour highestLevel{1, 1, 0.321f, 1};

// A missing card counts as one without a skill, and both labels are then emptied. A skill that
// doesn't lead keeps its name, in the warning colour, with a fixed notice in place of its
// description.
void ShowSkill(const TeamOverviewScreen::Leader& labels, const CardPtr& card, bool leads) {
	const LeaderSkillRef skill = card ? card->LeaderSkill() : LeaderSkillRef();
	labels.name->SetText(skill.id ? skill.Name() : "", leads ? Look::accent : Look::warning);
	labels.text->SetText(!skill.id ? "" : leads ? skill.Description() : GameText::Get("helper_stranger"));
}

} // namespace

bool TeamOverviewScreen::Prepare() {
	const PlayerState& player = GameServer::Player();
	const TeamCards& team = player.ActiveTeam();
	const CardPtr support = player.support ? player.support->FeaturedCard() : nullptr;
	for (int i = 0; i < 5; ++i) ShowCard(i, team.slots[i]);
	ShowCard(5, support);
	ShowSkill(leader, team.Leader(), true);
	// A card in support means that player.support isn't null, so the test before it also guards
	// the call.
	ShowSkill(helper, support, support && !player.support->IsStranger());
	partySkills->SetText(DescribePartySkills(player.FindPartySkills()));
	return ScreenBase::Prepare();
}

void TeamOverviewScreen::ShowCard(int index, const CardPtr& card) {
	icons[index]->SetCard(card);
	// Emptied first, so that a place without a card shows no level.
	levels[index]->SetText("");
	if (!card) return;
	levels[index]->SetText(GameText::Format("card_level", {{"level", card->LevelText()}}),
		card->Level() >= card->maxLevel ? highestLevel : Colour(1));
}

float TeamOverviewScreen::TransitionIn() {
	panel->SlideIn();
	return ScreenBase::TransitionIn();
}

float TeamOverviewScreen::TransitionOut() {
	panel->SlideOut();
	return ScreenBase::TransitionOut();
}

void BuildTeamOverviewScreen(GameObject& root) {
	auto& screen = root.Add<TeamOverviewScreen>();
	screen.titleKey = "screen_150011";
	screen.backScreen = ScreenId::Pause;
	screen.usesHeader = screen.usesMenu = false;

	// The battle behind it has the same pictures.
	AddColourGrid(root, {0, screenSize.x}, {0, screenSize.y}, 60,
		[](Vec2 corner) { return corner.y == 0 ? Look::ground : Look::groundLow; });
	GameObject& panel = AddPart(root, "panel", 0, 190);
	screen.panel = panel.Add<SlidePanel>();
	// The cells reach from 3 to 636 in the row's own units. Scaled by 610 / 633, about 0.964, and
	// moved to 15 - 2.9, they run from 15 to 625, just like the boxes.
	constexpr float rowLeft = 3, rowWidth = 633, boxWidth = 610; // the cards end where the boxes below do
	constexpr float scale = boxWidth / rowWidth;
	GameObject& row = AddPart(panel, "row", 15 - rowLeft * scale, 0);
	row.SetLocalScale({scale, scale, 1});
	for (int i = 0; i < 6; ++i) {
		const bool isHelper = i == 5;
		// The helper stands 4 further right and 30 lower than the row would put it, which leaves
		// room for its caption above.
		const float x = 55 + 105 * i + (isHelper ? 4 : 0), y = isHelper ? 90 : 60;
		AddFrame(row, "cell", {x - 52, y - 54, 104, 136}, 1);
		screen.icons[i] = Prefab("ui/card_icon").Spawn<CardIcon>(row, {x, -y, -2});
		screen.levels[i] = AddLabel(row, "", x, y + 65, -4, {.size = Look::small});
		screen.levels[i]->fitScaleWidth = 92;
	}

	AddLabel(row, "team_helper", 584, 20, -2, {.size = Look::small, .colour = Look::quiet, .width = 104});

	const auto addBlock = [&](const char* caption, float y, float height) -> GameObject& {
		GameObject& block = AddPart(panel, caption, 15, y);
		AddFrame(block, "panel", {0, 0, 610, height});
		AddLabel(block, caption, 24, 28, -2,
			{.size = Look::small, .colour = Look::quiet, .anchor = Anchor::Left, .width = 200});
		return block;
	};
	const auto addText = [](GameObject& block, float y) -> TextLabel& {
		return AddLabel(block, "", 24, y, -2,
			{.size = Look::small, .anchor = Anchor::UpperLeft, .width = 562, .wraps = true});
	};
	const auto addLeader = [&](const char* caption, float y) -> TeamOverviewScreen::Leader {
		GameObject& block = addBlock(caption, y, 118);
		TextLabel& name = AddLabel(block, "", 230, 28, -2,
			{.size = Look::small + 2, .colour = Look::accent, .anchor = Anchor::Left, .width = 360});
		return {name, addText(block, 50)};
	};
	// The boxes are 118 high and 10 apart: 200 + 118 + 10 gives 328, and 328 + 118 + 10 gives 456.
	screen.leader = addLeader("team_leads_with", 200);
	screen.helper = addLeader("team_helper_leads_with", 328);
	screen.partySkills = addText(addBlock("party_skills", 456, 290), 50);
}
