#pragma once

#include "game/ui/framework/screen_base.h"
#include "game/ui/widgets/card_icon.h"
#include "game/ui/widgets/popup_toast.h"
#include "game/ui/widgets/team_panels.h"

// 10005: the last look at the team before the battle.
class TeamConfirmScreen : public ScreenBase {
public:
	Ref<TeamSummaryPanel> team;
	Ref<TeamTabs> tabs;
	Ref<SlidePanel> helper;
	Ref<CardIcon> helperCard;
	Ref<GameObject> helperWords; // beside it
	Ref<SlicedSprite> ground;    // of the floor's name and rule
	Ref<TextLabel> helperName, helperSkill, helperHitPoints, helperText, floorName, rule;

	void Initialize() override;
	bool Prepare() override;
	float TransitionIn() override;
	float TransitionOut() override;
	void OnShown() override;
	void OnLeave() override;
	void OnSideButton1() override; // to the teams
	void OnSideButton2() override; // into the battle

private:
	void ShowFloor(); // with what it costs now
	void ShowTeam();
	void ShowHelper();
	void SetOut();
	void ShowWay(); // until the battle is ready

	Ref<GameObject> land;
	Ref<HeaderBanner> warning; // that his box is full
	bool isSettingOut = false;
};

void BuildTeamConfirmScreen(GameObject& root);
