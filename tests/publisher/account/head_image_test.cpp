/*
 * Drives the screen on which a player crops and uploads a head image. The fixture is the session's
 * delegate: it keeps the screen that it is handed, null once it closes, and gathers messages in
 * "told". Time passes only through platform.Advance, so each check belongs to one moment of the
 * notices, the upload and the closing.
 */
#include "platform/fake.h"
#include "publisher/account/vantrel_oauth.h"

#include <gmock/gmock.h>

using namespace account;

namespace {

Image Plain(int width, int height) {
	return {width, height, std::vector<std::uint8_t>(std::size_t(width) * height * 4, 200)};
}

struct HeadImage : testing::Test, VantrelSessionDelegate {
	FakePlatform platform{
		Json{{"settings", {{"openSdk.api", "api.test"}, {"openSdk.reachTest", "reach.test"}}}}};
	VantrelOAuth session{platform, "12", *this, nullptr};
	SetHeadImageViewController* screen = nullptr;
	std::string told;
	const std::string face = "https://api.test/user/set_user_face";

	// The login is valid for 1000 seconds, longer than the tests advance the clock.
	HeadImage() { session.login = {"secret", "me", "", platform.clock.now + 1000}; }
	void Open(Image image) {
		EXPECT_TRUE(session.SetUserHeadpic(std::move(image)));
		platform.Advance(0.1);
		ASSERT_TRUE(screen);
	}
	bool ShowHeadImageScreen(SetHeadImageViewController* shown) override {
		screen = shown;
		return true;
	}
	void OnResponse(OpenCall, const APIResponse& response) override { told += response.errorMsg; }
	void DoCloseViewController() override { told += " closed"; }
};

} // namespace

TEST_F(HeadImage, LiesUnderTheFrameAndStaysThere) {
	Open(Plain(3200, 2400));
	// 3200 by 2400 shrinks to 2048 by 1536. The smallest zoom fits the shorter side to the frame,
	// 320 / 1536, which makes the width 426.67 and leaves 53.33 over on each side.
	EXPECT_EQ(screen->Picture()->width, 2048);
	EXPECT_NEAR(screen->Zoom(), 320.0 / 1536, 1e-9);
	EXPECT_NEAR(screen->OffsetX(), (426.67 - 320) / 2, 0.01);
	EXPECT_EQ(screen->OffsetY(), -80);
	screen->MoveBy(1000, 1000);
	// The drag stops where the picture's edge meets the frame's. Vertically the picture just fills
	// the frame, so there is no room to move.
	EXPECT_EQ(screen->OffsetX(), 0);
	EXPECT_EQ(screen->OffsetY(), -80);
	screen->ZoomTo(100);
	EXPECT_EQ(screen->Zoom(), 1);
	screen->MoveBy(-1e6, -1e6);
	EXPECT_EQ(screen->OffsetX(), 2048 - 320 + 1);

	EXPECT_EQ(TruncateWithDot(std::string(24, 'a'), 24), std::string(24, 'a'));
	EXPECT_EQ(TruncateWithDot(std::string(30, 'a'), 24), "aaaaaaaaaaaaaaaaaaaaaaa…");
	// A wide character counts as two: thirteen make 26 and are too many, while eleven and the dots
	// stay within 24.
	EXPECT_EQ(TruncateWithDot("一二三四五六七八九十一二三", 24), "一二三四五六七八九十一…");
}

TEST_F(HeadImage, StandsUprightAndGoesWhenMemoryIsShort) {
	Image lying = Plain(400, 200);
	lying.orientation = 6;
	Open(lying);
	// Orientation 6 means a quarter turn, so the width of 400 becomes the height.
	EXPECT_EQ(screen->Picture()->height, 400);
	platform.lifecycle.memoryWarning.Raise();
	platform.Advance(1);
	EXPECT_FALSE(screen);
}

TEST_F(HeadImage, IsCutUploadedAndTriedAgain) {
	Open(Plain(640, 640));
	platform.network.kind = NetworkKind::None;
	screen->SelectBtnClick();
	platform.Advance(0.6);
	EXPECT_EQ(screen->Notice()->text, "网络有问题，检查一下网络再重试:)");
	EXPECT_FLOAT_EQ(screen->Notice()->CurrentOpacity(), 0.75f);
	EXPECT_STREQ(screen->SelectTitle(), "重试");
	platform.Advance(1);
	EXPECT_FALSE(screen->Notice());

	platform.network.kind = NetworkKind::WiFi;
	platform.http.On("POST", face, {.body = "{\"ret\":100030}", .delay = 1});
	screen->SelectBtnClick();
	// The answer takes a second, so after half of it the upload is still under way.
	platform.Advance(0.5);
	EXPECT_TRUE(screen->IsBusy());
	EXPECT_FALSE(screen->CanSelect());
	const std::string body(AsText(platform.http.requests.back().body));
	const std::size_t png = body.find("\x89PNG");
	ASSERT_NE(png, body.npos);
	EXPECT_EQ(DecodeImage(AsBytes(body).subspan(png))->width, 636);
	EXPECT_THAT(body, testing::HasSubstr("filename=\"zqPic\""));
	platform.Advance(1);
	// The server's refusal reaches the delegate, but the screen stays open for another try.
	EXPECT_EQ(told, "请重新登录");
	platform.Advance(2);
	ASSERT_TRUE(screen);

	platform.http.On("POST", face, {.body = "{\"ret\":0}"});
	screen->SelectBtnClick();
	platform.Advance(0.5);
	EXPECT_EQ(screen->Notice()->text, "设置成功");
	platform.Advance(1.5);
	EXPECT_FALSE(screen);
	EXPECT_EQ(told, "请重新登录操作成功 closed");
	// Turned down for its size at once, whereas the 3200 by 2400 of the first test was taken.
	EXPECT_FALSE(session.SetUserHeadpic(Plain(3265, 2448)));
}
