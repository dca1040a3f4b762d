/*
 * Checks how the battle's camera, its frame for enemies and its signs fit together, and how
 * touches reach buttons. The first three tests compare places projected to the screen, two of them
 * after moving the camera or the frame. The last one puts two buttons on a stage, lets their
 * callbacks write into one string and compares it after each gesture.
 */
#include "game/battle/views/board_touch.h"
#include "game/battle/views/stage/enemy_view.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "tests/views/view_stage.h"

#include <gtest/gtest.h>

TEST(BattleFrame, PlacesBothWorldsInTheDesignSpace) {
	ViewStage stage(TrialFloor(), Display::None);
	const BattleCameras& cameras = *stage.trial->view->cameras;

	GameObject& enemy = GameObject::Create("enemy", cameras.enemies);
	enemy.SetLocalPosition(BattleLayout::At({200, BattleLayout::enemyGround}, 0));

	const Vec3 seen = cameras.view->WorldToScreen(enemy.Position());
	EXPECT_NEAR(seen.x, 200, 0.1f);
	// Design places count y from the top and WorldToScreen from the bottom, so the ground is
	// expected at the screen's height less enemyGround.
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
		// Both directions count: bringing the world nearer leaves the feet where they were, as
		// with a camera at zero and nearer at 1, while a camera that moved must carry them off, or
		// the check above would prove little.
		EXPECT_EQ(glm::distance(feet, atRest) < 0.1f, camera == Vec3(0));
	}
}

TEST(BattleFrame, IsSeenTheSameFromAnywhere) {
	ViewStage stage(TrialFloor(), Display::None);
	const BattleCameras& cameras = *stage.trial->view->cameras;
	auto& frame = *cameras.enemies->Get<BattleViewFrame>();
	GameObject& enemy = GameObject::Create("enemy", cameras.enemies);
	enemy.SetLocalPosition({200, -300, 0});
	const auto seen = [&] { return cameras.view->WorldToScreen(enemy.Position()); };
	const Vec3 atRest = seen();

	const Vec3 place = enemy.Position();
	// Two units along the ray towards the camera: the enemy gets nearer by more than 1 in depth,
	// yet is seen in the same spot.
	enemy.SetPosition(frame.PushAlongViewRay(place, -2));
	EXPECT_NEAR(glm::distance(enemy.Position(), place), 2, 1e-4f);
	EXPECT_LT(seen().z, atRest.z - 1);
	EXPECT_LT(glm::distance(Vec2(seen()), Vec2(atRest)), 0.05f);

	enemy.SetPosition(place);
	cameras.view->Object().Move({1, 2, 3});
	cameras.view->Object().Turn({0, 30, 0});
	EXPECT_GT(glm::distance(Vec2(seen()), Vec2(atRest)), 100);
	// The frame catches up with the camera here and not before: the check above finds the enemy
	// more than 100 away from where it was seen.
	frame.Refresh();
	EXPECT_LT(glm::distance(seen(), atRest), 0.05f);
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
	// From place to place, with so many seconds at each.
	const auto touch = [&](const std::vector<std::pair<Vec2, float>>& way) {
		stage.Press(way.front().first);
		for (const auto& [place, seconds] : way) {
			stage.Drag(place);
			stage.Run(seconds);
		}
		stage.Release(way.back().first);
		stage.Run(0.1f);
	};

	stage.Tap({100, 100});
	hears("1 pressed 1 released 1 tapped ");

	touch({{{100, 100}, 0.1f}, {{300, 100}, 0.1f}});
	hears("1 pressed 1 released 2 released ");

	touch({{{100, 100}, 0.6f}});
	hears("1 pressed 1 held 1 released ");

	// After a hold the finger carries it along: 1 lets go as 2 takes over, the empty place at 200
	// ends 2, and coming back holds 1 again without a new press.
	touch({{{100, 100}, 0.6f}, {{300, 100}, 0.1f}, {{200, 100}, 0.1f}, {{100, 100}, 0.1f}});
	hears("1 pressed 1 held 1 released 2 held 2 released 1 held 1 released ");

	second->held = nullptr; // so is a gem
	touch({{{300, 100}, 0.1f}, {{100, 100}, 0.6f}});
	hears("2 pressed 2 released ");

	stage.Press({100, 100});
	stage.Run(0.1f);
	stage.engine.input.Press(1, {300, 860});
	stage.Run(0.1f);
	hears("1 pressed 1 released ");
	stage.engine.input.Release(1, {300, 860});
	stage.Release({100, 100});

	DialogBuilder::Show(DialogPresets::Notice("battle_lost"));
	stage.Run(1);
	// Waits for the moment the cover goes, as a tap right after it must not count as one, though
	// press and release are still told. A tap 0.3 seconds later counts again.
	stage.Back();
	while (BoardTouchDispatcher::IsCovered()) stage.Run(0.02f);
	stage.Tap({100, 100}); // a double click on what was there
	hears("1 pressed 1 released ");
	stage.Run(0.3f);
	stage.Tap({100, 100});
	hears("1 pressed 1 released 1 tapped ");
}
