/*
 * Draws 200 caves from fixed seeds and follows them cell by cell, with 0 to 8 waves in turn (seed
 * 9 gives 0).
 */
#include "game/battle/views/stage/route.h"

#include <gtest/gtest.h>

#include <set>

// For every wave a place to halt, and no cave that crosses itself.
TEST(Route, WindsFromWaveToWaveWithoutMeetingItself) {
	for (int seed = 1; seed <= 200; ++seed) {
		const int waves = seed % 9;
		SCOPED_TRACE(fmt::format("seed {}, {} waves", seed, waves));
		Random random{unsigned(seed)};
		const Route::Way way = Route::Draw(waves, random);
		ASSERT_EQ(way.cells.size(), way.tags.size());
		EXPECT_EQ(int(Route::Halts(way).size()), waves);
		EXPECT_EQ(std::ranges::count(way.tags, Route::gate), waves >= 5 ? 1 : 0);

		std::set<std::pair<int, int>> dug;
		for (std::size_t i = 1; i < way.cells.size(); ++i) {
			const auto &a = way.cells[i - 1], &b = way.cells[i];
			// Exactly one of x and z may stay the same, which rules out both a slanting leg and
			// one of no length.
			EXPECT_TRUE((a.x == b.x) != (a.z == b.z)) << "straight on, and on";
			EXPECT_GE(b.z, a.z) << "never back";
			// Stops short of b, which the next leg enters as its own first cell; a corner is thus
			// dug once.
			for (int x = a.x, z = a.z; x != b.x || z != b.z;) {
				EXPECT_TRUE(dug.emplace(x, z).second) << x << " " << z;
				x += (b.x > x) - (b.x < x);
				z += (b.z > z) - (b.z < z);
			}
		}
	}
}
