#include "game/core/local_settings.h"
#include "game/ui/sound/sound_manager.h"
#include "tests/ui/ui_stage.h"

#include <gtest/gtest.h>

TEST(Music, PlaysWhatWasAskedLast) {
	UiStage stage;
	BgmPlayer& music = SoundManager::Bgm();
	LocalSettings& settings = LocalSettings::Instance();
	music.ChangeClip(2);
	stage.Run(0.5f);
	EXPECT_FALSE(music.IsPlaying()); // silence fades as long as music does
	stage.Run(0.6f);
	EXPECT_TRUE(music.IsPlaying());
	EXPECT_FLOAT_EQ(music.Volume(), 0.8f);

	// Another piece, and back again before the first has faded out.
	music.ChangeClip(3);
	stage.Run(0.5f);
	EXPECT_LT(music.Volume(), 0.6f);
	music.ChangeClip(2);
	stage.Run(1.5f);
	EXPECT_EQ(music.CurrentId(), 2);
	EXPECT_FLOAT_EQ(music.Volume(), 0.8f);

	// What is asked while the music is off begins when it is switched on.
	settings.musicVolume = 0;
	music.ChangeClip(0);
	stage.Run(0.1f);
	settings.musicVolume = 0.5f;
	stage.Run(0.1f);
	EXPECT_FALSE(music.IsPlaying());
	EXPECT_TRUE(music.IsOn());
	music.ChangeClip(3);
	stage.Run(1.1f);
	EXPECT_TRUE(music.IsPlaying());
	EXPECT_FLOAT_EQ(music.Volume(), 0.5f);

	// Switched off and on again while the last piece fades out, the next one begins once.
	music.ChangeClip(2);
	stage.Run(0.3f);
	settings.musicVolume = 0;
	settings.musicVolume = 0.5f;
	for (int i = 0; i < 5; ++i) {
		stage.Run(0.2f);
		EXPECT_FLOAT_EQ(music.Volume(), 0.5f);
	}
}
