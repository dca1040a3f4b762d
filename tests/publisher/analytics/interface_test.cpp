/*
 * Checks the public face of the SDK: which calls it accepts in which state, how turning measuring
 * off keeps it from the network, and whom it names in its requests. The order of calls matters, as
 * recording is refused before the SDK is enabled and a second enabling is turned down. The fake
 * platform has to outlive the interface that is built on it.
 */
#include "publisher/analytics/analytics_interface.h"
#include "tests/publisher/analytics/test_server.h"

#include <gtest/gtest.h>

using namespace analytics;

TEST(AnalyticsInterface, RefusesWhatItsWorkDoesNotAllow) {
	const auto answers = [](bool hasNetwork) {
		FakePlatform platform(TestSettings());
		AnalyticsInterface sdk(platform);
		std::string all;
		// Adds one digit for each call in order, so a single string shows which calls were
		// refused.
		const auto add = [&](bool answer) { all += answer ? "1" : "0"; };
		add(sdk.EnableEventRecord(false));
		add(sdk.OnUserAction({.name = "early"}));
		add(hasNetwork ? sdk.EnableAnalytics() : sdk.EnableAnalyticsWithoutNetwork());
		add(sdk.EnableAnalytics());
		add(sdk.EnableEventRecord(true));
		add(sdk.EnableEventRecord(false));
		add(sdk.EnableEventRecord(false));
		all += " ";
		add(sdk.GetMixDataUploader());
		add(sdk.GetRealTimeEventDataUploader());
		add(sdk.RegisterMixDataUploadNotifier([] {}));
		add(sdk.SetStrategyForMaxPkgSize(30, 100));
		add(sdk.RegisterUploadConfirmer([] { return true; }));
		return all;
	};
	// Switching recording works once after enabling; asking for the state it already has gives 0.
	// The second group depends on the mode: the uploaders and package sizes are for a host that
	// uploads itself, the confirmer for an SDK that does.
	EXPECT_EQ(answers(true), "0010010 00001");
	EXPECT_EQ(answers(false), "0010010 11110");
}

TEST(AnalyticsInterface, MeasuresOnlyWhileThePlayerWants) {
	FakePlatform platform(TestSettings());
	CommonStrategy strategy;
	strategy.modules = {{EventModuleKey}, {CrashModuleKey}};
	platform.http.On("POST", testUrl, {.body = Answer(CommonAnswer, ToTlv(strategy))});
	AnalyticsInterface sdk(platform);
	sdk.SetMeasuring(false);
	sdk.EnableAnalytics();
	// Enabled but not measuring, the SDK stays silent over a long time; turning measuring on later
	// is enough to start it.
	platform.Advance(100'000);
	EXPECT_TRUE(platform.http.requests.empty());
	sdk.SetMeasuring(true);
	platform.Advance(1);
	EXPECT_EQ(sdk.GetSDKStatus(), Status::Answered);
	EXPECT_TRUE(sdk.OnDirectUserAction({.name = "played"}));
	sdk.SetMeasuring(false);
	platform.Advance(1);
	// Counted after one more second, so that work already begun is not taken for a new request.
	const std::size_t asked = platform.http.requests.size();
	EXPECT_FALSE(sdk.OnDirectUserAction({.name = "played"}));
	platform.Advance(100'000);
	EXPECT_EQ(platform.http.requests.size(), asked);
	EXPECT_EQ(sdk.GetSDKStatus(), Status::Off);
	// Crash handling stays installed although measuring is off.
	EXPECT_TRUE(platform.crash.isInstalled);
}

TEST(AnalyticsInterface, TellsTheServerWhoReports) {
	FakePlatform platform(TestSettings());
	AnalyticsInterface sdk(platform);
	const auto asked = [&] {
		for (int i = 0; i < 3; ++i) platform.Turn();
		return ReadRequest(platform.http.requests.at(0).body);
	};
	sdk.SetAppKey("key");
	sdk.SetBundleId("bundle");
	sdk.SetBundleId("");
	sdk.SetAppId("host");
	sdk.EnableAnalytics("me");
	sdk.SetUserId("");
	const auto request = asked();
	// The bundle id replaces the key as product id, the empty one is ignored, and an empty user id
	// becomes 10000.
	EXPECT_EQ(
		request.productId + request.bundleId + request.hostAppId + request.userId, "bundlebundlehost10000");
}
