#include "tests/views/view_stage.h"

#include <gtest/gtest.h>

TEST(BoardOnScreen, Scratch) {
	ViewStage stage;
	for (int i = 0; i < 6; ++i) {
		stage.Run(0.25f);
		stage.Shoot("reveal_" + std::to_string(i));
	}
	ASSERT_TRUE(stage.WaitForTurn());
	stage.PressCell(14);
	stage.Shoot("a_picked");
	stage.DragTo(15);
	stage.Shoot("b_dragged");
	stage.DragTo(16);
	stage.DragTo(10, 0.12f);
	stage.Run(1);
	stage.Shoot("c_dragged");
	stage.Release({400, 600});
	stage.Run(0.05f);
	stage.Shoot("d_dropped");
	ASSERT_TRUE(stage.WaitForTurn());
	stage.MoveWell();
	for (int i = 0; i < 24; ++i) {
		stage.Run(0.0572f);
		stage.Shoot("m_" + std::string(1, char('a' + i)));
	}
}
