/*
 * Battle random numbers come from a fixed table of 450 places, read through five cursors that the
 * seed sets and each draw moves. The tests pin some table values, then the starting cursors, then
 * the way draws move them, and last the picks built on top.
 */
#include "game/battle/rules/battle_random.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

// Saved battles go on with the same numbers only as long as the table never changes.
TEST(BattleRandom, TableIsFixed) {
	const BattleRandom random;
	const auto place = [&](int index) { return static_cast<int>(random.RandomTableValue(0, 450, index)); };
	EXPECT_THAT((std::vector{place(0), place(1), place(2), place(3), place(4), place(5)}),
		ElementsAre(338, 299, 362, 313, 24, 118));
	EXPECT_THAT((std::vector{place(447), place(448), place(449)}), ElementsAre(146, 261, 403));
	// Places past the end wrap around, 451 to 1, but negative ones throw.
	EXPECT_EQ(place(451), place(1));
	EXPECT_THROW(place(-1), std::out_of_range);
}

TEST(BattleRandom, SeedPlacesEachCursor) {
	const std::vector<std::pair<int, std::array<int, 5>>> cases{
		{0, {0, 21, 63, 126, 210}},
		{1, {7, 28, 70, 133, 217}},
		{2, {22, 43, 85, 148, 232}},
	};
	for (const auto& [seed, cursors] : cases) EXPECT_EQ(BattleRandom(seed).cursors, cursors) << seed;

	for (const int seed : {-1, -450, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()}) {
		for (const int cursor : BattleRandom(seed).cursors) EXPECT_TRUE(cursor >= 0 && cursor < 450) << seed;
	}
}

TEST(BattleRandom, DrawsMoveOneCursorAndWrapAround) {
	BattleRandom random(0);
	// A draw moves its cursor first and then reads, so cursor 0 gives place 1.
	EXPECT_EQ(random.NextRandomFloat(0, 1, 0), random.RandomTableValue(0, 1, 1));
	EXPECT_EQ(random.NextRandomFloat(0, 1, 4), random.RandomTableValue(0, 1, 211));
	// A range of one value still uses up a draw.
	EXPECT_EQ(random.NextRandomInt(5, 5, 1), 5);
	EXPECT_THAT(random.cursors, ElementsAre(1, 22, 63, 126, 211));
	random.cursors[2] = 449;
	random.NextRandomCoin(2);
	EXPECT_EQ(random.cursors[2], 0);
	EXPECT_THROW(random.NextRandomCoin(5), std::out_of_range);
}

TEST(BattleRandom, PicksWithoutRepeating) {
	BattleRandom random(3);
	const std::vector source{1, 2, 3, 4, 5};
	EXPECT_THAT(random.PickRandomFromList(source, 5, 1), testing::UnorderedElementsAreArray(source));
	EXPECT_THROW(random.PickRandomFromList(source, 6, 1), std::out_of_range);
	// With only three values to choose from, equal pairs would soon turn up in 50 tries if nothing
	// prevented them.
	for (int i = 0; i < 50; ++i) {
		const auto [first, second] = random.RandomDistinctPair(0, 3, 1);
		EXPECT_NE(first, second);
	}
}
