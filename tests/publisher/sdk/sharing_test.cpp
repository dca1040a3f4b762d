#include "platform/desktop_url_opens.h"
#include "platform/fake.h"
#include "platform/image.h"
#include "publisher/sdk/vn_platform.h"
#include "tests/publisher/sdk/desk.h"

#include <csignal>
#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace share;

namespace {

// A player who shares, with whatever apps a test puts beside the game.
struct SharingTest : testing::Test {
	void AddZQ(const std::string& result) {
		platform.urls.peers["mzq"] = [](const std::string&) {};
		platform.urls.peers["mzqapi"] = [this, result](const std::string&) {
			platform.urls.Deliver("zq0000002a://response_from_zq/?error=" + result);
		};
	}
	void AddPixtal(const std::string& result) {
		platform.urls.peers["dorvan"] = [this, result](const std::string&) {
			AppCommunicate board(platform);
			received = board.TakeAppCommunicateData("pxGame").value();
			const Plist::Map answer{{"command", {std::string("2020")}}, {"result", {result}}};
			board.SetAppCommunicateData(AppCommunicateData(Plist{answer}), "pxGame");
			platform.urls.Deliver("pxgame://");
		};
	}
	std::string Answers() {
		platform.Advance(1);
		return std::exchange(answers, "");
	}

	FakePlatform platform{{{"info", {{"ZQAppID", "42"}, {"PXAppID", "pxGame"},
										{"CFBundleURLTypes", {{{"CFBundleURLSchemes", {"vantrel42"}}}}}}},
		{"settings", {{"openSdk.api", "api.test"}, {"openSdk.authCallback", "auth.test"}}}}};
	VNPlatform sdk{platform};
	std::string answers;
	AppCommunicateData received;
	const Connection succeeded = sdk.shareSucceeded.Connect([this] { answers += "done "; });
	const Connection failed = sdk.shareFailed.Connect(
		[this](ShareFailure failure) { answers += std::to_string(int(failure)) + " "; });
	const Connection wokenUp = sdk.wokenUp.Connect([this](ShareTarget target) {
		answers += target == ShareTarget::ZQ ? "ZQ woke us " : "Pixtal woke us ";
	});
	const Bytes picture = EncodePng({300, 200, std::vector<std::uint8_t>(300 * 200 * 4, 200)});
};

} // namespace

TEST_F(SharingTest, TheAppsTakeLinksAndPictures) {
	const std::pair<const char*, const char*> results[] = {{"0", "done "}, {"-4", "-2 "}, {"-1", "-1 "}};
	for (const auto& [result, answer] : results) {
		AddZQ(result);
		AddPixtal(result);
		for (const ShareTarget target : {ShareTarget::ZQ, ShareTarget::Pixtal}) {
			sdk.ShareLink(target, {"Title", "Text"}, "http://game", {});
			EXPECT_EQ(Answers(), answer);
			sdk.ShareImage(target, {"Title", "Text"}, picture);
			EXPECT_EQ(Answers(), answer);
		}
	}
	Bytes large = picture;
	large.resize((5 << 20) + 1);
	AddZQ("0");
	sdk.ShareImage(ShareTarget::ZQ, {"Title"}, large);
	EXPECT_EQ(Answers(), "done ");

	const auto message = received.MediaMessage();
	EXPECT_EQ(std::get<PXImageObject>(message->mediaObject).imageData, picture);
	const auto thumbnail = DecodeImage(*message->thumbData);
	EXPECT_EQ(thumbnail->width, 140);
	EXPECT_EQ(thumbnail->height, 140);
}

TEST_F(SharingTest, TheAppHearsWhichOfItsPlayersShares) {
	AddZQ("0");
	AddPixtal("0");
	for (const std::string_view login :
		{"ZQ|player|secret|zone", "ZQ|local-1|secret|local", "Pixtal|player|secret|zone"}) {
		platform.credentials.SetText("login", login);
		sdk.ShareLink(ShareTarget::ZQ, {"Title"}, "http://game", {});
		const bool isKnown = platform.urls.urls.back().find("&openId=player&") != std::string::npos;
		EXPECT_EQ(isKnown, login.starts_with("ZQ|player"));
		sdk.ShareLink(ShareTarget::Pixtal, {"Title"}, "http://game", {});
		EXPECT_EQ(Answers(), "-2 done ");
		EXPECT_EQ(received.openID.has_value(), login.starts_with("Pixtal"));
	}
}

TEST_F(SharingTest, WithoutTheAppsLinksGoToTheBrowser) {
	sdk.ShareLink(ShareTarget::ZQ, {"Title"}, "http://game", {});
	EXPECT_EQ(Answers(), "-4 ");
	platform.urls.peers["https"] = [this](const std::string&) {
		platform.urls.Deliver(
			"vantrel42://auth.test/?#action=shareToZQ&result=complete&response={\"ret\":0}");
	};
	sdk.ShareLink(ShareTarget::ZQ, {"Title"}, "http://game", {});
	EXPECT_EQ(Answers(), "done ");
	sdk.ShareImage(ShareTarget::ZQ, {"Title"}, picture);
	sdk.ShareLink(ShareTarget::Pixtal, {"Title"}, "http://game", {});
	EXPECT_EQ(Answers(), "-4 -4 ");
}

TEST_F(SharingTest, OnlyWhatWasAskedForIsAnswered) {
	const std::string answer = "zq0000002a://response_from_zq/?error=0";
	EXPECT_TRUE(sdk.HandleOpenURL(answer));
	EXPECT_EQ(Answers(), "");
	platform.urls.peers["mzq"] = platform.urls.peers["mzqapi"] = [](const std::string&) {};
	sdk.ShareLink(ShareTarget::ZQ, {"First"}, "http://game", {});
	sdk.ShareLink(ShareTarget::ZQ, {"Second"}, "http://game", {});
	EXPECT_EQ(Answers(), "-2 ");
	EXPECT_TRUE(sdk.HandleOpenURL(answer));
	EXPECT_TRUE(sdk.HandleOpenURL(answer));
	EXPECT_EQ(Answers(), "done ");
	EXPECT_TRUE(sdk.HandleOpenURL("zq0000002a://request_from_zq/pick?version=1"));
	EXPECT_FALSE(sdk.HandleOpenURL("stranger://"));
	EXPECT_EQ(Answers(), "ZQ woke us ");
}

// Two processes that share nothing but the player's folder.
TEST(AppSwitch, ReachesAnotherProcessAndComesBack) {
	Desk& desk = Desk::Only();
	desk.Answers({"dorvan"});
	desk.Configure(Json{
		{"info", {{"PXAppID", "pxGame"}, {"CFBundleURLTypes", {{{"CFBundleURLSchemes", {"pxGame"}}}}}}}});
	const pid_t peer = fork();
	if (peer == 0) {
		Pasteboard board = Pasteboards(desk.data / "pasteboards").General();
		Until([&] { return board.Get("content").has_value(); });
		const auto apps = ReadPlist(board.Get("content").value_or(Bytes()));
		const Plist* record = apps ? apps->Find("pxGame") : nullptr;
		const std::string* url = record ? record->Find<std::string>("mediaUrl") : nullptr;
		const Plist answer{Plist::Map{{"command", {std::string("2020")}},
			{"result", {std::string(url && *url == "http://game" ? "0" : "-1")}}}};
		board.Set("content", WritePlist({Plist::Map{{"pxGame", answer}}}));
		Until([&] { return HandOverUrl(desk.data, "pxgame://"); });
		_exit(0);
	}

	std::string answer;
	{
		DesktopPlatform platform(desk.data);
		Until([&] { return platform.urls.CanOpen("dorvan://"); });
		VNPlatform sdk(platform);
		const Connection succeeded = sdk.shareSucceeded.Connect([&] { answer = "done"; });
		const Connection failed =
			sdk.shareFailed.Connect([&](ShareFailure failure) { answer = std::to_string(int(failure)); });
		sdk.ShareLink(ShareTarget::Pixtal, {"Title"}, "http://game", {});
		Until([&] {
			platform.loop.Turn();
			return !answer.empty();
		});
	}
	EXPECT_EQ(answer, "done");
	desk.Asked(); // the script writes into the folder
	kill(peer, SIGKILL);
	waitpid(peer, nullptr, 0);
}
