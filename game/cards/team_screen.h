#pragma once

#include "game/ui/framework/screen_base.h"
#include "game/ui/widgets/team_panels.h"

// A member's place in a team. Touched, it asks for another member; held, it shows the one it has.
class MemberPlace : public TapButton {
public:
	Ref<CardIcon> icon;
	Ref<SpriteBadge> plus; // while it is empty

private:
	GameObject* PressedPart() override { return &icon->Object(); }
};

// 120001: the player's teams.
class TeamScreen : public ScreenBase {
public:
	Ref<LabelButton> help;
	Ref<TeamTabs> tabs;
	Ref<TeamSummaryPanel> team;
	std::array<Ref<MemberPlace>, 5> places;
	Ref<SlidePanel> skills;
	Ref<TextLabel> skillText;
	Ref<TapButton> skillButton; // if they are too long to be read there

	bool Prepare() override;
	float TransitionIn() override;
	void OnShown() override;
	void OnSideButton1() override; // all members at once
	bool CanLeave() override;      // asks, if something can't be saved
	void OnLeave() override;
	float TransitionOut() override;

private:
	void ShowTeam();
	void ChooseMember(int index);
	void ShowHelp();
	void TellTrouble();

	bool isEdited = false; // a screen comes next that goes on with what isn't saved
	bool isGivenUp = false;
};

void BuildTeamScreen(GameObject& root);
