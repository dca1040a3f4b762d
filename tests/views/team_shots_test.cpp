/*
 * Plays one battle by script and takes pictures of the team at chosen moments, for eyes rather
 * than for checks: it holds no expectations. Skills, taps, damage and healing each build on the
 * state left by the step before, so their order matters.
 */
#include "tests/battle/battle_play.h"
#include "game/battle/skills/skill.h"
#include "game/battle/skills/status.h"
#include "tests/views/view_stage.h"

#include <gtest/gtest.h>

TEST(TeamView, ShowsItsMoments) {
	auto setup = TrialFloor();
	setup.seed = 7;
	setup.helper = setup.team[1];
	setup.team[0]->specialModel = true;
	setup.team[2].reset();
	setup.team[3]->columns = 2;
	setup.team[3]->skillSet = {{.id = 31, .baseTurns = 3, .minTurns = 3}, {.id = 6, .baseTurns = 5, .minTurns = 5},{.id = 13, .baseTurns = 5, .minTurns = 5}};
	ViewStage stage(setup);
	stage.WaitForTurn();
	stage.Run(2);
	int n = 0;
	// Names run by order of call, from team_A to team_U for the 21 shots here, so a shot put in
	// the middle renames those after it.
	const auto shoot = [&](float wait) { stage.Run(wait); stage.Shoot("team_" + std::string(1, char('A' + n++))); };
	auto& rules = stage.Rules().rules;
	for (int i : {0}) rules.members[i]->FillCharge();
	for (int i : {1,2,3}) rules.members[2]->ChargeTurn();
	shoot(0.5f);
	stage.Tap({270, 350});
	shoot(0.5f);
	stage.engine.input.Press(Input::Key::Escape);
	stage.Run(0.5f);
	stage.Press({270,350});
	shoot(0.7f);
	stage.Release({270,350});
	stage.Run(0.5f);
	rules.members[0]->UseSkill();
	shoot(0.5f);shoot(0.2f);shoot(0.3f);shoot(1.1f);shoot(0.1f);
	stage.WaitForTurn();
	rules.HitTeam(-900, nullptr, 2, true);
	shoot(0.1f); shoot(0.4f); shoot(0.5f);
	rules.ChangeTeamHp(123, false);
	shoot(0.1f); shoot(0.4f); shoot(1.5f);
	rules.HitTeam(-900, nullptr, 2, true);
	shoot(0.3f); shoot(1.4f); shoot(1.5f);shoot(1.5f);shoot(1.5f);
	stage.Tap({210, 580});
	shoot(0.6f);shoot(0.6f);
}
