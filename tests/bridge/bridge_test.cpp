/*
 * Checks the bridge between the game and its surroundings against a fake platform, which holds
 * answers back until it is turned or advanced. Handlers write into one string, so a single
 * comparison proves which of them ran, in which order and how often. The platform is declared
 * before the service or engine built on it, so it outlives them.
 */
#include "engine/engine.h"
#include "game/bridge/native_entry_points.h"
#include "game/bridge/publisher_service.h"
#include "game/bridge/system_information.h"
#include "platform/fake.h"

#include <gtest/gtest.h>

TEST(PublisherService, RunsWhatWaitsForATokenOnce) {
	FakePlatform platform;
	PublisherService service(platform);
	EXPECT_EQ(&PublisherService::Instance(), &service);
	EXPECT_FALSE(service.GetToken());
	std::string calls;
	service.RefreshToken("ZQ", [&](bool succeeded) { calls += succeeded ? "first " : "replaced "; });
	// The second request takes the place of the first, whose handler is told false at once, before
	// the platform has turned.
	service.RefreshToken("ZQ", [&](bool succeeded) { calls += succeeded ? "second " : "failed "; });
	EXPECT_EQ(calls, "replaced ");
	platform.Turn();
	EXPECT_EQ(calls, "replaced second ");
	EXPECT_EQ(service.GetToken()->openID, "local-installation");
	service.RefreshToken("", [&](bool succeeded) { calls += succeeded ? "" : "failed "; });
	platform.Turn();
	EXPECT_EQ(calls, "replaced second failed ");
}

TEST(PublisherService, ForgetsItsHandlersButNotItsAnswers) {
	FakePlatform platform;
	PublisherService service(platform);
	std::string logins;
	const Connection before =
		service.loginSucceeded.Connect([&](const LoginDataRecord&) { logins += "old "; });
	// Drops the old handler although its Connection is still held, while one connected afterwards
	// hears the login.
	service.ClearHandlers();
	const Connection after =
		service.loginSucceeded.Connect([&](const LoginDataRecord& record) { logins += record.loginType; });
	service.Login("Pixtal");
	platform.Turn();
	EXPECT_EQ(logins, "Pixtal");
}

TEST(PublisherService, TellsHowSharingWent) {
	FakePlatform platform(Json{{"info", {{"ZQAppID", "42"}}}});
	PublisherService service(platform);
	std::string answers;
	const Connection done = service.shareSucceeded.Connect([&] { answers += "done "; });
	const Connection failed = service.shareFailed.Connect(
		[&](ShareFailure failure) { answers += std::to_string(int(failure)) + " "; });
	// No peer is there to take the address yet, so this try ends with -4.
	service.ShareLink(ShareTarget::ZQ, {"Title"}, "http://game");
	platform.Turn();
	platform.urls.peers["mzq"] = platform.urls.peers["mzqapi"] = [&](const std::string&) {
		// The app id 42 is 2a in hexadecimal, filled up to eight digits in the scheme of the
		// answer.
		platform.urls.Deliver("zq0000002a://response_from_zq/?error=0");
	};
	service.ShareLink(ShareTarget::ZQ, {"Title"}, "http://game");
	platform.Advance(1);
	EXPECT_EQ(answers, "-4 done ");
}

TEST(SystemInformation, AnswersFromTheMachine) {
	const Json application = {{"info", {{"CFBundleVersion", "3.1"}}}};
	FakePlatform platform(application);
	// 300 << 20 is 300 times 1,048,576 bytes, which the bridge reports as 300.
	platform.device.usage.freeDisk = 300 << 20;
	const Engine engine(platform, Display::None);
	EXPECT_EQ(Native::SystemInformation::GetApplicationVersion(), "3.1");
	EXPECT_EQ(Native::SystemInformation::DiskFreeSpaces(), 300);
	EXPECT_EQ(NativeEntryPoints::Call("_diskFreeSpaces"), "300");
	EXPECT_EQ(NativeEntryPoints::Call("_googleConversionPing", {"id", "label", "1"}), "");
}
