#pragma once

#include "game/ui/framework/menu_list_screen.h"
#include "game/ui/widgets/team_panels.h"

// 150010: the menu over a battle.
class PauseScreen : public MenuListScreen {
public:
	bool Prepare() override;
	void OnBack() override;
	void OnListItemSelected(MenuRow&) override {}
};

// 150011: the team in this battle, and who helps it.
class TeamOverviewScreen : public ScreenBase {
public:
	Ref<TeamSummaryPanel> team;
	Ref<TextLabel> partySkills;

	bool Prepare() override;
};

void BuildPauseScreen(GameObject& root);
void BuildTeamOverviewScreen(GameObject& root);
