#pragma once

#include "game/ui/framework/screen_base.h"
#include "game/ui/widgets/team_panels.h"

// 150011: the team in this battle, its helper, and what both lead with.
class TeamOverviewScreen : public ScreenBase {
public:
	struct Leader {
		Ref<TextLabel> name, text;
	};
	Ref<SlidePanel> panel;
	std::array<Ref<CardIcon>, 6> icons; // the helper last
	std::array<Ref<TextLabel>, 6> levels;
	Leader leader, helper;
	Ref<TextLabel> partySkills;

	bool Prepare() override;
	float TransitionIn() override;
	float TransitionOut() override;

private:
	void ShowCard(int index, const CardPtr&);
};

void BuildTeamOverviewScreen(GameObject& root);
