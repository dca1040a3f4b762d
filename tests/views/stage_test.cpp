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
