/*
 * Plays two battles to their end by touches, one won and one lost and then given up. Both tests
 * loop over turns, waiting until either input is free or the battle's phase has changed, and at
 * the end use a Ref to see the old battle go.
 */
#include "game/ui/dialogs/dialog_window.h"
#include "tests/views/view_stage.h"

#include <gtest/gtest.h>

TEST(BattlePlay, IsWonByTouchesAlone) {
	BattleSetup setup = TrialFloor();
	for (auto& member : setup.team) member->attack = 400;
	ViewStage stage(setup);
	const auto isOver = [&] { return stage.Rules().state.phase == Phase::Cleared; };
	// The limit on turns makes a battle that gets nowhere fail at the check below.
	for (int turn = 0; turn < 40 && !isOver(); ++turn) {
		ASSERT_TRUE(stage.RunUntil([&] { return isOver() || stage.Rules().stage.IsInputFree(); }));
		if (!isOver()) stage.MoveWell();
	}
	EXPECT_TRUE(isOver());
	stage.Run(1.5f);
	stage.Shoot("play_cleared");
	EXPECT_EQ(stage.Rules().rules.waveIndex, 3);

	const Ref<TrialBattle> before = stage.trial;
	EXPECT_TRUE(stage.RunUntil([&] { return !before; })) << "the next battle begins";
	EXPECT_TRUE(stage.WaitForTurn());
}

TEST(BattlePlay, IsLostGoesOnAndIsGivenUp) {
	BattleSetup setup = TrialFloor();
	for (auto& member : setup.team) member->hp = 5;
	ViewStage stage(setup);
	const auto lose = [&] {
		for (int turn = 0; turn < 20 && stage.Rules().state.phase == Phase::Running; ++turn) {
			// The team can fall while input is still locked, so the wait ends on either, and the
			// phase is asked again before a move is made.
			ASSERT_TRUE(stage.RunUntil([&] {
				return stage.Rules().stage.IsInputFree() || stage.Rules().state.phase != Phase::Running;
			}));
			if (stage.Rules().state.phase == Phase::Running) stage.Move({0, 1});
		}
	};
	lose();
	stage.Run(1);
	stage.Shoot("play_team_down");
	ASSERT_TRUE(stage.RunUntil([] { return DialogWindow::Current() != nullptr; }));
	stage.Run(3); // nobody pays before he can have read it
	stage.Answer(1);
	ASSERT_TRUE(stage.WaitForTurn());
	EXPECT_EQ(stage.Rules().team.hp, stage.Rules().team.maxHp);
	lose();
	const Ref<TrialBattle> before = stage.trial;
	for (const int button : {0, 1}) stage.Answer(button); // gives up, and thinks better of it
	for (const int button : {0, 0}) stage.Answer(button); // and means it
	stage.Run(1);
	stage.Shoot("play_advice");
	stage.Answer(2); // where to
	EXPECT_TRUE(stage.RunUntil([&] { return !before; }));
}
