#include "tests/battle/battle_play.h"
#include "game/battle/skills/skill.h"
#include "tests/views/view_stage.h"

#include <gtest/gtest.h>

TEST(TeamView, ShowsItsMoments) {
	auto setup = TrialFloor();
	setup.seed = 7;
	setup.helper = setup.team[1];
	setup.team[2]->specialModel = true;
	ViewStage stage(setup);
	stage.WaitForTurn();
	stage.Run(2);
	int n = 0;
	const auto shoot = [&](float wait) { stage.Run(wait); stage.Shoot("team_" + std::string(1, char('A' + n++))); };
	auto& rules = stage.Rules().rules;
	for (int i : {0, 2, 4}) rules.members[i]->FillCharge();
	rules.members[1]->ChargeTurn();
	rules.members[1]->ChargeTurn();
	shoot(0.1f); shoot(0.5f);
	stage.Press(BattleLayout::MemberCentre(1));
	shoot(0.7f);
	stage.Release(BattleLayout::MemberCentre(1));
	shoot(0.1f);
	stage.Tap(BattleLayout::MemberCentre(1));
	shoot(0.5f);
	stage.engine.input.Press(Input::Key::Escape);
	stage.Run(0.5f);
	stage.Tap(BattleLayout::MemberCentre(4));
	shoot(0.5f);
	stage.Tap({210, 560});
	shoot(0.1f);shoot(0.2f);shoot(0.2f);shoot(0.3f);shoot(0.4f);
	stage.WaitForTurn();
	stage.Run(2);
	stage.Tap(BattleLayout::MemberCentre(2));
	shoot(0.5f);
	stage.Tap({210, 560});
	shoot(0.1f);shoot(0.4f);shoot(0.2f);shoot(0.3f);shoot(0.4f);shoot(0.4f);shoot(0.4f);shoot(0.4f);shoot(0.4f);
	stage.WaitForTurn();
	rules.members[0]->canAct = false;
	shoot(0.5f);
	rules.HitTeam(-900, nullptr, 2, true);
	shoot(0.3f); shoot(0.5f); shoot(0.5f);
}
