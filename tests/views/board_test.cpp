/*
 * Drives battles by simulated touches and checks that the board on screen and the board in the
 * rules agree. A ViewStage holds both: the tests press, drag and release through it, let frames
 * pass with Run or wait for a turn, then read the rules' board or look up views with Find. One
 * test leaves the touches out and compares a battle with views against a Play without them.
 */
#include "game/battle/board/board_dimmer.h"
#include "game/battle/board/board_hand.h"
#include "game/battle/board/board_hint.h"
#include "game/battle/board/board_view.h"
#include "game/battle/board/gem_view.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "tests/battle/battle_play.h"
#include "tests/views/view_stage.h"

#include <gtest/gtest.h>

// Every gem is seen where the rules have it.
static void ExpectInPlace(ViewStage& stage) {
	const auto& board = stage.Rules().board;
	// The rules list gems by cell, the views by gem id, so a view is found through the gem it
	// shows and not through its place.
	for (const PuzzleGem* gem : board.gems) {
		const GemView& view = *stage.Find<BoardView>().gems[gem->id];
		const Vec2 cell = BattleLayout::CellCentre(
			PuzzleGem::ColumnOf(gem->cell), PuzzleGem::RowOf(gem->cell), board.rowCount);
		EXPECT_TRUE(view.IsResting()) << gem->cell;
		EXPECT_LT(glm::distance(view.Place(), cell), 0.01f) << gem->cell;
	}
}

TEST(BoardOnScreen, PutsTheGemDownWhateverTakesTheFingerAway) {
	ViewStage stage(TrialFloor(), Display::None);
	auto& input = stage.engine.input;
	// The map is sorted by name, so the ways run from "lifted" to "time is up", one after another
	// on the same stage. Each has to leave the battle ready for the next turn.
	const std::map<std::string, Fn> ways{
		{"lifted",
			[&] {
				stage.Release({370, 700});
			}},
		{"lost focus", [&] { input.CancelTouches(); }},
		{"message box", [&] { DialogBuilder::Show(DialogPresets::Notice("battle_lost")); }},
		{"time is up", [&] { stage.Run(stage.Rules().board.moveTime); }},
	};
	for (const auto& [name, takeAway] : ways) {
		SCOPED_TRACE(name);
		ASSERT_TRUE(stage.WaitForTurn());
		auto& board = stage.Rules().board;
		const int turn = stage.Rules().state.turnCount;
		const PuzzleGem* gem = board.gems[14];
		stage.PressCell(14);
		stage.DragTo(15);
		ASSERT_TRUE(board.IsDragging());

		takeAway();
		stage.Run(0.1f);
		EXPECT_FALSE(board.IsDragging());
		// The swap may complete a match by chance, and a gem that has matched need not be found in
		// cell 15.
		EXPECT_TRUE(gem->cell == 15 || gem->matched);

		DialogBuilder::CloseCurrent();
		const float& alpha = stage.Find<BoardDimmer>().gems->colour.a;
		EXPECT_TRUE(stage.RunUntil([&] { return alpha < 1; })) << "the enemies' turn, matched or not";
		ASSERT_TRUE(stage.WaitForTurn());
		EXPECT_EQ(stage.Rules().state.turnCount, turn + 1);
		// The message box and the time limit end the drag without a Release, so no lifted finger
		// has been reported when the new turn begins.
		stage.Run(0.2f);
		EXPECT_FALSE(board.IsDragging()) << "a finger that rests there takes no second gem";
		ExpectInPlace(stage);
		input.CancelTouches();
		stage.Run(0.1f);
	}
}

TEST(BoardOnScreen, LeadsAGemWhereTheFingerGoes) {
	ViewStage stage(TrialFloor(), Display::None);
	ASSERT_TRUE(stage.WaitForTurn());
	auto& board = stage.Rules().board;
	const auto before = board.gems;

	stage.PressCell(12);
	stage.Release({50, 700});
	stage.Run(0.1f);
	EXPECT_TRUE(stage.Rules().stage.IsInputFree()) << "a touch alone costs no turn";

	stage.PressCell(12);
	// One frame for five cells: the gem has to pass through the cells between, so that the gems of
	// 13 to 17 each move one to the left, 13 to 12 and 17 to 16.
	stage.DragTo(17, frameLength);
	stage.Drag({900, 700}); // past the window's edge
	stage.Run(0.1f);
	stage.DragTo(17);
	EXPECT_EQ(board.gems[17], before[12]);
	for (int cell = 12; cell < 17; ++cell) EXPECT_EQ(board.gems[cell], before[cell + 1]) << cell;

	stage.engine.input.Press(1, {500, 100}); // another finger changes nothing
	// From 17 (column 5, row 2) to 10 (column 4, row 1) is one diagonal step. It has to swap these
	// two alone; a way round by 11 or 16 would move a third gem.
	const PuzzleGem *above = board.gems[11], *left = board.gems[16];
	stage.DragTo(10, 0.3f);
	EXPECT_EQ(board.gems[10], before[12]);
	EXPECT_EQ(board.gems[11], above) << "a slow finger, too, cuts corners";
	EXPECT_EQ(board.gems[16], left);
	stage.engine.input.Release(1, {500, 100});
	stage.Release({400, 600});
	stage.Run(0.1f);

	ASSERT_TRUE(stage.WaitForTurn());
	board.ExtendToEightRows();
	stage.PressCell(13);
	EXPECT_TRUE(board.IsDragging()) << "more rows lie before the team";
	EXPECT_EQ(board.DragCell(), 13);
}

TEST(BoardOnScreen, TakesOnlyTheGemThatWasTouched) {
	ViewStage stage(TrialFloor(), Display::None);
	ASSERT_TRUE(stage.WaitForTurn());
	const auto& board = stage.Rules().board;
	// Input is held while the finger goes down on 12. If it is still there when the hold ends, the
	// drag starts late; if it has gone on to 15, neither the gem it left nor the one now under it
	// is taken.
	for (const int last : {12, 15}) {
		BattleHold busy = stage.Rules().TakeInputHold();
		stage.PressCell(12);
		stage.DragTo(last);
		busy.Release();
		stage.Run(0.1f);
		EXPECT_EQ(board.IsDragging(), last == 12) << "it waits, or gives up";
		stage.Release(BattleLayout::CellCentre(last % 6, 2));
		stage.Run(0.1f);
	}
	EXPECT_TRUE(stage.Rules().stage.IsInputFree());
}

// Press, move and release within two frames.
TEST(BoardOnScreen, FollowsAFlick) {
	ViewStage stage(TrialFloor(), Display::None);
	for (const Vec2 off : {Vec2(0), Vec2(48, 48), Vec2(48, -48)}) { // from the middle of the cell
		ASSERT_TRUE(stage.WaitForTurn());
		const auto& board = stage.Rules().board;
		const PuzzleGem* gem = board.gems[14];
		const Vec2 goal = BattleLayout::CellCentre(3, 2) + off;
		stage.Press(BattleLayout::CellCentre(2, 2));
		stage.Run(frameLength);
		// The last move and the release come in the same frame, so the move must count before the
		// gem is put down.
		stage.Drag(goal);
		stage.Release(goal);
		stage.Run(2 * frameLength);
		EXPECT_EQ(board.gems[15], gem) << off.y;
	}
}

// A view changes no number, and nothing waits for it.
TEST(BoardOnScreen, ShowsANewcomerHowToMatch) {
	ViewStage stage(TrialFloor(), Display::None);
	ASSERT_TRUE(stage.WaitForTurn());
	const Ref<BoardHint> hint = stage.Find<BoardView>().hint;
	hint->Serve(stage.Rules());
	const auto isLeading = [&] { return hint->picture->IsActive() && hint->gem->colour.a == 1; };
	auto& attackers = stage.Rules().team.hasAttribute;
	// Takes the attributes out and leaves the list empty, so that no gem kind has an attacker;
	// they go back in below.
	const auto team = std::exchange(attackers, {});
	for (PuzzleGem* gem : stage.Rules().board.gems)
		if (gem->kind == Element::heal) gem->SetFace(1, 1);
	stage.Run(5);
	EXPECT_FALSE(hint->picture->IsActive()) << "nobody attacks with such gems";
	attackers = team;
	ASSERT_TRUE(stage.RunUntil(isLeading));
	std::vector<Vec2> way;
	// Records where the hint's gem is in each frame until it stops leading. Its y grows upwards
	// and that of touches downwards, hence the minus.
	for (; isLeading(); stage.Run(frameLength)) {
		const Vec3 place = hint->gem->Object().LocalPosition();
		way.emplace_back(place.x, -place.y);
	}

	stage.Press(way.front());
	stage.Run(0.1f);
	EXPECT_FALSE(hint->picture->IsActive());
	for (const Vec2 place : way) {
		stage.Drag(place);
		stage.Run(frameLength);
	}
	stage.Release(way.back());
	stage.Run(1);
	EXPECT_FALSE(hint) << "he has matched, and knows";
}

TEST(BoardOnScreen, ShowsTheSameBattleAsItIsWithoutIt) {
	ViewStage seen(TrialFloor(), Display::None);
	Play unseen(TrialFloor());
	Random random(7);
	const auto drag = [](PuzzleBoard& board, const std::vector<int>& cells) {
		board.PickGem(cells.front());
		for (std::size_t i = 1; i < cells.size(); ++i) board.EnterCell(cells[i] % 6, cells[i] / 6);
		board.ReleaseDrag();
	};
	for (int turn = 0; turn < 8 && unseen.WaitForPlayer() && unseen.IsMyTurn(); ++turn) {
		const double started = unseen.clock.Now();
		// Sought on the unseen board and used on both, which works because the checks below want
		// the boards equal after each turn.
		const auto walk = GoodWalk(unseen.battle->board, random, 20);
		ASSERT_TRUE(seen.WaitForTurn());
		const double seenStarted = seen.engine.time.Now();
		drag(unseen.battle->board, walk);
		drag(seen.Rules().board, walk);
		unseen.WaitForPlayer();
		seen.WaitForTurn();
		EXPECT_NEAR(seen.engine.time.Now() - seenStarted, unseen.clock.Now() - started, 1e-3);
		for (int cell = 0; cell < PuzzleBoard::normalCells; ++cell) {
			EXPECT_EQ(seen.Rules().board.gems[cell]->kind, unseen.battle->board.gems[cell]->kind);
		}
		EXPECT_EQ(seen.Rules().team.hp, unseen.battle->team.hp);
		EXPECT_EQ(seen.Rules().rules.waveIndex, unseen.battle->rules.waveIndex);
	}
}

TEST(BoardOnScreen, KeepsInTheHandWhatAGemHides) {
	ViewStage stage(TrialFloor(), Display::None);
	ASSERT_TRUE(stage.WaitForTurn());
	std::vector<Colour> lights;
	// Picks up the hidden gem in cell 0 as kind 1, then as kind 2. The glow in the hand has to be
	// the same, or its colour would give the kind away.
	for (const int kind : {1, 2}) {
		PuzzleGem& gem = *stage.Rules().board.gems[0];
		gem.hidden = true;
		gem.SetFace(kind, 1);
		stage.PressCell(0);
		stage.Run(0.1f);
		lights.push_back(stage.Find<BoardHand>().glow->colour);
		stage.Release({50, 480});
		stage.Run(0.5f);
	}
	EXPECT_EQ(lights[0], lights[1]);
}

// One picture of every moment of the board, to look at.
TEST(BoardOnScreen, LooksGoodInEveryMoment) {
	constexpr int patternShield = 67;
	BattleSetup setup = TrialFloor();
	setup.waves[0][1].attributeId = patternShield;
	ViewStage stage(setup);
	const auto shoot = [&stage](float after, const char* name) {
		stage.Run(after);
		stage.Shoot(name);
	};
	shoot(0.7f, "board_revealed");
	ASSERT_TRUE(stage.WaitForTurn());
	auto& board = stage.Rules().board;

	stage.PressCell(14);
	shoot(0, "board_picked");
	stage.DragTo(15);
	shoot(0, "board_dragged");
	stage.DragTo(16);
	shoot(4.4f, "board_time_short");
	stage.Release({480, 800});
	ASSERT_TRUE(stage.WaitForTurn());

	// Row 1 gets kind 3 in cells 6, 8, 9 and 10 and kind 4 in the gap at 7, with the missing 3
	// right below in 13. Moving 7 to 13 swaps the two and completes five in a row.
	for (const int cell : {6, 13, 8, 9, 10}) board.gems[cell]->SetFace(3, cell == 13 ? 2 : 1);
	board.gems[7]->SetFace(4, 1);
	stage.Move({7, 13});
	ASSERT_TRUE(stage.RunUntil([&board] { return board.comboCount > 0; }));
	shoot(0.12f, "board_matched");
	shoot(0.1f, "board_shattered");
	shoot(0.3f, "board_falling");
	ASSERT_TRUE(stage.RunUntil([&stage] { return stage.Rules().rules.teamShots > 0; }));
	shoot(0.1f, "board_dimmed");
	ASSERT_TRUE(stage.WaitForTurn());
	stage.Run(0.4f);

	board.ConvertGems(6, 2, true);
	shoot(0.15f, "board_converting");
	shoot(0.3f, "board_converted");
	ASSERT_TRUE(stage.WaitForTurn());
	for (const int cell : {3, 9, 17}) {
		board.gems[cell]->hidden = true;
		board.gems[cell]->RefreshFace();
	}
	board.ExtendToEightRows();
	shoot(1, "board_eight_rows");
	board.ShrinkToFiveRows();
	stage.Rules().time.StartCoroutine(board.Collapse());
	shoot(0.5f, "board_collapsing");
	board.RestoreBoard(1);
	shoot(0.7f, "board_restored");
}
