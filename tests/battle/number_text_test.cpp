/*
 * Numbers are written as text and read back, first as plain lists, then as groups led by a count,
 * then with a check text behind them, and damaged text has to give no result instead of wrong
 * numbers.
 */
#include "game/battle/rules/number_text.h"

#include <gtest/gtest.h>
#include <limits>

using Ints = std::vector<int>;

TEST(NumberText, ListsSurviveTheirText) {
	const Ints numbers{0, 7, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()};
	EXPECT_EQ(NumberText::SplitInts(NumberText::ListToText(numbers)), numbers);
	// An underscore ends a number, so the 4 without one is left out and the rest still counts as a
	// valid list.
	EXPECT_EQ(NumberText::SplitInts("1_2_3_4"), (Ints{1, 2, 3}));
	for (const char* damaged : {"1_x_", "1__2_", "99999999999_", "1 _"})
		EXPECT_FALSE(NumberText::SplitInts(damaged)) << damaged;
}

TEST(NumberText, KeepsPairsTogether) {
	using Pairs = std::vector<std::array<int, 2>>;
	for (const Pairs& pairs : {Pairs{}, Pairs{{1, -10}, {2, 20}}})
		EXPECT_EQ(NumberText::SplitGroups<2>(NumberText::GroupsToText(pairs)), pairs);
	// The leading number counts the pairs: 2 with one pair, 1 with half a pair and 1 with three
	// numbers are all refused, as is text without a count.
	for (const char* damaged : {"", "2_1_10_", "1_5_", "1_5_6_7_"})
		EXPECT_FALSE(NumberText::SplitGroups<2>(damaged)) << damaged;
}

TEST(NumberText, AnAlteredCheckedListIsRefused) {
	const Ints numbers{5, 1, -1, 300};
	const std::string text = NumberText::EncodeChecked(numbers);
	EXPECT_EQ(NumberText::DecodeChecked(text), numbers);
	EXPECT_EQ(NumberText::DecodeChecked(NumberText::EncodeChecked(Ints{})), Ints{});

	const std::string check = text.substr(text.find("300_") + 4);
	for (const std::string& altered : {"5_1_-1_301_" + check, "1_5_-1_300_" + check, "5_1_-1_" + check,
			 text.substr(0, text.size() - 1), std::string()})
		EXPECT_FALSE(NumberText::DecodeChecked(altered)) << altered;
}
