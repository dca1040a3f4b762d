#include "game/net/game_server.h"
#include "tests/views/view_stage.h"

#include <gtest/gtest.h>

namespace {

void SetScene(int scene) {
	const auto stage = std::make_shared<Stage>();
	stage->scene = scene;
	GameServer::Player().stage = stage;
}

} // namespace

TEST(Stage, HasNineBackdrops) {
	ViewStage stage;
	for (int scene = 1; scene <= 9; ++scene) {
		SetScene(scene);
		stage.engine.LoadScene("trial");
		stage.Run(2);
		stage.Shoot("backdrop_" + std::to_string(scene));
	}
}

TEST(Stage, Gallery) {
	ViewStage stage;
	for (int i = 0; i < 8; ++i) {
		stage.Run(0.15f);
		stage.Shoot("a_enter_" + std::to_string(i));
	}
	stage.WaitForTurn();
	stage.Run(1);
	stage.MoveWell();
	for (int i = 0; i < 60; ++i) {
		stage.Run(0.15f);
		stage.Shoot("b_turn_" + std::to_string(100 + i));
	}
}
