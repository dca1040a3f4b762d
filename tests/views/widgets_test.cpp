/*
 * Checks how the number labels of a battle change with time: what they read, how large they grow
 * and when they fade. Each test opens a stage without a display, lets it run for a while and reads
 * the label.
 */
#include "game/battle/views/count_labels.h"
#include "tests/views/view_stage.h"

#include <gtest/gtest.h>

TEST(DamageCounter, EndsWithTheDamageAndGrowsWithIt) {
	ViewStage stage(TrialFloor(), Display::None);
	const struct {
		float worth, damage;
		const char* text;
		float scale;
		float room = 1000;
	} cases[] = {{100, 100, "100", 1}, {100, 50.9f, "50", 0.7f}, {1000, 1500, "1500", 1.5f},
		{60000, 90000, "90000", 1.9f}, {60000, 90000, "90000", 1, 60}};
	// The last two cases differ in their room alone: with 1000 the scale reaches 1.9, with 60 it
	// stays at 1.
	for (const auto& hit : cases) {
		auto& counter = AddCountLabel<DamageCounter>(GameObject::Create("hit"), 0, 0, 0, 30);
		counter.Show(hit.worth, hit.damage, hit.room);
		stage.Run(0.4f);
		EXPECT_EQ(counter.digits->Text(), std::to_string(int(hit.worth)));
		stage.Run(0.8f);
		EXPECT_EQ(counter.digits->Text(), hit.text);
		EXPECT_NEAR(counter.Object().LocalScale().x, hit.scale, 1e-4f);
	}
}

TEST(RisingCountLabel, EndsByItselfAndNeverTellsOfNothing) {
	ViewStage stage(TrialFloor(), Display::None);
	auto& label = AddCountLabel<RisingCountLabel>(GameObject::Create("hits"), 0, 0, 0, 30);
	label.Add(0.4f);
	EXPECT_EQ(label.digits->Text(), "");
	label.Add(12);
	stage.Run(0.6f);
	// Added 0.6 seconds after the 12, it still joins the same sum, 42.
	label.Add(30);
	stage.Run(0.8f);
	EXPECT_EQ(label.digits->Text(), "42");
	EXPECT_EQ(label.digits->colour.a, 1);
	stage.Run(1.2f);
	EXPECT_EQ(label.digits->colour.a, 0);

	label.Add(60);
	label.StartRise(); // the enemies are done
	stage.Run(0.48f);
	EXPECT_EQ(label.digits->Text(), "60");
	EXPECT_EQ(label.digits->colour.a, 1) << "all of it can be read";
}
