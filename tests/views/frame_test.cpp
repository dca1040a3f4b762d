#include "game/battle/views/board_touch.h"
#include "game/battle/views/stage/enemy_view.h"
#include "tests/views/view_stage.h"

#include <gtest/gtest.h>

TEST(BattleFrame, PlacesBothWorldsInTheDesignSpace) {
	ViewStage stage(TrialFloor(), Display::None);
	const BattleCameras& cameras = *stage.trial->view->cameras;

	GameObject& enemy = GameObject::Create("enemy", cameras.enemies);
	enemy.SetLocalPosition(BattleLayout::At({200, BattleLayout::enemyGround}, 0));

	const Vec3 seen = cameras.view->WorldToScreen(enemy.Position());
	EXPECT_NEAR(seen.x, 200, 0.1f);
	EXPECT_NEAR(seen.y, screenSize.y - BattleLayout::enemyGround, 0.1f);
}

TEST(BattleFrame, KeepsSignsWithTheirEnemiesWhileTheCameraMoves) {
	ViewStage stage(TrialFloor(), Display::None);
	stage.WaitForTurn();
	const BattleCameras& cameras = *stage.trial->view->cameras;
	auto& frame = *cameras.enemies->Get<BattleViewFrame>();
	const auto& enemy = stage.Find<EnemyView>();
	const Vec2 atRest = enemy.Object().Position();
	const struct {
		Vec3 camera;
		float nearer;
	} cases[] = {{{0.05f, -0.03f, 0}, 0}, {{0, -0.35f, 2.4f}, 0}, {{0, 0, 1}, 1}, {{}, 1}, {{}, 0}};
	for (const auto& [camera, nearer] : cases) {
		cameras.view->Object().SetLocalPosition(camera);
		frame.RestoreInitialFrame();
		frame.AddViewDepth(-nearer);
		stage.Run(0.1f);
		const Vec2 feet = cameras.ProjectToCamera(enemy.Body().Object().Position());
		EXPECT_LT(glm::distance(feet, Vec2(enemy.Object().Position())), 0.1f);
		EXPECT_EQ(glm::distance(feet, atRest) < 0.1f, camera == Vec3(0));
	}
}

TEST(BattleFrame, ServesTheButtonUnderASingleFinger) {
	ViewStage stage(TrialFloor(), Display::None);
	const auto add = [&](Vec2 place) {
		GameObject& object = GameObject::Create("button", stage.trial->view->Object());
		object.SetLocalPosition(BattleLayout::At(place, 0));
		object.Add<BoxCollider>().SetSize({50, 50, 0});
		return Ref(object.Add<BoardButton>());
	};
	const auto first = add({100, 100}), second = add({300, 100});
	std::string heard;
	const auto listen = [&](BoardButton& button, const std::string& name) {
		button.pressed = [&heard, name] { heard += name + "pressed "; };
		button.tapped = [&heard, name] { heard += name + "tapped "; };
		button.held = [&heard, name] { heard += name + "held "; };
		button.released = [&heard, name] { heard += name + "released "; };
	};
	listen(*first, "1 ");
	listen(*second, "2 ");
	const auto hears = [&](const std::string& expected) {
		EXPECT_EQ(heard, expected);
		heard.clear();
	};

	stage.Tap({100, 100});
	hears("1 pressed 1 released 1 tapped ");

	stage.Press({100, 100});
	stage.Run(0.1f);
	stage.Drag({300, 100});
	stage.Run(0.1f);
	stage.Release({300, 100});
	stage.Run(0.1f);
	hears("1 pressed 1 released ");

	stage.Press({100, 100});
	stage.Run(0.6f);
	stage.Release({100, 100});
	stage.Run(0.1f);
	hears("1 pressed 1 held 1 released ");

	stage.Press({100, 100});
	stage.Run(0.1f);
	stage.engine.input.Press(1, {300, 860});
	stage.Run(0.1f);
	hears("1 pressed 1 released ");
}
