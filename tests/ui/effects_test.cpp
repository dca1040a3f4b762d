/*
 * Checks the small building blocks of the game's effects: faders, hops, key cycles, led and thrown
 * motions, emitters, colour grids and shakes. Most tests put a component on a fresh object,
 * advance the engine by whole frames with Steps and compare places or alphas with values worked
 * out by hand. A recurring rule is that an effect leaves its object exactly where and as strong as
 * it was, even when interrupted.
 */
#include "engine/particles.h"
#include "engine/tween.h"
#include "game/ui/effects/colour_grid.h"
#include "game/ui/effects/courses.h"
#include "game/ui/effects/emitters.h"
#include "game/ui/effects/group_fader.h"
#include "game/ui/effects/motions.h"
#include "game/ui/effects/parabola_mover.h"
#include "game/ui/effects/shake_effect.h"
#include "game/ui/effects/sparks.h"
#include "game/ui/effects/three_sprite_fader.h"
#include "game/ui/ui_parts.h"
#include "tests/engine/engine_test.h"

using Effects = EngineTest;

// Steps counts frames, so second / 2 is 17 of them and slightly less than half a second; the
// tolerances allow for that.
constexpr int second = 35; // in frames

TEST_F(Effects, AGroupComesBackAsStrongAsItWas) {
	GameObject& group = GameObject::Create("group");
	auto& fader = group.Add<GroupFader>();
	Sprite &plain = AddPart(group, "plain").Add<Sprite>(), &faint = AddPart(group, "faint").Add<Sprite>();
	faint.colour.a = 0.4f;

	fader.FadeOut(1);
	Steps(second / 2);
	// After 17 of 35 frames about 0.51 of the strength is left, and 0.4 * 0.51 is roughly 0.2.
	// Parts fade in proportion to their own alpha.
	EXPECT_NEAR(faint.colour.a, 0.2f, 0.02f);
	// The fader has to remember 0.4 from before the first fade. Taking the present 0.2 as the goal
	// would leave the part weaker after each interruption.
	fader.FadeIn(1); // on the way
	Steps(second);
	EXPECT_EQ(faint.colour.a, 0.4f);

	fader.FadeOut(0);
	EXPECT_FALSE(group.IsActive());
	// Added while the group is hidden: it must start from 0 with the others and still end at its
	// own strength.
	Sprite& late = AddPart(group, "late").Add<Sprite>();
	fader.FadeIn(1);
	EXPECT_EQ(late.colour.a, 0);
	Steps(second + 1);
	EXPECT_EQ(plain.colour.a, 1);
	EXPECT_EQ(faint.colour.a, 0.4f);
	EXPECT_EQ(late.colour.a, 1);
}

TEST_F(Effects, ThreeSpritesComeInTurnAndGoTogether) {
	auto& fader = GameObject::Create("three").Add<ThreeSpriteFader>();
	for (Ref<Sprite>& sprite : fader.sprites) {
		sprite = AddPart(fader.Object(), "sprite").Add<Sprite>();
		sprite->colour.a = 0;
	}
	const auto shown = [&](int i) { return fader.sprites[i]->colour.a; };
	Steps(int(0.8f * second));
	EXPECT_EQ(shown(0), 1);
	EXPECT_LT(shown(1), 0.5f);
	Steps(second / 2);
	// A sum of 2 means that both are fully shown. The component then switches itself off and the
	// sprites stay.
	EXPECT_EQ(shown(1) + shown(2), 2);
	EXPECT_FALSE(fader.IsEnabled());
	Steps(second);
	EXPECT_EQ(shown(0), 1);

	// Enabling it again runs the other way: the sprites that came one by one now vanish together.
	fader.SetEnabled(true);
	Steps(int(1.5f * second));
	EXPECT_EQ(shown(0) + shown(1) + shown(2), 0);
	EXPECT_FALSE(fader.IsEnabled());
}

TEST(WeakDevices, GoWithoutSparks) {
	// The setting is handed to the platform before the engine starts, so each value gets an engine
	// of its own. On a weak device the child object still exists but is inactive.
	for (const int weak : {0, 1}) {
		FakePlatform platform(Json{{"settings", {{"device.low_end", weak}}}});
		Engine engine(platform, Display::None);
		GameObject& place = GameObject::Create("place");
		ThrowSparks(place, {}, 5, 100, Colour(1));
		engine.Step(frameLength);
		engine.Step(frameLength);
		EXPECT_EQ(place.Children()[0]->IsActive(), !weak);
	}
}

TEST_F(Effects, HopsGetLowerAndEndWhereTheyBegan) {
	GameObject& ball = GameObject::Create("ball");
	ball.SetLocalPosition({3, 4, 5});
	// With a pull of 800, a hop of one second rises 800 * 1 * 1 / 8 = 100. The next tops fit hops
	// that last 0.7 times as long as the one before: 100 * 0.49 = 49, then about 24.
	ball.Add<ParabolaMover>().Hop(3, 1, 800);
	std::vector<float> tops;
	bool rises = false;
	for (float frame = 0, before = 4; frame < 3 * second; ++frame) {
		Steps(1);
		const float now = ball.LocalPosition().y;
		// A top is the last height before the first frame that no longer rises, measured from the
		// starting height of 4.
		if (rises && now <= before) tops.push_back(before - 4);
		rises = now > before;
		before = now;
	}
	ASSERT_EQ(tops.size(), 3);
	EXPECT_NEAR(tops[0], 100, 2);
	EXPECT_NEAR(tops[1], 49, 2);
	EXPECT_NEAR(tops[2], 24, 2);
	EXPECT_EQ(ball.LocalPosition(), Vec3(3, 4, 5));
}

TEST_F(Effects, KeysGoRoundInEachWay) {
	using Motion::KeyMode;
	const struct {
		KeyMode mode;
		std::vector<float> halves; // at each half second
	} cases[] = {{KeyMode::Blend, {0, 0.4f, 0.8f, 0.6f, 0.4f, 0.2f, 0, 0.4f}},
		{KeyMode::Step, {0, 0, 0.8f, 0.8f, 0.4f, 0.4f, 0, 0}},
		{KeyMode::Pulse, {0, 0.4f, 0, 0.2f, 0, 0.4f, 0, 0.2f}}};
	for (const auto& [mode, halves] : cases) {
		Sprite& lamp = GameObject::Create("lamp").Add<Sprite>();
		Motion::CycleAlphas(lamp, {0, 0.8f, 0.4f}, 1, mode);
		// Two frames late, a slope of 0.8 a second is off by 0.8 * 2 / 35 = 0.046, which is within
		// the 0.06 allowed.
		Steps(2); // just behind each key
		for (std::size_t i = 0; i < halves.size(); ++i) {
			EXPECT_NEAR(lamp.colour.a, halves[i], 0.06f) << int(mode) << " " << i;
			// 17 and 18 frames make one full second, so the samples don't drift away from the
			// keys.
			Steps(i % 2 ? 18 : 17);
		}
	}
	Sprite& lamp = GameObject::Create("lamp").Add<Sprite>();
	Motion::CycleAlphas(lamp, {0.2f, 0.8f}, 1, KeyMode::Step, 1.5f);
	Steps(2 * second);
	EXPECT_EQ(lamp.colour.a, 0.2f) << "its time is over";
}

TEST_F(Effects, ThingsReachTheirGoalAtAnyPace) {
	using Motion::Channel;
	// The first number is the starting pace as a multiple of the even one. Half-way in time the
	// thing has covered 25 + 25 * start of its 100 units, so a start of 4 carries it to 125, past
	// the goal, before it comes back.
	for (const auto& [start, half] : {std::pair(0.0f, 25.0f), {1, 50}, {2, 75}, {4, 125}}) {
		GameObject& thing = GameObject::Create("thing");
		Motion::Lead(thing, Channel::Place, {100, 0, 5}, 2, start);
		Motion::Follow(thing, Channel::Angles, {.z = {{{0, 0, 90, 90}, {1, 90, 90, 90}}}});
		Steps(second + 1);
		EXPECT_NEAR(thing.LocalPosition().x, half, 0.1f);
		EXPECT_NEAR(thing.LocalAngles().z, 90, 0.1f);
		Steps(second);
		EXPECT_EQ(thing.LocalPosition(), Vec3(100, 0, 5));
	}
	std::vector<Ref<GameObject>> group;
	for (int i = 0; i < 9; ++i) group.push_back(GameObject::Create("piece"));
	Motion::SendOff(group, Channel::Place, Motion::SpeedsAround(9, 10), 1);
	Steps(second + 1);
	for (int i = 0; i < 9; ++i) {
		const Vec3 way = group[i]->LocalPosition();
		EXPECT_NEAR(glm::length(way), 10, 0.01f);
		// Measured clockwise from straight up and brought into 0 to 360. Nine pieces share the
		// circle in sectors of 360 / 9 = 40 degrees, so an angle of 85 belongs to piece 85 / 40 =
		// 2.
		const float angle = glm::degrees(std::atan2(way.x, way.y));
		EXPECT_EQ(int(angle < 0 ? angle + 360 : angle) / 40, i);
	}
}

TEST_F(Effects, AnEmitterRunsItsTimeAndGoesWithItsLastParticle) {
	Ref<GameObject> fountain = GameObject::Create("fountain");
	auto& particles = fountain->Add<Particles>();
	// One particle a frame, each living half a second, settles at about 17 alive.
	particles.rate = 35;
	particles.lifetime = {0.5f, 0.5f};
	fountain->Add<EmissionTimer>().delay = 0.5f;
	fountain->Add<ParticleAutoDestroy>();
	Steps(second / 2);
	EXPECT_EQ(particles.Live().size(), 0);
	Steps(second);
	EXPECT_NEAR(particles.Live().size(), 17, 3);
	Steps(second);
	// Emission has stopped by now and the last particles are dying. The object may go only when
	// none is left, which the Ref then shows by turning empty.
	EXPECT_NEAR(particles.Live().size(), 4, 3);
	Steps(second);
	EXPECT_FALSE(fountain);
}

TEST_F(Effects, AColourGridCoversItsPlaneOnce) {
	const auto& mesh =
		*AddColourGrid(GameObject::Create("view"), {0, 10, 40}, {0, 5, 20, 30}, 0, [](Vec2 at) {
			return Colour(at / 40.0f, 0, 1);
		}).mesh;
	float area = 0;
	for (std::size_t i = 0; i < mesh.Triangles().size(); i += 3) {
		const auto corner = [&](std::size_t k) { return mesh.Vertices()[mesh.Triangles()[i + k]]; };
		// Half the length of the cross product is a triangle's area. An overlap would push the sum
		// above 40 * 30, a gap would pull it below.
		area += glm::length(glm::cross(corner(1) - corner(0), corner(2) - corner(0))) / 2;
	}
	EXPECT_FLOAT_EQ(area, 40 * 30);
	// Rows run downwards, so the far corner lies at y = -30, yet the colour function gets 30: 30 /
	// 40 = 0.75.
	const auto last = std::ranges::find(mesh.Vertices(), Vec3(40, -30, 0)) - mesh.Vertices().begin();
	ASSERT_LT(last, int(mesh.Vertices().size()));
	EXPECT_EQ(mesh.Colours()[last], Colour(1, 0.75f, 0, 1));
}

TEST_F(Effects, AShakeEndsWhereItBeganAlsoWhenInterrupted) {
	GameObject& object = GameObject::Create("shaken");
	const Vec3 place{3, 4, 5};
	object.SetLocalPosition(place);
	ShakeEffect::Begin(object, 10, 3, 0.3f);
	Steps(5);
	EXPECT_NE(object.LocalPosition(), place);
	// Begun while the object is off its place. The second shake must return to the place from
	// before the first, not to the one it found.
	ShakeEffect::Begin(object, 10, 3, 0.3f);
	Steps(second / 2);
	EXPECT_EQ(object.LocalPosition(), place);
}
