/*
 * Takes the head image screen through its life: a session on a fake platform asks its delegate to
 * show the screen, touches move the picture, sending it fails, and the last touch closes
 * everything.
 */
#include "game/account/head_image_view.h"
#include "game/ui/framework/screen_manager.h"
#include "publisher/account/vantrel_oauth.h"
#include "tests/ui/ui_stage.h"

#include <gtest/gtest.h>

namespace {

// Keeps the screen that the session hands over. Closing arrives as the same call with null, which
// is how the test sees the end.
struct Login : account::VantrelSessionDelegate {
	bool ShowHeadImageScreen(HeadImageScreen* shown) override {
		screen = shown;
		HeadImageView::Show(shown);
		return true;
	}
	HeadImageScreen* screen = nullptr;
};

} // namespace

TEST(HeadImageView, FollowsTheFingerAndClosesWithTheScreen) {
	UiStage stage(Display::Offscreen);
	auto& platform = static_cast<FakePlatform&>(stage.engine.platform);
	// Two clocks run here: the platform's advances by the given seconds, the stage's by 0.1 so
	// that the view catches up.
	const auto run = [&](float seconds) {
		platform.Advance(seconds);
		stage.Run(0.1f);
	};
	platform.application.content["settings"]["openSdk.reachTest"] = "127.0.0.1";
	Login login;
	account::VantrelOAuth session(platform, "12", login, nullptr);
	session.login = {"secret", "me", "", platform.clock.Now() + 1000};
	session.userNick = "小红 Rowan";
	const auto picture = ReadFile(platform.folders.resources / "pictures/monster_1.png");
	ASSERT_TRUE(session.SetUserHeadpic(*DecodeImage(*picture)));
	run(0);
	stage.Shoot("head_image_0");
	run(0.3f);
	ASSERT_TRUE(login.screen && login.screen->Picture());

	login.screen->ZoomTo(login.screen->Zoom() * 1.5);
	const double before = login.screen->OffsetX();
	stage.Press({300, 480});
	stage.Run(0.1f);
	stage.Drag({260, 480});
	stage.Run(0.1f);
	stage.Release({260, 480});
	// The finger goes 40 to the left and the offset grows by 20: it counts against the finger and
	// in steps of two screen units.
	EXPECT_NEAR(login.screen->OffsetX(), before + 20, 0.5);
	stage.Run(0.1f);
	stage.Shoot("head_image_1");

	stage.Tap({555, 905}); // nobody takes the picture without a host
	run(0.6f);
	account::APIResponse failed;
	failed.retCode = 1;
	login.screen->SetUserHeadPicResponse(failed);
	run(0.6f);
	stage.Shoot("head_image_2");
	stage.Tap({95, 905});
	run(0.5f);
	EXPECT_FALSE(login.screen);
	EXPECT_FALSE(ScreenManager::IsModal());
}
