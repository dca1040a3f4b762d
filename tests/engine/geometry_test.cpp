/*
 * Checks the helpers for plane geometry: measures, directions, rectangles, shuffling, texture
 * coordinates and the breaking of a picture into pieces. Random steps use fixed seeds, so results
 * repeat.
 */
#include "engine/geometry.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <numeric>

using namespace Geometry;

TEST(Geometry, MeasuresAndPoints) {
	// Shares aren't limited to 0 to 1: 5 lies (5 - 2) / (4 - 2) = 1.5 of the way.
	EXPECT_EQ(ShareOf(2, 4, 5), 1.5f);
	EXPECT_EQ(Remap(0, 10, 100, 0, 2.5f), 75);
	// Directions start upwards and run clockwise, whereas RotateAround turns counterclockwise: (3,
	// 1) goes from the right of (2, 1) to above it.
	EXPECT_LT(glm::distance(DirectionOf(0), Vec2(0, 1)), 1e-6f);
	EXPECT_LT(glm::distance(DirectionOf(90), Vec2(1, 0)), 1e-6f);
	EXPECT_LT(glm::distance(RotateAround({3, 1}, {2, 1}, 90), Vec2(2, 2)), 1e-6f);
	EXPECT_EQ(CentroidOf(std::array{Vec2(0, 0), Vec2(3, 0), Vec2(0, 6)}), Vec2(1, 2));
	Random random(1);
	EXPECT_NEAR(glm::length(RandomDirection(random)), 1, 1e-5f);

	const Rect area{1, 1, 2, 2};
	EXPECT_TRUE(Overlap(area, {3, 0, 1, 1})); // a corner is enough
	EXPECT_FALSE(Overlap(area, {3.1f, 0, 1, 1}));
	EXPECT_TRUE(Contains(area, {3, 1}));
	EXPECT_FALSE(Contains(area, {3, 0.9f}));
}

TEST(Geometry, ShufflesWithoutLosingAnything) {
	std::vector<int> things(20), none;
	std::iota(things.begin(), things.end(), 0);
	const auto before = things;
	Random random(3);
	Shuffle(std::span(things), random);
	Shuffle(std::span(none), random);
	EXPECT_NE(things, before);
	EXPECT_TRUE(std::ranges::is_permutation(things, before));
}

TEST(Geometry, FindsPicturesOnATexture) {
	// The place is the centre in pixels from the top, and a height of -1 takes the width. Pixels 0
	// to 20 of 100 become u from 0 to 0.2 and v from 0.8 to 1.
	const Corners corners = CornersOf(FromPixels({10, 10}, {20, -1}, 100));
	const Corners expected{Vec2(0, 0.8f), Vec2(0, 1), Vec2(0.2f, 1), Vec2(0.2f, 0.8f)};
	for (int i = 0; i < 4; ++i) EXPECT_LT(glm::distance(corners[i], expected[i]), 1e-6f);
	EXPECT_EQ(ToRing(ToStrip(corners)), corners);
	EXPECT_NEAR(RectOf(corners).width, 0.2f, 1e-6f);

	const auto cells = CutGrid(2, 3);
	ASSERT_EQ(cells.size(), 6);
	// Cells go row by row, so the last of 2 columns and 3 rows starts at (1/2, 2/3).
	EXPECT_FLOAT_EQ(cells[5].x, 0.5f);
	EXPECT_FLOAT_EQ(cells[5].y, 2 / 3.0f);
	const Vec2 middle = MapInto(std::array{Vec2(0.5f)}, cells[5])[0];
	EXPECT_FLOAT_EQ(middle.x, 0.75f);

	// A quarter turn about the middle (0.5, 0.5); the 1 at the end lets the matrix shift the point
	// too.
	const Vec2 turned = TurnedUv(90) * glm::vec4(1, 0.5f, 0, 1);
	EXPECT_LT(glm::distance(turned, Vec2(0.5f, 1)), 1e-6f);
}

TEST(Geometry, BreaksAPictureWithoutGapsOrOverlaps) {
	Random random(4);
	const struct {
		Cut cut;
		std::size_t pieces;
	} cases[] = {{{}, 9}, {{2, 2, 0.6f}, 4}, {{3, 2, 0}, 6}, {{2, 3, 0.4f, true}, 24}};
	for (const auto& [cut, count] : cases) {
		const auto pieces = Break(cut, random);
		EXPECT_EQ(pieces.size(), count);
		float whole = 0;
		for (const Corners& piece : pieces) {
			float twice = 0; // its area, positive if it runs clockwise
			for (int i = 0; i < 4; ++i) {
				const Vec2 a = piece[i], b = piece[(i + 1) % 4];
				twice += b.x * a.y - a.x * b.y;
			}
			EXPECT_GT(twice, 0);
			// Pieces that all run clockwise and whose areas add up to 1 cover the unit square
			// once.
			whole += twice / 2;
		}
		EXPECT_NEAR(whole, 1, 1e-5f);
	}
}
