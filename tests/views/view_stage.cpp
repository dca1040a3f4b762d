/*
 * Plays a trial battle on a fake platform, for tests that touch the screen and look at it. The
 * constructor registers and loads the scene that fills trial, which Rules and Find need. A move
 * turns cells into places on the screen and sends them on as presses and drags, with the engine
 * stepped in between.
 */
#include "tests/views/view_stage.h"

#include "game/ui/dialogs/dialog_window.h"
#include "game/ui/widgets/label_button.h"
#include "tests/battle/battle_play.h"

#include <gtest/gtest.h>

namespace {

// The platform is built before the engine, so its folder is set by the time the engine gets it.
Platform& WithResources(Platform& platform) {
	platform.folders.resources = ResourceFolder();
	return platform;
}

} // namespace

ViewStage::ViewStage(BattleSetup setup, Display display)
	: Finger("battle_"), engine(WithResources(platform), display), game(engine) {
	Scene::Register("trial", [this, setup] { trial = TrialBattle::Open(setup); });
	engine.LoadScene("trial");
	Run(0.1f);
}

bool ViewStage::RunUntil(const std::function<bool()>& happens) {
	// Asked before each step, so a condition that holds already takes no time.
	for (int i = 0; i < 120 * 35 && !happens(); ++i) engine.Step(frameLength, false);
	return happens();
}

bool ViewStage::WaitForTurn() {
	return RunUntil([this] { return Rules().stage.IsInputFree(); });
}

Vec2 ViewStage::CellPlace(int cell) {
	return BattleLayout::CellCentre(
		PuzzleGem::ColumnOf(cell), PuzzleGem::RowOf(cell), Rules().board.rowCount);
}

void ViewStage::PressCell(int cell) {
	Press(CellPlace(cell));
	Run(0.06f);
}

void ViewStage::DragTo(int cell, float seconds) {
	const Vec2 from = finger, to = CellPlace(cell);
	const int steps = std::max(1, int(std::lround(seconds / frameLength)));
	for (int i = 1; i <= steps; ++i) {
		Drag(glm::mix(from, to, float(i) / float(steps)));
		engine.Step(frameLength, false);
	}
}

void ViewStage::Move(const std::vector<int>& cells) {
	// There must be at least one cell.
	PressCell(cells.front());
	for (std::size_t i = 1; i < cells.size(); ++i) DragTo(cells[i]);
	Release(finger);
	Run(0.06f);
}

void ViewStage::MoveWell() { Move(GoodWalk(Rules().board, random, 60)); }

void ViewStage::Answer(std::size_t button) {
	ASSERT_TRUE(RunUntil([] { return DialogWindow::Current() != nullptr; }));
	Run(0.9f);
	const auto buttons = DialogWindow::Current()->Object().GetInTree<LabelButton>();
	ASSERT_GT(buttons.size(), button);
	const Vec3 middle = buttons[button]->Object().Get<BoxCollider>()->WorldBounds().centre;
	// The touch counts y the other way round than the world does.
	Tap({middle.x, -middle.y});
	Run(0.4f);
}
