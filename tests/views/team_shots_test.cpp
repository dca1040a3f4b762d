#include "tests/views/view_stage.h"

#include <gtest/gtest.h>

TEST(TeamView, ShowsItsMoments) {
	ViewStage stage;
	stage.WaitForTurn();
	stage.Run(2);
	stage.Shoot("team_rest");
	auto& battle = stage.Rules();
	for (int turn = 0; turn < 4; ++turn) {
		stage.PressCell(0);
		stage.MoveWell();
		for (int i = 0; i < 12; ++i) {
			stage.Run(0.6f);
			stage.Shoot("team_" + std::to_string(turn) + "_" + char('a' + i));
		}
		stage.WaitForTurn();
	}
	(void)battle;
}
