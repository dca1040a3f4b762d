/*
 * Checks what changes over time: easing, tweens, particles and animation clips. Time passes in
 * whole frames of 1/35 second, and the tests count them. A tween or clip spends its first frame at
 * its start, so one second is over after 36 steps, not 35.
 */
#include "engine/animation.h"
#include "engine/particles.h"
#include "tests/engine/engine_test.h"

namespace {

class Motion : public EngineTest {
protected:
	GameObject& object = GameObject::Create("a");
};

} // namespace

// Ease 4 at a quarter is 1 - 0.75³ = 0.578. Ease 28 dips below 0 there, so eased values may leave
// the range between start and goal. The ends are compared loosely because not all curves meet them
// exactly.
TEST(Ease, FollowsItsCurve) {
	for (const auto& [number, expected] : {std::pair(4, 0.5781f), {16, 0.8232f}, {19, 0.6614f}, {21, 0.25f},
			 {25, 0.1172f}, {27, 0.8174f}, {28, -0.0438f}, {12, 0.0761f}}) {
		EXPECT_NEAR(Eased(Ease(number), 0.25f), expected, 1e-4f) << number;
	}
	for (int number = 0; number < 32; ++number) {
		EXPECT_NEAR(Eased(Ease(number), 0), 0, 2e-3f) << number;
		EXPECT_NEAR(Eased(Ease(number), 1), 1, 2e-3f) << number;
	}
}

TEST_F(Motion, ATweenGoesFromWhereItBeginsExactlyToItsGoal) {
	std::string order;
	Tween(object).MoveLocal({7.7f, 0, 0}, 1).Delay(1).Then([&] { order += "there "; });
	object.SetLocalPosition({3, 0, 0}); // it begins here
	Steps(35);
	EXPECT_EQ(object.LocalPosition().x, 3);
	Steps(2);
	EXPECT_GT(object.LocalPosition().x, 3);
	// One frame to begin, 35 of delay and 35 of motion make 71, so after 70 it is not yet there.
	// The goal is then compared exactly, without rounding left from the way.
	Steps(33);
	EXPECT_EQ(order, "");
	Steps(1);
	EXPECT_EQ(object.LocalPosition().x, 7.7f);
	EXPECT_EQ(order, "there ");

	std::vector<float> values;
	Tween(object).Value(10, 0, 0.1f, [&](float value) { values.push_back(value); });
	Steps(1);
	EXPECT_EQ(values, std::vector{10.0f});
	Steps(10);
	// 0.1 seconds are 3.5 frames: the start, three values between and the goal, after which the
	// function isn't called again.
	EXPECT_EQ(values.size(), 5u);
	EXPECT_EQ(values.back(), 0);
}

TEST_F(Motion, TweensLoopPauseAndEndWithTheirObject) {
	float restarting = 0, back = 0, dying = 0;
	Tween(object).Value(0, 1, 1, [&](float value) { restarting = value; }).Repeat(Repeat::Restart);
	Tween(object).Value(0, 1, 1, [&](float value) { back = value; }).Repeat(Repeat::BackAndForth);
	// 42 frames after the start are 1.2 seconds: 0.2 into the second round, or 0.8 on the way
	// back.
	Steps(1 + 35 + 7);
	EXPECT_NEAR(restarting, 0.2f, 1e-4f);
	EXPECT_NEAR(back, 0.8f, 1e-4f);
	// An inactive object holds its tweens where they are; they go on from there instead of
	// catching up.
	object.SetActive(false);
	Steps(10);
	EXPECT_NEAR(back, 0.8f, 1e-4f);
	object.SetActive(true);
	Steps(7);
	EXPECT_NEAR(back, 0.6f, 1e-4f);

	// The component's end is the end of its tweens, even if the object lives on.
	auto& part = object.Add<BoxCollider>();
	Tween(part).Value(0, 1, 1, [&](float value) { dying = value; }).Then([&] { dying = -1; });
	// The tween stops halfway, and since it never arrives, Then isn't called; that would have left
	// -1.
	Destroy(part, 0.5f);
	Steps(40);
	EXPECT_NEAR(dying, 0.5f, 0.05f);

	bool told = false;
	Tween(object).Scale(2, 0.1f).Then([&] { told = true; });
	Tween(GameObject::Create("child", object)).Scale(2, 0.1f).Then([&] { told = true; });
	// With true the children's tweens stop as well. Neither calls Then, and the endless ones from
	// above end too, so the -1 set next has to stay.
	StopTweens(object, true);
	restarting = -1;
	Steps(10);
	EXPECT_FALSE(told);
	EXPECT_EQ(restarting, -1);
}

TEST_F(Motion, ParticlesLiveTheirTimeAndStopFading) {
	auto& smoke = GameObject::Create("smoke", object).Add<Particles>();
	smoke.rate = 35;
	smoke.lifetime = {0.5f, 0.5f};
	smoke.burst = 3;
	smoke.playsAtOnce = false;
	auto& parent = object.Add<Particles>();
	parent.playsAtOnce = false;
	EXPECT_FALSE(smoke.IsAlive());
	// Play and Stop on the parent reach the child's particles too.
	parent.Play();
	EXPECT_TRUE(smoke.IsPlaying());
	Steps(1);
	// At 35 a second one comes each frame, on top of the burst of 3. Later the burst is gone and
	// 35 × 0.5 = 17.5 remain on average.
	EXPECT_NEAR(smoke.Live().size(), 4u, 1);
	Steps(34);
	EXPECT_NEAR(smoke.Live().size(), 17u, 2);
	parent.Stop();
	EXPECT_FALSE(smoke.IsPlaying());
	EXPECT_TRUE(smoke.IsAlive());
	// Particles already there live out their 17.5 frames after the stop.
	Steps(18);
	EXPECT_FALSE(smoke.IsAlive());

	// The number alive at once is capped at 1000; the rest are not made.
	smoke.Emit(5000);
	EXPECT_EQ(smoke.Live().size(), 1000u);
	smoke.Clear();

	// A run that doesn't loop ends with its last particle.
	smoke.looping = false;
	// A negative rate adds none, so just the burst of 3 appears once the delay is over. Waiting
	// for it already counts as alive.
	smoke.rate = -6;
	smoke.delay = 1;
	smoke.Play();
	Steps(34);
	EXPECT_EQ(smoke.Live().size(), 0u);
	EXPECT_TRUE(smoke.IsAlive());
	Steps(3);
	EXPECT_EQ(smoke.Live().size(), 3u);
	Steps(34 + 1);
	EXPECT_FALSE(smoke.IsPlaying());
}

TEST_F(Motion, ClipsMoveObjectsAndRaiseEachEventOnce) {
	auto& animation = object.Add<Animation>();
	std::string events;
	// The reference is used again after another clip is added, so AddClip must not move the clips
	// it already holds.
	auto& spin = animation.AddClip("spin");
	// Slopes of 90 at both ends make a straight line from 0 to 90 degrees. The events are added
	// out of order but have to come by time.
	spin.Turn(object, {.z = {{{0, 0, 0, 90}, {1, 90, 90, 0}}}})
		.At(0, [&] { events += "0 "; })
		.At(1, [&] { events += "1 "; })
		.At(0.5f, [&] { events += "half "; });
	auto& face = object.Add<Sprite>();
	auto& hit = animation.AddClip("hit").Place(object, {.x = {{{0, 1}, {0.2f, 3}}}});
	hit.Size(object, {.y = {{{0, 1}, {0.1f, 2}}}}).Alpha(face, {{{0, 1}, {0.2f, 0.5f}}});
	object.SetLocalPosition({0, 5, 0});

	animation.Play();
	Steps(1);
	EXPECT_EQ(events, "0 ");
	Steps(34);
	EXPECT_NEAR(object.LocalAngles().z, 90 * 34 / 35.0f, 0.1f);
	EXPECT_TRUE(animation.IsPlaying());
	Steps(1);
	EXPECT_EQ(events, "0 half 1 ");
	EXPECT_FALSE(animation.IsPlaying());
	EXPECT_EQ(object.LocalAngles().z, 90);

	events.clear();
	spin.looping = true;
	spin.speed = 2;
	spin.time = 0.75f;
	animation.Play("spin");
	// 35 frames at double speed go from 0.75 to 2.75, which passes 1, 0, half, 1, 0 and half.
	// Starting at 0.75 doesn't raise the events before it.
	Steps(1 + 35);
	EXPECT_EQ(events, "1 0 half 1 0 half ");

	// An event may start another clip while its own is being played; the new one takes over and
	// the loop ends.
	spin.At(0.9f, [&] { animation.Play("hit"); });
	Steps(20);
	// Just x has a curve, so y keeps the 5 it was given. The size curve ends at 0.1 and holds its
	// last value until the clip is over at 0.2.
	EXPECT_EQ(object.LocalPosition(), Vec3(3, 5, 0));
	EXPECT_EQ(object.LocalScale(), Vec3(1, 2, 1));
	EXPECT_EQ(face.colour.a, 0.5f);
	EXPECT_FALSE(animation.IsPlaying());
	EXPECT_EQ(hit.time, 0);
	// A name that doesn't exist is logged and otherwise ignored.
	animation.Play("none");
	EXPECT_TRUE(Logged("Missing clip: none"));
}
