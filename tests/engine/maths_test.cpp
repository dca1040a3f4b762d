/*
 * Checks rotations from angles, curves with slopes and the random numbers that other tests rely on
 * to repeat.
 */
#include "tests/engine/engine_test.h"

#include <gtest/gtest.h>

TEST(Maths, AnglesTurnAboutZThenXThenYLeftHanded) {
	ExpectNear(FromAngles({0, 90, 0}) * Vec3(0, 0, 1), {1, 0, 0});
	ExpectNear(FromAngles({90, 0, 0}) * Vec3(0, 0, 1), {0, -1, 0});
	ExpectNear(FromAngles({0, 0, 90}) * Vec3(1, 0, 0), {0, 1, 0});
	// Traced: the turn about z takes x to y, the one about x takes y to z, and the one about y
	// takes z back to x.
	ExpectNear(FromAngles({90, 90, 90}) * Vec3(1, 0, 0), {1, 0, 0});

	// In the last two cases the turns about y and z share one axis; all the turn is then expected
	// in y.
	for (const Vec3 angles : {Vec3(10, 20, 30), Vec3(350, 200, 300), Vec3(90, 40, 0), Vec3(270, 300, 0)}) {
		ExpectNear(ToAngles(FromAngles(angles)), angles, 0.1f);
	}
}

TEST(Maths, CurvesAreHeldBeyondTheirEnds) {
	const Curve curve{{{1, 10}, {2, 20}, {4, 0, -5, 0}}};
	EXPECT_EQ(curve.At(0), 10);
	EXPECT_EQ(curve.At(1.5f), 15);
	EXPECT_EQ(curve.At(2), 20);
	// The mean of 20 and 0 is 10; the slopes 0 and -5 over 2 units add 2 × 5 / 8 = 1.25.
	EXPECT_FLOAT_EQ(curve.At(3), 11.25f); // the slope at its end lifts the middle
	EXPECT_EQ(curve.At(9), 0);
	EXPECT_EQ(Curve{}.At(1), 0);
}

TEST(Maths, RandomNumbersStayInTheirRanges) {
	Random random(1), same(1), other(2);
	EXPECT_NE(Random(1).Value(), Random(2).Value());
	int seen = 0;
	for (int i = 0; i < 100'000; ++i) {
		const float value = random.Value();
		ASSERT_EQ(value, same.Value());
		ASSERT_GE(value, 0);
		ASSERT_LT(value, 1);
		const int pick = other.Range(-2, 3);
		ASSERT_GE(pick, -2);
		ASSERT_LT(pick, 3);
		seen |= 1 << (pick + 2);
	}
	// Five bits, one for each number from -2 to 2; the upper end is left out.
	EXPECT_EQ(seen, 31);
	EXPECT_EQ(random.Range(5, 5), 5);
}
