#pragma once

#include "game/ui/framework/grid_list_screen.h"
#include "game/ui/widgets/team_panels.h"

// What both ways to change a team share: the player's cards below the team as it stands.
class TeamGridScreen : public GridListScreen {
public:
	Ref<TeamStripPanel> strip;

	bool Prepare() override;
	std::vector<IconData> BuildEntries() override;
	std::vector<TimedAction> BuildSortMenu() override;
	float TransitionIn() override;
	void OnBack() override;
	void OnLeave() override;
	float TransitionOut() override;

protected:
	void ShowSortValue(CardCell&) const;
	void Leave(); // with what was changed

	int costLimit = 0;

private:
	bool leaving = false; // by this screen's own ways; others drop what isn't saved
};

void BuildTeamGrid(TeamGridScreen&);
