/*
 * Checks the puzzle board as part of a running battle: how it finds groups, clears and refills,
 * follows a drag, ends a move and changes its gems, its new kinds and its size. Some boards are
 * written as digits, row by row, and go into the setup; others come from the seed. Most tests
 * first wait for the player's turn, because no gem can be picked earlier.
 */
#include "tests/battle/battle_play.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

// A digit is the kind of a gem at level 1. Blanks just part the rows, so five rows of six give 30
// faces.
std::vector<GemFace> Faces(const std::string& rows) {
	std::vector<GemFace> faces;
	for (const char gem : rows) {
		if (gem != ' ') faces.push_back({gem - '0', 1});
	}
	return faces;
}

} // namespace

TEST(PuzzleBoard, FindsGroupsOfTouchingRuns) {
	struct Case {
		const char* what;
		const char* rows;
		// Compared in the order in which the board finds them.
		std::vector<std::pair<int, int>> groups; // kind and number of gems
	};
	// Gems in two runs count once: the crossing runs have 3 + 3 gems but share the corner, which
	// makes 5. In "rows before columns" the column of 1 begins at the top, and yet the row of 4 at
	// the bottom comes first.
	const std::vector<Case> cases{
		{"two are no run", "112233 223311 331122 112233 223311", {}},
		{"a run ends at the edge", "231233 123111 321322 213213 132132", {{1, 3}}},
		{"a whole row", "111111 232323 323232 232323 323232", {{1, 6}}},
		{"neighbouring runs are one group", "111232 111323 232232 323323 232232", {{1, 6}}},
		{"a full square counts each gem once", "111232 111323 111232 323323 232232", {{1, 9}}},
		{"crossing runs", "111232 123323 132232 323323 232232", {{1, 5}}},
		{"rows before columns", "125232 123323 152232 323323 244432", {{4, 3}, {1, 3}}},
		{"kinds that touch stay apart", "111222 232313 323231 232313 323231", {{1, 3}, {2, 3}}},
	};
	for (const auto& [what, rows, expected] : cases) {
		auto setup = TestFloor();
		setup.board = Faces(rows);
		// No step is needed, since the gems are there as soon as the battle has started.
		const Play play(setup);
		std::vector<std::pair<int, int>> found;
		for (const auto& group : play.battle->board.FindGroups())
			found.emplace_back(group.kind, group.gems.size());
		EXPECT_EQ(found, expected) << what;
	}
}

TEST(PuzzleBoard, StartsWithoutAnyRun) {
	for (int seed = 0; seed < 50; ++seed) {
		auto setup = TestFloor();
		// The setup gives no board of its own, so each seed makes another one.
		setup.seed = seed;
		EXPECT_TRUE(Play(setup).battle->board.FindGroups().empty()) << seed;
	}
}

TEST(PuzzleBoard, ClearsFallsAndRefillsInOrder) {
	auto setup = TestFloor();
	setup.board = Faces("232323 323232 232323 143232 411323");
	setup.refillKinds = {4, 5};
	Play play(setup);
	ASSERT_TRUE(play.WaitForPlayer());
	auto& board = play.battle->board;
	// One gem of kind 6 is owed. It comes before the refill kinds, so the top row gets 6, 4, 5.
	board.normalQueue[6] = 1;

	// Swaps the 1 in cell 18 with the 4 below it. The bottom row then starts with 111, which
	// clears, and the first three columns fall by one row.
	play.Drag({18, 24});
	ASSERT_TRUE(play.RunUntil([&] { return board.comboCount > 0; }));
	EXPECT_TRUE(board.attackingElements[1]);
	ASSERT_TRUE(play.WaitForPlayer());
	std::vector<int> kinds;
	for (const auto* gem : board.gems) kinds.push_back(gem->kind);
	EXPECT_THAT(kinds, ElementsAre(6, 4, 5, 3, 2, 3, // the one owed, then those in order
						   2, 3, 2, 2, 3, 2,         //
						   3, 2, 3, 3, 2, 3,         //
						   2, 3, 2, 2, 3, 2,         //
						   4, 4, 3, 3, 2, 3));
	// A gem knows its own cell, which has to follow it when it falls.
	for (int cell = 0; cell < 30; ++cell) EXPECT_EQ(board.gems[cell]->cell, cell);
}

TEST(PuzzleBoard, DragSwapsGemsAlongItsWay) {
	Play play(TestFloor());
	auto& board = play.battle->board;
	EXPECT_FALSE(board.PickGem(0)) << "the board isn't shown yet";
	ASSERT_TRUE(play.WaitForPlayer());

	const auto before = board.gems;
	ASSERT_TRUE(board.PickGem(0));
	EXPECT_FALSE(board.PickGem(5)) << "one finger at a time";
	// The gem goes from 0 over 1 to 8, and whatever it meets moves back one cell: the gem of 1 to
	// 0, and that of 8 to 1.
	board.PassCell(1, 0);
	board.EnterCell(2, 1);
	EXPECT_EQ(board.gems[8], before[0]);
	EXPECT_EQ(board.gems[0], before[1]);
	EXPECT_EQ(board.gems[1], before[8]);
	// Columns end at 5. Taken as a plain index, column 6 of row 0 would be cell 6, the start of
	// the next row.
	board.EnterCell(6, 0);
	EXPECT_EQ(board.DragCell(), 8) << "there is no such cell";

	// The time runs from the first cell on and ends the move by itself.
	play.Run(4.9f);
	// A move lasts 5 seconds: after 4.9 the gem is still held, and after 5.1 it is not, though
	// nobody released it.
	EXPECT_TRUE(board.IsDragging());
	play.Run(0.2f);
	EXPECT_FALSE(board.IsDragging());
	EXPECT_TRUE(board.actionPending);
}

TEST(PuzzleBoard, GemsChangeTheirFaces) {
	Play play(TestFloor());
	ASSERT_TRUE(play.WaitForPlayer());
	auto& gem = *play.battle->board.gems[0];
	struct Case {
		const char* what;
		void (PuzzleGem::*change)();
		int level;
		bool staysHidden, staysOfItsKind;
	};
	const Case cases[] = {
		{"upgrade", &PuzzleGem::Upgrade, 2, true, true},
		{"downgrade", &PuzzleGem::Downgrade, 1, false, true},
		{"normal", &PuzzleGem::RerollNormal, 1, true, false},
		{"enhanced", &PuzzleGem::RerollEnhanced, 2, true, false},
		{"kind", &PuzzleGem::RerollKind, 2, false, false},
	};
	// A new kind can only be 3, so a gem that is still 1 has kept its kind.
	play.battle->board.allowedKinds = {3};
	for (const auto& [what, change, level, staysHidden, staysOfItsKind] : cases) {
		// Each change starts from kind 1 at level 2, so the upgrade also shows that level 2 is the
		// highest it reaches from there.
		gem.SetFace(1, 2);
		gem.hidden = true;
		(gem.*change)();
		EXPECT_EQ(gem.level, level) << what;
		EXPECT_EQ(gem.hidden, staysHidden) << what;
		EXPECT_EQ(gem.kind, staysOfItsKind ? 1 : 3) << what;
	}
}

TEST(PuzzleBoard, TimedMoveMayPutGemsDown) {
	Play play(TestFloor());
	ASSERT_TRUE(play.WaitForPlayer());
	auto& board = play.battle->board;
	// Releasing a gem no longer ends the move; the 3 seconds do. After 2.8 the player may still
	// drag, after 3.1 not. The drags together count as one turn, and then the usual 5 seconds are
	// back.
	board.resumeDrag = true;
	board.moveTime = 3;
	play.Drag({0, 1});
	EXPECT_TRUE(play.IsMyTurn());
	play.Run(2);
	play.Drag({8, 9, 10});
	EXPECT_TRUE(play.IsMyTurn());
	play.Run(0.8f);
	EXPECT_TRUE(play.IsMyTurn());
	play.Run(0.3f);
	EXPECT_FALSE(play.IsMyTurn()) << "the time is up";
	ASSERT_TRUE(play.WaitForPlayer());
	EXPECT_EQ(play.battle->state.turnCount, 1);
	EXPECT_EQ(board.moveTime, 5);
	EXPECT_FALSE(board.resumeDrag);
}

TEST(PuzzleBoard, FreeMoveKeepsItsChargesForTheNextTurn) {
	Play play(TestFloor());
	ASSERT_TRUE(play.WaitForPlayer());
	auto& board = play.battle->board;
	auto& member = *play.battle->rules.members[0];
	board.skipAttackOnce = true;
	// Adds once the member's attack of 100. The free move must leave it alone, and the next real
	// one uses it up.
	member.AddAttack(1);
	play.Drag({0, 1});
	ASSERT_TRUE(play.WaitForPlayer());
	EXPECT_EQ(play.battle->state.turnCount, 0);
	EXPECT_EQ(member.stats.attackTarget, 100);
	play.Drag({1, 0});
	ASSERT_TRUE(play.WaitForPlayer());
	EXPECT_EQ(play.battle->state.turnCount, 1);
	EXPECT_EQ(member.stats.attackTarget, 0);
}

TEST(PuzzleBoard, WhoChangesNothingHasNotMoved) {
	Play play(TestFloor());
	ASSERT_TRUE(play.WaitForPlayer());
	const int records = play.player.records;
	play.Drag({7});
	EXPECT_TRUE(play.IsMyTurn());
	// Back where it started, the gem has changed nothing, so no turn is spent.
	play.Drag({7, 8, 7});
	EXPECT_TRUE(play.IsMyTurn());
	auto& board = play.battle->board;
	board.PickGem(7);
	board.EnterCell(2, 1);
	// Returns the gem but keeps hold of it, so that here the time ends the move instead of a
	// release.
	board.EnterCell(1, 1);
	play.Run(5.1f);
	EXPECT_FALSE(board.IsDragging()) << "the time is up";
	EXPECT_TRUE(play.IsMyTurn());
	EXPECT_EQ(play.player.progress.front(), '0') << "a restart finds no move under way";
	// Leaves time for a late record or turn to show up before the counts are compared.
	play.Run(5);
	EXPECT_EQ(play.player.records, records);
	EXPECT_EQ(play.battle->state.turnCount, 0);
}

TEST(PuzzleBoard, ChangesOfNewKindsStackByPriority) {
	Play play(TestFloor());
	auto& board = play.battle->board;
	const int skill = board.PushModifier([](auto& kinds) { kinds.assign(kinds.size(), 3); }, 2);
	// Pushed later but with the lower priority, so it runs first: six kinds and one more make
	// seven, and then the skill turns them all into 3. In order of pushing, the last would be a 1.
	const int team = board.PushModifier([](auto& kinds) { kinds.push_back(1); }, 0);
	EXPECT_THAT(board.allowedKinds, ElementsAre(3, 3, 3, 3, 3, 3, 3));
	// The exception gives way when the list holds no other kind.
	EXPECT_EQ(board.PickAllowedKindExcept(3), 3) << "nothing else is left";
	board.RemoveModifier(skill);
	EXPECT_THAT(board.allowedKinds, ElementsAre(1, 2, 3, 4, 5, 6, 1));
	for (int i = 0; i < 50; ++i) EXPECT_NE(board.PickAllowedKindExceptTwo(1, 2), 1);
	board.RemoveModifier(team);

	// A board whose new gems are all alike comes to rest all the same.
	board.PushModifier([](auto& kinds) { kinds = {1}; }, 0);
	ASSERT_TRUE(play.WaitForPlayer());
	Random random(1);
	play.Drag(GoodWalk(board, random, 200));
	// Refills of one kind keep making new runs, so the board itself has to put an end to the
	// clearing.
	EXPECT_TRUE(play.RunUntil([&] { return !board.actionPending; }));
}

TEST(PuzzleBoard, GrowsAndShrinksAroundItsGems) {
	Play play(TestFloor());
	auto& board = play.battle->board;
	const auto before = board.gems;
	board.ExtendToEightRows();
	ASSERT_EQ(board.gems.size(), 48u);
	// Three rows are added on top, so the old gems move on by 3 * 6 = 18 cells.
	EXPECT_EQ(board.gems[18], before[0]);
	EXPECT_TRUE(board.FindGroups().empty()) << "the new rows make no run";
	board.ShrinkToFiveRows();
	// The very same gems are back in their places, not new ones with the same faces.
	EXPECT_EQ(board.gems, before);
	EXPECT_EQ(board.gems[29]->cell, 29);
}
