/*
 * Tests sounds, the channels that play them, and the recipes that effects are made from. Sounds
 * become ready in the background, so tests wait for them with a time limit before they measure
 * anything. Recipes are also tested on their own, as samples without a device.
 */
#include "engine/effect.h"
#include "engine/sound.h"
#include "tests/engine/engine_test.h"

#include <algorithm>
#include <chrono>
#include <thread>

using Sounds = EngineTest;

// On the silent device, sounds take their true time.
static bool Within(double seconds, const std::function<bool()>& done) {
	// The steady clock isn't moved when the system's time is set.
	const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
	while (!done() && std::chrono::steady_clock::now() < end)
		std::this_thread::sleep_for(std::chrono::milliseconds(5));
	// Asks once more, so a condition met during the last sleep still counts.
	return done();
}

TEST_F(Sounds, ChannelsPlayPauseAndEnd) {
	auto& channel = GameObject::Create("sound").Add<SoundChannel>();
	const auto beep = Sound::Make("sine 440 0.2 @0 0.5");
	ASSERT_TRUE(Within(5, [&] { return beep->IsReady(); }));
	EXPECT_NEAR(beep->Seconds(), 0.2f, 0.001f);
	EXPECT_FALSE(channel.IsPlaying());

	channel.Play(beep, true);
	channel.PlayOnce(beep);
	channel.SetPitch(0);
	// A pitch of 0 makes the channel count as not playing, while muting, as below, does not.
	EXPECT_FALSE(channel.IsPlaying());
	channel.SetPitch(3.6f);
	channel.SetMuted(true);
	EXPECT_TRUE(channel.IsPlaying());
	// Ends the repeated sound and the single one together.
	channel.Stop();
	EXPECT_FALSE(channel.IsPlaying());

	channel.PlayOnce(beep);
	channel.PlayOnce(beep);
	EXPECT_TRUE(channel.IsPlaying());
	// Nothing repeats here, so the channel falls silent by itself once both have ended.
	EXPECT_TRUE(Within(5, [&] { return !channel.IsPlaying(); }));
}

TEST_F(Sounds, PiecesEndWithTheWhole) {
	const auto beep = Sound::Make("sine 440 0.2 @0 0.5");
	// A piece can be measured only when it is ready, so the length is taken after a wait.
	const auto length = [](const std::shared_ptr<Sound>& sound) {
		EXPECT_TRUE(Within(5, [&] { return sound->IsReady(); }));
		return sound->Seconds();
	};
	EXPECT_NEAR(length(Sound::Cut(beep, 0.05f, 0.1f)), 0.1f, 0.001f);
	// From 0.15 of 0.2 seconds only 0.05 are left, however much is asked for. A piece that begins
	// behind the end is empty but still becomes ready.
	EXPECT_NEAR(length(Sound::Cut(beep, 0.15f, 9)), 0.05f, 0.001f);
	EXPECT_EQ(length(Sound::Cut(beep, 0.1f, 0)), 0);
	EXPECT_EQ(length(Sound::Cut(beep, 3, 1)), 0);
	EXPECT_EQ(Sound::Cut(nullptr, 0, 1), nullptr);
}

TEST_F(Sounds, MusicIsUnpackedBesideTheGame) {
	const auto music = engine.resources.Load<Sound>("music/2");
	auto& channel = GameObject::Create("music").Add<SoundChannel>();
	channel.Play(music, true);
	// Counts as playing though its music may still be being unpacked, so a caller needn't wait for
	// it.
	EXPECT_TRUE(channel.IsPlaying());
	ASSERT_TRUE(Within(20, [&] { return music->IsReady(); }));
	EXPECT_GT(music->Seconds(), 20);
	Steps(1);
	EXPECT_TRUE(channel.IsPlaying());
	EXPECT_EQ(engine.resources.Decode<Sound>(AsBytes("no music")), nullptr);
}

TEST(Effects, AreMadeFromRecipes) {
	const auto sound = MakeEffect(ReadEffect("square 200>400 0.1 @0.1 0.5; noise 3000>400 0.05 @0 0.2"));
	// The later tone starts at 0.1 and lasts 0.1 seconds, which makes a fifth of a second in all.
	// The noise lies within that.
	ASSERT_EQ(sound.size(), effectRate / 5);
	EXPECT_GT(*std::ranges::max_element(sound), 3000);
	// The sound has faded almost to nothing at its last sample.
	EXPECT_LT(std::abs(sound.back()), 100);
	// One part that can't be read empties the whole recipe, as in the last case, whose first part
	// alone would do.
	for (const char* wrong : {"", "sine", "saw 200 0.1 @0 0.5", "sine 0 0.1 @0 0.5", "sine 200 0.1 0 0.5",
			 "sine 200 -1 @0 0.5", "sine 200 99 @0 0.5", "sine 200 0.1 @0 0.5; x"}) {
		EXPECT_TRUE(ReadEffect(wrong).empty()) << wrong;
	}
}
