/*
 * Checks effects that are played by name or hung on an object: that they end, clean up after
 * themselves and can be paused, restarted or cut short. The tests run the stage for chosen times
 * and then look at the children of one shared object, place, since an effect shows itself there
 * and is gone when its children are. Ref variables tell whether something has been destroyed. The
 * last tests check the noise and the band geometry by numbers alone.
 */
#include "engine/geometry.h"
#include "engine/particles.h"
#include "game/ui/effects/effect_table.h"
#include "game/ui/effects/fading_band.h"
#include "game/ui/effects/leaf.h"
#include "game/ui/effects/letters.h"
#include "game/ui/effects/motions.h"
#include "game/ui/effects/noise.h"
#include "game/ui/effects/page_flipper.h"
#include "game/ui/effects/parabola_mover.h"
#include "game/ui/effects/particle_force.h"
#include "game/ui/effects/ribbon.h"
#include "game/ui/effects/tilt_motion.h"
#include "tests/ui/ui_stage.h"

#include <gtest/gtest.h>

class NamedEffects : public testing::Test {
protected:
	// Declared before place, because members are set up in this order and an object can be created
	// only once the stage has its engine running.
	UiStage stage;
	GameObject& place = GameObject::Create("place");
};

TEST_F(NamedEffects, EndByThemselvesAndTakeNoTouches) {
	for (const std::string_view name : EffectNames()) {
		PlayEffect(name, place, {10, 20, 0});
		stage.Run(0.1f);
		EXPECT_EQ(place.Children().size(), 1) << name;
		// A collider would take touches meant for the buttons beneath an effect.
		EXPECT_TRUE(place.GetInTree<BoxCollider>().empty()) << name;
		stage.Run(3);
		EXPECT_TRUE(place.Children().empty()) << name;
	}
	// An unknown name is passed over: the count of one below comes from the scattered rings alone,
	// which share a single parent.
	PlayEffect("no such thing", place, {});
	ScatterEffect("ring", place, {0, 0, 100, 100}, 0, 4, 0.4f, {Colour(1)});
	stage.Run(0.38f);
	ASSERT_EQ(place.Children().size(), 1);
	EXPECT_EQ(place.Children()[0]->Children().size(), 4);
	stage.Run(5);
	EXPECT_TRUE(place.Children().empty());
}

TEST_F(NamedEffects, CanBeHeldBegunAnewAndBroughtToTheirEnd) {
	// A second's way of 100 units, by a tween, a delayed call and a component's own steps.
	GameObject* thrown = nullptr;
	int starts = 0, calls = 0, ends = 0;
	// Called again by Restart, so starts counts the runs and thrown points to the object of the
	// latest one.
	const auto play = [&](GameObject& root) {
		++starts;
		thrown = &AddPart(root, "thrown");
		thrown->Add<ParabolaMover>().Launch({0, 100, 0}, 1, 0);
		// Writes x and hands back the y that it finds, so that tween and mover can drive the same
		// object without undoing each other.
		Tween(*thrown).Value(0, 100, 1, [&](float x) {
			thrown->SetLocalPosition({x, thrown->LocalPosition().y, 0});
		});
		thrown->Get<ParabolaMover>()->After(1, [&] { ++calls; });
	};
	WidgetEffect& effect = WidgetEffect::Play(place, {}, 1.2f, play);
	effect.Then([&] { ++ends; }, EffectEndMode::Deactivate);
	const auto expect = [&](float way) {
		EXPECT_NEAR(thrown->LocalPosition().x, way, 4);
		EXPECT_NEAR(thrown->LocalPosition().y, way, 4);
	};
	stage.Run(0.5f);
	expect(50);
	effect.Stop();
	stage.Run(3);
	// All three kinds of motion have to stand still. Were the delayed call to run on by itself,
	// calls would already be 1 here.
	expect(50);
	effect.Resume();
	effect.SetPace(2);
	stage.Run(0.2f);
	// Double pace for 0.2 seconds adds 2 * 0.2 * 100 = 40 to the 50.
	expect(90);
	effect.Restart();
	effect.SetPace(1);
	stage.Run(0.5f);
	expect(50);
	// The restart has dropped the delayed call of the first run as well.
	EXPECT_EQ(calls, 0);
	effect.Stop(); // which doesn't hold whoever wants to see the end
	effect.Complete();
	stage.Run(0.05f);
	EXPECT_EQ(thrown->LocalPosition(), Vec3(100, 100, 0));
	// Two starts, but one call and one end: Complete carries out what was still due, and the
	// interrupted run adds nothing.
	EXPECT_EQ(std::tuple(starts, calls, ends), std::tuple(2, 1, 1));
	EXPECT_FALSE(effect.Object().IsActive());

	// The new function takes the place of the old one, or ends would come to 3. Without Deactivate
	// the object is destroyed at the end, so only the Ref may be asked afterwards.
	effect.Then([&] { ++ends; }).Restart();
	Ref<WidgetEffect> left = effect;
	stage.Run(0.1f);
	effect.Finish();
	// Finishing twice must count as one end.
	effect.Finish();
	stage.Run(0.05f);
	EXPECT_FALSE(left);
	EXPECT_EQ(ends, 2);
}

TEST_F(NamedEffects, TrailsStayBehindAndFadeWhenTheirThingHasGone) {
	GameObject& star = AddPart(place, "star");
	Ref<Trail> trail = Trail::Follow(star, {.seconds = 0.5f});
	Tween(star).MoveLocal({300, 0, 0}, 1);
	stage.Run(0.6f);
	EXPECT_GT(trail->Object().Position().x, 100);
	// The trail is an object of its own and outlives the star for about its 0.5 seconds: it is
	// still there after 0.3 and gone after 0.7.
	Destroy(star);
	stage.Run(0.3f);
	EXPECT_TRUE(trail);
	stage.Run(0.4f);
	EXPECT_FALSE(trail);
}

TEST_F(NamedEffects, LettersBecomeTheLineThatTheySpell) {
	TextLabel& label = AddLabel(place, "", 0, 0, 0, {.anchor = Anchor::Left});
	label.SetText("Für <color=#ff0000ff>dich</color>!");
	SpellOut(label);
	// The second call replaces the letters of the first, so there is still one group beneath the
	// label.
	SpellOut(label); // anew
	stage.Run(0.1f);
	EXPECT_FALSE(label.Mesh().IsEnabled());
	ASSERT_EQ(label.Object().Children().size(), 1);
	const auto letters = label.Object().Children()[0]->GetInTree<TextLabel>();
	// Nine characters without the colour tags, less the space, leave eight. The "ü" counts as one
	// letter though UTF-8 stores it in two bytes.
	ASSERT_EQ(letters.size(), 8);
	EXPECT_EQ(letters[1]->Text(), "ü");
	// A letter is placed by its middle, so half its width leads to the end of the line, which
	// starts at 0 because of the left anchor.
	const float end = letters.back()->Object().LocalPosition().x + label.MeasureWidth("!") / 2;
	EXPECT_NEAR(end, label.MeasureWidth("Für dich!"), 0.5f);
	stage.Run(1);
	EXPECT_TRUE(label.Mesh().IsEnabled());
	EXPECT_TRUE(label.Object().Children().empty());
}

TEST_F(NamedEffects, PagesGoRoundUntilSomebodyTurnsThem) {
	auto& pages = place.Add<PageFlipper>();
	std::vector<GameObject*> all;
	for (int i = 0; i < 3; ++i) pages.Add(*all.emplace_back(&AddPart(place, "page", 7, 8)));
	pages.TurnEvery(4);
	stage.Run(8.5f);
	// Turns after 4 and 8 seconds lead from page 0 to page 2.
	EXPECT_EQ(pages.Current(), 2);
	pages.Step(1);
	EXPECT_EQ(pages.Current(), 0);
	pages.Step(-1); // while they still turn
	// Longer than two turns of 4 seconds: a step by hand ends the turning by itself, and a page
	// caught in motion still comes to rest on its exact place and scale.
	stage.Run(9);
	EXPECT_EQ(pages.Current(), 2);
	for (int i = 0; i < 3; ++i) {
		EXPECT_EQ(all[i]->IsActive(), i == 2);
		EXPECT_EQ(all[i]->LocalPosition(), Vec3(7, -8, 0));
		EXPECT_EQ(all[i]->LocalScale(), Vec3(1));
	}
}

TEST_F(NamedEffects, ALeafChangesWhileNobodySeesIt) {
	Sprite& picture = AddSprite(place, Look::common, "star", 0, 0);
	int changes = 0;
	Leaf::TurnAround(picture, 0.5f, [&] { ++changes; });
	Leaf::TurnAround(picture, 0.5f, [&] { changes += 10; }); // it is turning already
	stage.Run(0.1f);
	// The leaf stands in for the picture while it turns, and the change is made behind it. The
	// second request is dropped, so changes ends at 1 and not at 11.
	EXPECT_FALSE(picture.IsEnabled());
	stage.Run(0.6f);
	EXPECT_EQ(changes, 1);
	EXPECT_TRUE(picture.IsEnabled());
}

TEST_F(NamedEffects, ParticlesRunTogetherAtTheirEnd) {
	auto& particles = place.Add<Particles>();
	particles.rate = 0;
	particles.burst = 20;
	particles.looping = false;
	particles.lifetime = {1, 1};
	particles.speed = {200, 200};
	auto& force = place.Add<ParticleForce>();
	// With a life of one second, the last half of it is spent gathering: at 0.5 seconds the
	// particles are spread out, at 0.8 they are close to the goal.
	force.gatherFor = 0.5f;
	force.gatherSpeed = 60;
	force.goal = {50, 0, 0};
	stage.Run(0.5f);
	const auto farthest = [&] {
		float distance = 0;
		for (const Particle& particle : particles.Live())
			distance = std::max(distance, glm::distance(particle.position, force.goal));
		return distance;
	};
	EXPECT_GT(farthest(), 80);
	stage.Run(0.3f);
	EXPECT_LT(farthest(), 20);
}

TEST_F(NamedEffects, TiltLeadsAThingToTheEndOfItsWayAndNoFarther) {
	auto& motion = place.Add<TiltMotion>();
	motion.travel = 50;
	float tilt = 0;
	motion.read = [&tilt] { return std::optional(Vec3(tilt, 0, 0)); };
	stage.Run(0.1f);
	EXPECT_EQ(place.LocalPosition().x, 0);
	tilt = -0.9f;
	stage.Run(5);
	// The way runs against the sign of the tilt and stops at travel, however long the tilt lasts.
	EXPECT_FLOAT_EQ(place.LocalPosition().x, 50);

	auto& still = AddPart(place, "still").Add<TiltMotion>();
	// Without a reading there is nothing to follow, and the component switches itself off.
	still.read = [] { return std::optional<Vec3>(); };
	stage.Run(0.1f);
	EXPECT_FALSE(still.IsEnabled());
}

TEST_F(NamedEffects, NoiseIsSmoothAndItsOwn) {
	const FractalNoise one, other;
	EXPECT_NEAR(FractalNoise(1, 2, 4).Sum({3, 5}), 0, 1e-5f); // at whole numbers
	EXPECT_EQ(one.Sum({0.3f, 0.7f}), one.Sum({0.3f, 0.7f}));
	// Two noises made without arguments must differ, while the same one repeats its values.
	EXPECT_NE(one.Sum({0.3f, 0.7f}), other.Sum({0.3f, 0.7f}));
	for (float x = 0; x < 5; x += 0.01f) {
		EXPECT_LT(std::abs(one.Sum({x, 0.5f}) - one.Sum({x + 0.001f, 0.5f})), 0.05f);
		EXPECT_GE(one.Ridges({x, 0.5f}, 1, 2), 0);
	}
}

TEST_F(NamedEffects, ABandGoesRoundItsShape) {
	const std::array<Vec2, 3> ring{Vec2(0, 0), Vec2(0, 4), Vec2(3, 0)};
	const auto outer = PushedFrom({0, 0}, ring, 0.5f);
	// A corner on the centre itself has no direction to be pushed in and stays. The next one moves
	// from 4 to 4.5.
	EXPECT_EQ(outer[0], ring[0]);
	EXPECT_EQ(outer[1], Vec2(0, 4.5f));
	Quads quads;
	AddFadingBand(quads, ring, outer, Colour(1), true);
	// Closed, three corners make three quads of two triangles, which is 3 * 6 = 18 indices. With
	// four vertices to a quad, the last one begins at vertex 8.
	ASSERT_EQ(quads.triangles.size(), 18);
	EXPECT_EQ(quads.vertices[8].position, Vec3(3, 0, 0)); // from the last corner …
	EXPECT_EQ(quads.vertices[11].position, Vec3(0));      // … back to the first
	EXPECT_EQ(quads.vertices[9].colour.a, 0);
}
