/*
 * Drives the statistics SDK on a fake platform, whose clock moves only when a test moves it and
 * whose HTTP layer keeps the requests. A test tells the SDK what happened, lets a moment pass and
 * decodes the uploads, either whole through Events() or as short texts through Sent(). Both take
 * the kept requests away, so a later call sees just what came after. The shared answer decides how
 * the server responds, and a restart puts a new SDK on the same platform, which is how one run
 * finds what the last one left.
 */
#include "platform/fake.h"
#include "publisher/stats/kpq.h"
#include "tests/publisher/stats/test_server.h"

#include <gmock/gmock.h>

using namespace stats;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// The SDK holds on to the platform it is built on, so platform is declared before kpq and outlives
// it: members are destroyed in reverse order.
class Statistics : public testing::Test {
protected:
	Statistics() {
		platform.device.systemVersion = "7.1";
		// The handler reads the member when a request comes, so a test changes later answers by
		// writing to answer, without registering anything again.
		platform.http.On("POST", url, [this](const HttpRequest&) { return answer; });
		Restart();
	}
	void Restart() {
		// Replacing the SDK while the platform stays imitates a new start of the app. The settings
		// made through Configure() belong to the old object, so a test that needs them has to make
		// them again.
		kpq.emplace(platform);
		kpq->Configure([](Config& config) { config.autoExceptionCaught = false; });
	}
	// Turns smartReporting off together with the choice, so that what a test then sees can be put
	// down to the named strategy.
	void Use(ReportStrategy strategy) {
		kpq->Configure([=](Config& config) {
			config.reportStrategy = strategy;
			config.smartReporting = false;
		});
	}

	// What reached the server since the last time, as "type:value".
	std::vector<std::string> Sent() {
		// Uploads leave and are answered while the clock moves, hence this short step. Events()
		// adds another, so one call costs 0.02 seconds, far less than the pauses the tests
		// measure.
		platform.Advance(0.01);
		std::vector<std::string> sent;
		for (const Json& event : Events()) {
			std::string text = std::to_string(event["et"].get<int>());
			// Whichever of these keys an event has are appended in this order: a custom event
			// "tap" becomes "1000:tap", while a session event has none of them and stays "2".
			for (const char* key : {"ei", "pi", "er", "zq", "gid", "na"}) {
				if (event.contains(key)) text += ":" + event[key].get<std::string>();
			}
			sent.push_back(text);
		}
		return sent;
	}
	std::vector<Json> Events() {
		platform.Advance(0.01);
		std::vector<Json> events;
		// The exchange empties the list while its old content is read, so no request is counted
		// twice.
		for (const HttpRequest& request : std::exchange(platform.http.requests, {})) {
			EXPECT_EQ(request.url, url);
			for (const Json& event : ReadUpload(request.body, *request.headers.Get("content-encoding")))
				events.push_back(event);
		}
		return events;
	}

	const std::string url = "http://server/mstat/report";
	FakePlatform platform{
		{{"info", {{"CFBundleShortVersionString", "1.0"}}}, {"settings", {{"stats.host", "server"}}}}};
	FakeAnswer answer;
	std::optional<KPQ> kpq;
};

} // namespace

TEST_F(Statistics, EventsTellWhatHappened) {
	kpq->StartWithAppkey("A");
	kpq->StartWithAppkey("B");
	kpq->StartWithAppkey("");
	kpq->TrackPageViewBegin("shop");
	platform.Advance(7);
	// Seven seconds lie between begin and end, hence the du of 7 below. The second end finds no
	// open page and adds no event, which leaves four: the session and three page views.
	kpq->TrackPageViewEnd("shop");
	kpq->TrackPageViewEnd("shop"); // ended already
	// No time passes within the direct views, yet du is 1, the least that is reported. The first
	// has no page before it and names "-" as rf; the second names "shop".
	kpq->TrackDirectPageViewBegin("shop");
	kpq->TrackDirectPageViewEnd("shop");
	kpq->TrackDirectPageViewBegin("map");
	kpq->TrackDirectPageViewEnd("map");
	const auto pages = Events();
	ASSERT_EQ(pages.size(), 4u);
	const Json& session = pages[0];
	EXPECT_EQ(session["et"], 2);
	EXPECT_EQ(session["ut"], 0);
	// Both groups of server settings are empty as long as no answer has brought one.
	EXPECT_EQ(session["cfg"], Json({{"1", Json::object()}, {"2", Json::object()}}));
	EXPECT_EQ(session["ev"]["av"], "1.0");
	EXPECT_EQ(session["ev"]["ch"], "appstore");
	EXPECT_EQ(session["ev"]["cn"], "WIFI");
	EXPECT_EQ(pages[1]["ts"], Time(platform.clock.now));
	EXPECT_EQ(pages[1]["ky"], "A|B");
	EXPECT_EQ(pages[1]["si"], session["si"]);
	EXPECT_EQ(pages[1]["mc"], "02:00:00:00:00:01");
	EXPECT_EQ(pages[1]["ui"], "installation");
	EXPECT_EQ(pages[1]["ifa"], "advertising");
	EXPECT_EQ(pages[1]["du"], 7);
	EXPECT_FALSE(pages[1].contains("rf"));
	EXPECT_EQ(pages[2]["rf"], "-");
	EXPECT_EQ(pages[2]["du"], 1);
	EXPECT_EQ(pages[3]["rf"], "shop");

	kpq->TrackCustomEvent("tap", {"a", "b"});
	kpq->TrackCustomEventBegin("drag", {"a", "b"});
	platform.Advance(3);
	// The arguments are matched as if joined: "a" and "b" make "ab", so this ends what was begun
	// above and du is 3. Key-value events are stricter: "gold" ends nothing, "gem" does, and three
	// events remain.
	kpq->TrackCustomEventEnd("drag", {"ab"}); // the same way to begin
	kpq->TrackCustomKeyValueEventBegin("buy", {{"item", "gem"}});
	kpq->TrackCustomKeyValueEventEnd("buy", {{"item", "gold"}});
	kpq->TrackCustomKeyValueEventEnd("buy", {{"item", "gem"}});
	const auto custom = Events();
	ASSERT_EQ(custom.size(), 3u);
	EXPECT_EQ(custom[0]["ar"], Json({"a", "b"}));
	EXPECT_FALSE(custom[0].contains("du"));
	EXPECT_EQ(custom[1]["du"], 3);
	EXPECT_EQ(custom[2]["kv"], Json({{"item", "gem"}}));

	std::string error;
	// Each line has 100 letters and a newline, 101 characters. An error is cut to 100 lines
	// without the last newline, so 100 * 101 - 1 = 10099 characters are expected of the 15150.
	for (int line = 1; line <= 150; ++line) error += std::string(100, 'x').append("\n");
	kpq->TrackError(error);
	kpq->TrackCustomEvent(std::string(5000, 'y')); // too long, unlike an error
	kpq->TrackException(std::runtime_error("no card"));
	kpq->TrackGameUser("7", "north", "");
	// The time is cut to its low 32 bits, so 2^32 + 5 arrives as 5, and a sampling of 0 is raised
	// to 1.
	kpq->ReportAppMonitorStat(
		{.interface = "login", .consumedMilliseconds = (1ull << 32) + 5, .sampling = 0});
	const auto others = Events();
	ASSERT_EQ(others.size(), 4u);
	EXPECT_EQ(others[0]["er"], error.substr(0, 100 * 101 - 1));
	EXPECT_EQ(others[0]["ea"], 0);
	EXPECT_THAT(others[1]["er"].get<std::string>(), testing::StartsWith("no card\n"));
	EXPECT_EQ(others[1]["ea"], 1);
	// The exception carries another session number, though no further session event stands among
	// these four.
	EXPECT_NE(others[1]["si"], session["si"]);
	EXPECT_EQ(others[2]["wod"], "north");
	EXPECT_FALSE(others[2].contains("lev"));
	EXPECT_EQ(others[3]["tm"], 5);
	EXPECT_EQ(others[3]["sp"], 1);
}

TEST_F(Statistics, SessionsEndWithAPauseADayOrAWord) {
	kpq->StartWithAppkey("A");
	EXPECT_THAT(Sent(), IsEmpty());
	platform.lifecycle.Start();
	EXPECT_THAT(Sent(), ElementsAre("2"));
	kpq->ReportZQ("42");
	kpq->TrackPageViewBegin("map");
	EXPECT_THAT(Sent(), ElementsAre("1001:42"));

	const auto pause = [&](double seconds) {
		platform.lifecycle.Minimise();
		platform.Turn();
		platform.Advance(seconds);
		platform.lifecycle.Restore();
		return Sent();
	};
	// A pause below 30 seconds keeps the session; at 30 a new one begins and repeats the account
	// that ReportZQ() gave. The page view ends with each pause and goes on after it, which is why
	// "map" is reported twice.
	EXPECT_THAT(pause(29), ElementsAre("1:map"));
	EXPECT_THAT(pause(30), ElementsAre("1:map", "2", "1001:42"));

	kpq->StopSession();
	kpq->StartNewSession();
	EXPECT_THAT(Sent(), ElementsAre("2", "1001:42"));
	// After a day the session is renewed by the next event, and the new session goes out before
	// that event.
	platform.Advance(24 * 3600);
	kpq->TrackCustomEvent("tap");
	EXPECT_THAT(Sent(), ElementsAre("2", "1001:42", "1000:tap"));

	// The running session has already reported three events: itself, the account and one tap. A
	// limit of 4 leaves room for one of the three taps that follow.
	kpq->Configure([](Config& config) { config.maxSessionStatReportCount = 4; });
	for (int i = 0; i < 3; ++i) kpq->TrackCustomEvent("tap");
	EXPECT_THAT(Sent(), ElementsAre("1000:tap"));
}

TEST_F(Statistics, UsersAreNewThenReturnAndUpdate) {
	// Gives the ut of the first event after a start with this version, or -1 if nothing was sent.
	// The platform stays the same, so the user is remembered between the calls.
	const auto type = [&](const char* version) {
		platform.application.content["info"]["CFBundleShortVersionString"] = version;
		Restart();
		kpq->StartNewSession();
		const auto events = Events();
		return events.empty() ? -1 : events[0]["ut"].get<int>();
	};
	// A new version adds 2 to the type: 0 for a new user becomes 2, and 1 for one who returns
	// after a day becomes 3.
	EXPECT_EQ(type("1.0"), 0);
	EXPECT_EQ(type("1.1"), 2);
	platform.Advance(24 * 3600);
	EXPECT_EQ(type("1.1"), 1);
	EXPECT_EQ(type("1.2"), 3);
}

TEST_F(Statistics, StrategiesDecideWhenEventsLeave) {
	using enum ReportStrategy;
	enum { Sends, Waits, Drops };
	const struct {
		ReportStrategy strategy;
		NetworkKind network;
		int result;
	} cases[] = {
		{Immediate, NetworkKind::Cellular, Sends},
		{Immediate, NetworkKind::None, Waits},
		{OnLaunch, NetworkKind::WiFi, Waits},
		{WifiPreferred, NetworkKind::WiFi, Sends},
		{WifiPreferred, NetworkKind::Cellular, Waits},
		{OnCommit, NetworkKind::WiFi, Waits},
		{WifiOnly, NetworkKind::WiFi, Sends},
		{WifiOnly, NetworkKind::Cellular, Drops},
		{WifiOnly, NetworkKind::None, Drops},
		{ReportStrategy(9), NetworkKind::WiFi, Drops},
	};
	kpq->StartNewSession();
	// Takes the session event away, so that the counts below are of the one tap in each case.
	Sent();
	for (const auto& [strategy, network, result] : cases) {
		SCOPED_TRACE(testing::Message() << int(strategy) << " on " << int(network));
		platform.network.kind = network;
		Use(strategy);
		kpq->TrackCustomEvent("tap");
		// The size is compared with a bool, so it has to be 1 or 0. An event that is sent counts 1
		// then 0, one that waits 0 then 1, and one that is dropped 0 both times.
		EXPECT_EQ(Sent().size(), result == Sends);
		// The network is back before the commit, so an event that still doesn't come was given up
		// when it was tracked and isn't just held back.
		platform.network.kind = NetworkKind::Cellular;
		kpq->CommitCachedStats();
		EXPECT_EQ(Sent().size(), result == Waits);
	}

	Use(Batched);
	kpq->Configure([](Config& config) { config.minBatchReportCount = 3; });
	// Seven events make two batches of three, and the seventh stays behind. It leaves with the
	// three taps of the periodic strategy below, which makes the 4 there.
	for (int i = 0; i < 7; ++i) kpq->TrackCustomEvent(std::to_string(i));
	EXPECT_EQ(Sent().size(), 6u);

	Use(Periodic);
	kpq->Configure([](Config& config) { config.sendPeriodMinutes = 10; });
	// The pauses add up: 0 + 9 minutes are short of the period of 10, and the last minute
	// completes it.
	for (const int minutes : {0, 9, 1}) {
		platform.Advance(60 * minutes);
		kpq->TrackCustomEvent("tap"); // the first one begins the period
		EXPECT_EQ(Sent().size(), minutes == 1 ? 4u : 0u);
	}
}

TEST_F(Statistics, AnExceptionAloneLeavesTheSessionToTheNextEvent) {
	// The exception goes out first and without a session event. The session begins with the tap,
	// and both share one number.
	kpq->TrackException(std::runtime_error("early"));
	kpq->TrackCustomEvent("tap");
	const auto events = Events();
	ASSERT_EQ(events.size(), 3u);
	EXPECT_EQ(events[1]["et"], 2);
	EXPECT_NE(events[2]["si"], 0);
	EXPECT_EQ(events[2]["si"], events[1]["si"]);
}

TEST_F(Statistics, AnOutageLosesNothing) {
	kpq->StartNewSession();
	EXPECT_THAT(Sent(), ElementsAre("2"));
	answer.error = Error{httpErrorDomain, HttpError::ConnectionLost, "expected"};
	for (int i = 0; i < 100; ++i) {
		// A hundred events two seconds apart take 200 seconds, so attempts at about 0, 60, 120 and
		// 180 seconds make four at most.
		kpq->TrackCustomEvent(std::to_string(i));
		platform.Advance(2);
	}
	EXPECT_LE(platform.http.requests.size(), 4u); // one a minute
	// Failed attempts are kept as requests too. Without this their events would be counted again
	// among those that arrive after the outage.
	platform.http.requests.clear();
	answer.error = {};
	platform.Advance(60);
	std::vector<std::string> all;
	for (int i = 0; i < 100; ++i) all.push_back("1000:" + std::to_string(i));
	EXPECT_EQ(Sent(), all);
}

TEST_F(Statistics, RefusedEventsComeAgainUntilTheyAreGivenUp) {
	Use(ReportStrategy::OnCommit);
	kpq->StartNewSession();
	for (int i = 0; i < 40; ++i) kpq->TrackCustomEvent(std::to_string(i));
	EXPECT_THAT(Sent(), IsEmpty());

	answer.status = 500;
	kpq->CommitCachedStats();
	// The second commit comes while the first is under way and must not send the same events
	// again: 40 taps and the session make 41.
	kpq->CommitCachedStats(20);
	EXPECT_EQ(Sent().size(), 41u); // two batches, each once
	answer.status = 200;
	kpq->CommitCachedStats();
	EXPECT_THAT(Sent(), IsEmpty()); // not at once
	platform.Advance(60);
	const auto again = Sent();
	EXPECT_EQ(again.size(), 41u);
	EXPECT_EQ(again.back(), "1000:39");
	kpq->CommitCachedStats();
	EXPECT_THAT(Sent(), IsEmpty());

	kpq->TrackCustomEvent("unlucky");
	answer.status = 500;
	kpq->CommitCachedStats();
	// Three attempts are seen, one from the commit and two after a minute each. The last Advance()
	// would bring a fourth, which the check at the end would find.
	for (int i = 0; i < 3; ++i) {
		EXPECT_THAT(Sent(), ElementsAre("1000:unlucky"));
		platform.Advance(60);
	}
	answer.status = 200;
	kpq->CommitCachedStats();
	platform.Advance(60);
	EXPECT_THAT(Sent(), IsEmpty());
}

TEST_F(Statistics, AFullStoreGivesUpTheOldest) {
	Use(ReportStrategy::OnCommit);
	kpq->Configure([](Config& config) { config.maxStoreEventCount = 3; });
	kpq->StartNewSession();
	for (const char* name : {"a", "b", "c", "d"}) {
		// The seconds between them give the events distinct times. Of five, the session and "a"
		// are the oldest and make room for the last three.
		platform.Advance(1);
		kpq->TrackCustomEvent(name);
	}
	kpq->CommitCachedStats();
	EXPECT_THAT(Sent(), ElementsAre("1000:b", "1000:c", "1000:d"));
}

TEST_F(Statistics, WhatIsUnderWayAtTheEndIsSentByTheNextRun) {
	platform.network.kind = NetworkKind::Cellular;
	Use(ReportStrategy::Immediate);
	// The answer is still due when the SDK is replaced. The session event is therefore unconfirmed
	// and is sent once more, while "direct" hadn't left at all.
	answer.delay = 5;
	kpq->StartNewSession();
	kpq->TrackCustomEvent("direct");
	EXPECT_THAT(Sent(), ElementsAre("2"));
	Restart();
	answer.delay = 0;
	kpq->StartWithAppkey("A"); // everything leaves with the start
	EXPECT_THAT(Sent(), ElementsAre("2", "1000:direct"));
}

TEST_F(Statistics, TheServerMayChangeTheSettings) {
	// Settings travel in the answer to an upload, so a tap is tracked to cause one. The body is
	// cleared afterwards, so that later answers change nothing.
	const auto tell = [&](const Json& config) {
		answer.body = WriteJson({{"cfg", config}});
		kpq->TrackCustomEvent("tap");
		Sent();
		answer.body.clear();
	};
	platform.network.kind = NetworkKind::Cellular;
	kpq->Configure([](Config& config) { config.reportStrategy = ReportStrategy::Immediate; });
	EXPECT_EQ(kpq->GetCustomProperty("colour", "none"), "none");
	// The colour is taken because its version 4 is new. "old" comes with the same 4 further down
	// and is ignored, for a group counts only if its version has risen.
	tell({{"1", {{"c", {{"rs", "6"}}}, {"v", 1}, {"m", ""}}},
		{"2", {{"c", {{"colour", "red"}}}, {"v", 4}, {"m", ""}}}});
	EXPECT_EQ(kpq->GetCustomProperty("colour"), "red");
	tell({{"1", {{"c", {{"rs", 6}}}, {"v", "2"}, {"m", ""}}},
		{"2", {{"c", {{"colour", "old"}}}, {"v", 4}, {"m", ""}}}});
	EXPECT_EQ(kpq->GetCustomProperty("colour"), "red");

	// Neither a text for the strategy nor one for the version counted.
	answer.headers = {{"Content-Encoding", "RC4"}};
	// An encrypted answer is read as well, and the name of the encoding may be in capitals. Here
	// both the strategy and the version are numbers, so from now on events wait for a commit.
	answer.body = AsText(Rc4(AsBytes(R"({"cfg":{"1":{"c":{"rs":6},"v":2,"m":""}}})"), TestKey()));
	kpq->TrackCustomEvent("tap");
	EXPECT_THAT(Sent(), ElementsAre("1000:tap"));
	answer = {};
	kpq->TrackCustomEvent("tap");
	EXPECT_THAT(Sent(), IsEmpty()); // it waits for the host's word

	Restart();
	kpq->StartNewSession();
	kpq->CommitCachedStats();
	const auto events = Events();
	ASSERT_EQ(events.size(), 2u);
	// The versions outlive the restart and are reported with the next session.
	EXPECT_EQ(events[1]["cfg"], Json({{"1", {{"v", 2}}}, {"2", {{"v", 4}}}}));
	EXPECT_EQ(kpq->GetCustomProperty("colour"), "red");

	// The SDK stops if the named version is its own or later: 1.0.9 leaves it running, 1.1.0
	// doesn't. The versions 8 and 9 lie above the stored 2, or the group would be ignored.
	for (const auto& [version, isStopped] : {std::pair("1.0.9", false), {"1.1.0", true}}) {
		answer.body = WriteJson(
			{{"cfg", {{"1", {{"c", {{"__HIBERNATE__", version}}}, {"v", isStopped ? 9 : 8}, {"m", ""}}}}}});
		kpq->TrackCustomEvent("tap");
		kpq->CommitCachedStats();
		Sent();
		kpq->TrackCustomEvent("tap");
		kpq->CommitCachedStats();
		EXPECT_EQ(Sent().empty(), isStopped) << version;
	}
}

TEST_F(Statistics, CrashesOfTheLastRunAreReported) {
	// The frame 0x1010 lies in the image that begins at 0x1000 and is 0x100 long, so it is told as
	// "game + 0x10".
	platform.crash.last.Set(CrashRecord{.exceptionType = "std::runtime_error",
		.exceptionText = "no card",
		.exceptionFrames = {0x1010},
		.images = {{"game", 0x1000, 0x100}}});
	Restart();
	// Restart() has just turned this off, so it has to be turned on before the start that looks
	// for the crash.
	kpq->Configure([](Config& config) { config.autoExceptionCaught = true; });
	kpq->StartWithAppkey("A");
	EXPECT_THAT(Sent(), ElementsAre("3:std::runtime_error: no card\ngame + 0x10"));
	EXPECT_TRUE(platform.crash.isInstalled);
}

TEST_F(Statistics, HostsWithANewerSdkAreRefused) {
	EXPECT_FALSE(kpq->StartWithAppkey("A", "1.1.1"));
	kpq->TrackCustomEvent("tap");
	EXPECT_THAT(Sent(), IsEmpty());
	// Versions are compared part by part as numbers, so 9 comes before 10, which a comparison of
	// texts would turn round. Equal or empty versions don't count as newer.
	EXPECT_TRUE(IsOlder("1.9", "1.10"));
	EXPECT_TRUE(IsOlder("1", "1.0.1"));
	for (const char* version : {"1.1.0", "1.0.9", "1.1", ""})
		EXPECT_FALSE(IsOlder(sdkVersion, version)) << version;
}

TEST(StatisticsWithoutHost, NothingIsSent) {
	FakePlatform platform;
	KPQ kpq(platform);
	kpq.StartWithAppkey("A");
	for (int strategy = 1; strategy <= 7; ++strategy) {
		kpq.Configure([=](Config& config) { config.reportStrategy = ReportStrategy(strategy); });
		kpq.TrackCustomEvent("tap");
		kpq.CommitCachedStats();
		platform.Advance(1);
	}
	EXPECT_TRUE(platform.http.requests.empty());
}

TEST(StatisticsWire, LongUploadsAreZipped) {
	FakePlatform platform(Json{{"settings", {{"stats.host", "https://server"}}}});
	const Config config;
	Dispatcher dispatcher(platform, platform.loop, config);
	// The brackets of the list add two characters: 253 ones make 255, which go out as they are,
	// and 254 make 256, which are zipped.
	for (const int length : {255, 256}) {
		dispatcher.Send({std::string(length - 2, '1')}, [](Dispatcher::Outcome) {});
		platform.Advance(1);
		const HttpRequest& request = platform.http.requests.back();
		EXPECT_EQ(request.url, "https://server/mstat/report");
		EXPECT_EQ(request.headers.Get("Content-Type"), "json");
		const Bytes clear = Rc4(request.body, TestKey());
		if (length == 255)
			EXPECT_EQ(AsText(clear), "[" + std::string(253, '1') + "]");
		else
			EXPECT_EQ(AsText(clear).substr(0, 6), std::string("\0\0\1\0\x1f\x8b", 6));
	}
}
