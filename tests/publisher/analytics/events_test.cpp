/*
 * Drives event recording through the core, the event module and the traffic meter on a fake
 * platform whose clock and loop the tests move. An Sdk is one run of the game on a platform that
 * outlives it, so a later one finds what an earlier one stored. Events wait in the store or go out
 * soon as command 11, and what the server refuses falls back to the store. A Server has to be set
 * up before the Sdk, whose constructor already turns the loop. The traffic tests feed in byte
 * counts and watch when recording stops.
 */
#include "publisher/analytics/analytics.h"
#include "publisher/analytics/event_module.h"
#include "publisher/analytics/traffic_meter.h"
#include "tests/publisher/analytics/test_server.h"

#include <gmock/gmock.h>

using namespace analytics;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

CommonStrategy EventsOnly() {
	CommonStrategy strategy;
	strategy.modules = {{EventModuleKey}};
	return strategy;
}

Json GameSettings() {
	Json settings = TestSettings();
	settings["info"] = {{"CFBundleVersion", "1.0"}, {"CHANNEL_KESTRO", "ch 1"}};
	return settings;
}

// An SDK that records events; the server's answers can be changed.
struct Sdk {
	explicit Sdk(FakePlatform& platform, WorkType type = WorkType::Uploads)
		: platform(platform), core(platform) {
		events.isWanted = true;
		// A platform that has seen requests is in a later start. Its first query is put off, so
		// that a test can look at the store before an answer sets uploads going.
		if (!platform.http.requests.empty()) core.options.firstQueryDelay = 100;
		core.Enable(type, "user 1", "", {&events});
		platform.lifecycle.Start();
		Settle();
	}
	// The core is stopped while the event module and the meter still exist; as members they are
	// destroyed after this body.
	~Sdk() { core.Stop(); }

	void Settle() {
		for (int i = 0; i < 4; ++i) platform.Turn();
	}
	bool Record(const char* name, Delivery delivery, Params params = {}, Folding folding = Folding::Single) {
		// The elapse and size are the same for each event; the result tells whether the module
		// took it.
		return events.Record(
			{.name = name, .elapse = 5, .size = 7, .params = std::move(params)}, delivery, folding);
	}
	std::vector<std::string> Stored() {
		std::vector<std::string> names;
		// Ids from 1 up belong to ordinary events. The meter keeps its running counts in rows with
		// negative ids, which would otherwise show up among the names.
		for (const auto& event : core.store.FindAll<Event>({.id = Query::Range{.least = 1}}))
			names.push_back(event->name);
		return names;
	}

	FakePlatform& platform;
	Analytics core;
	// The order of these members matters: events refers to core, and traffic to both, so they have
	// to be built after what they use and destroyed before it.
	EventModule events{core};
	TrafficMeter traffic{core, events};
};

// Every request that carried real-time events, with their names.
struct Server {
	explicit Server(FakePlatform& platform) {
		platform.http.On("POST", testUrl, [this](const HttpRequest& request) -> FakeAnswer {
			const auto package = ReadRequest(request.body);
			if (package.command == 200) return {.body = Answer(CommonAnswer, ToTlv(EventsOnly()))};
			if (package.command != 11) return {.body = Answer()};
			std::string names;
			// One string for each package, with a blank after every name, so a test sees both the
			// order of the events and how they were split into packages.
			for (const Event& event : FromTlv<EventList>(package.body).events) names += event.name + " ";
			received.push_back(names);
			// The names are noted before the refusal, so a refused package shows up in received as
			// well.
			return {.body = Answer(0, {}, refuses)};
		});
	}
	std::vector<std::string> received;
	bool refuses = false;
};

} // namespace

TEST(Event, TellsItsParametersAsOneText) {
	Facts facts{.appVersion = "1.0", .channel = "ch1", .networkName = "WiFi"};
	const auto text = [&](Params params) {
		return Event({.name = "e", .params = std::move(params)}, facts, 0).value;
	};
	EXPECT_EQ(text({}), "A8=10000&A19=WiFi&A23=ch1&prod_ver=1.0&");
	// A parameter with the name of a fact takes its place: A19 and prod_ver vanish from the facts,
	// which come first, and appear among the parameters with the new values.
	EXPECT_EQ(text({{"A19", "no & blank"}, {"n", std::int64_t(3)}, {"prod_ver", 2.5}}),
		"A8=10000&A23=ch1&A19=no%20&%20blank&n=3&prod_ver=2.5&");
}

TEST(Event, StandsForOthersOfItsName) {
	const Facts facts;
	const auto event = [&](bool isSucceeded, Params params) {
		Event made({.name = "e", .isSucceeded = isSucceeded, .elapse = 10, .size = 100}, facts, 1000);
		// Turns a plain event into one that can take in others of its name; without this TakeIn
		// refuses, as the end of the test shows.
		made.StandForAll(std::move(params), facts);
		return made;
	};
	Event held = event(true, {{"count", std::int64_t(2)}, {"word", "a"}});
	EXPECT_TRUE(held.TakeIn(
		event(false, {{"count", std::int64_t(3)}, {"word", "b"}, {"new", std::int64_t(1)}}), facts));
	// Numbers are added, 2 + 3 = 5, a new parameter is taken over, and a text keeps the first
	// value. The elapse of 10 and the size of 100 appear twice, not added up to 20 and 200, while
	// the size of the event itself does become 200.
	EXPECT_EQ(held.value,
		"A8=10000&count=5&new=1&plvEC=2&plvFC=1&plvFE=10&plvFS=100&plvTE=10&plvTS=100&plvUT=1000&"
		"word=a&");
	EXPECT_EQ(held.size, 200);
	Event plain({.name = "e"}, facts, 0);
	EXPECT_FALSE(plain.TakeIn(event(true, {}), facts));
}

TEST(EventModule, SendsRealTimeEventsSoon) {
	FakePlatform platform(GameSettings());
	Server server(platform);
	Sdk sdk(platform);
	EXPECT_TRUE(sdk.Record("one", Delivery::RealTime));
	EXPECT_FALSE(sdk.Record("", Delivery::RealTime));
	EXPECT_TRUE(sdk.Record("two", Delivery::RealTime, {}, Folding::ByName));
	EXPECT_TRUE(sdk.Record("two", Delivery::RealTime, {}, Folding::ByName));
	// Moves past a minute, after which the waiting events leave in one package. The two records
	// folded by name appear in it as a single event.
	platform.Advance(61);
	EXPECT_THAT(server.received, ElementsAre("one two plv_applaunched "));

	server.received.clear();
	server.refuses = true;
	sdk.events.realTime.SetHostCount(51);
	sdk.events.realTime.SetHostCount(5);
	// With a count of 5, the fifth event sends the package without the clock being advanced.
	for (int i = 0; i < 5; ++i) sdk.Record("x", Delivery::RealTime);
	sdk.Settle();
	EXPECT_THAT(server.received, ElementsAre("x x x x x "));
	EXPECT_EQ(sdk.Stored().size(), 5u); // refused, so they travel with the stored ones
}

TEST(EventModule, StoresWhatIsLeftWhenTheGameIsLeft) {
	FakePlatform platform(GameSettings());
	Server server(platform);
	{
		Sdk sdk(platform);
		sdk.Record("stored", Delivery::Stored);
		sdk.Record("real time", Delivery::RealTime);
		platform.lifecycle.Minimise();
		sdk.Settle();
		// The list is not in the order of recording: "stored" was recorded first but stands last.
		// Leaving the game has moved the waiting real-time event into the store instead of sending
		// it.
		EXPECT_THAT(sdk.Stored(), ElementsAre("real time", "plv_appexited", "stored"));
		// Sets the clock directly, so the 70 seconds pass in one step; the core tells them as
		// 70'000 milliseconds.
		platform.clock.now += 70;
		platform.lifecycle.Restore();
		sdk.Settle();
		EXPECT_EQ(sdk.core.times.inBackground, 70'000);
		platform.Advance(61);
		// The return after 70 seconds counts as a launch too, so two of them share a package. The
		// event "real time" is missing because it is in the store by now.
		EXPECT_THAT(server.received, ElementsAre("plv_applaunched plv_applaunched "));
		// No turn of the loop follows, so it is the stop in the destructor that has to write this
		// event.
		sdk.Record("unfinished", Delivery::Stored);
	}
	Sdk next(platform);
	EXPECT_THAT(next.Stored(), ElementsAre("real time", "plv_appexited", "stored", "unfinished"));
}

TEST(EventModule, KeepsWhatWouldLeaveTheStoreAsTheGameEnds) {
	FakePlatform platform(GameSettings());
	Server server(platform);
	{
		Sdk sdk(platform);
		// Lets rows leave the store when their upload starts rather than when it succeeds, which
		// is why a run that ends meanwhile has to put them back.
		sdk.core.uploader.isCleanFirst = true;
		for (int i = 0; i < 20; ++i) sdk.Record("stored", Delivery::Stored);
		sdk.Settle();
		// From here the answers take 5 seconds. The run ends before they come, with the real-time
		// events still under way.
		platform.http.On("POST", testUrl, {.delay = 5});
		for (int i = 0; i < 10; ++i) sdk.Record("under way", Delivery::RealTime);
		sdk.Settle();
	}
	// The 20 stored events and the 10 that were under way are all there at the next start.
	EXPECT_EQ(Sdk(platform).Stored().size(), 30u);
}

TEST(EventModule, ReportsUseEveryHour) {
	FakePlatform platform(GameSettings());
	Server server(platform);
	Sdk sdk(platform);
	// One hour for the event on use to be made and 61 seconds more for the package that carries
	// it. The launch has long gone out in a package of its own.
	platform.Advance(3600 + 61);
	EXPECT_THAT(server.received, ElementsAre("plv_applaunched ", "plv_useInfoEvent "));
}

TEST(EventModule, FollowsHostAndServer) {
	FakePlatform platform(GameSettings());
	Server server(platform);
	Sdk sdk(platform);
	EventStrategy strategy;
	strategy.packageSize = 30;
	strategy.realTimeCount = 6;
	// Hands the strategy over as if the server had answered. It takes effect at once, so the sixth
	// event sends the package, and it is kept in the store too.
	sdk.core.strategies.Apply({.command = EventAnswer, .body = ToTlv(strategy)}, StrategyQuery::Events);
	for (int i = 0; i < 6; ++i) sdk.Record("x", Delivery::RealTime);
	sdk.Settle();
	EXPECT_EQ(server.received.size(), 1u);
	EXPECT_EQ(sdk.core.store.FindOnly<EventStrategy>(EventStrategyType)->packageSize, 30);

	sdk.events.isWanted = false;
	// Tells whether something has changed: the first call switches recording off, the second finds
	// it off already.
	EXPECT_TRUE(sdk.events.CheckAndEnable());
	EXPECT_FALSE(sdk.events.CheckAndEnable());
	EXPECT_FALSE(sdk.Record("off", Delivery::Stored));
}

TEST(EventModule, LeavesEventsToTheHost) {
	FakePlatform platform;
	Sdk sdk(platform, WorkType::HostUploads);
	for (int i = 0; i < 10; ++i) sdk.Record("x", Delivery::RealTime);
	sdk.Settle();
	// Nobody was there to fetch these events, so all ten real-time ones ended up in the store.
	EXPECT_EQ(sdk.Stored().size(), 10u);

	int calls = 0;
	sdk.events.realTime.notifyHost = [&] { ++calls; };
	sdk.Record("y", Delivery::RealTime);
	platform.Advance(61);
	EXPECT_EQ(calls, 1);
	Result<Bytes> packet;
	sdk.events.realTime.GetUploadData(true, [&](Result<Bytes> result) { packet = std::move(result); });
	// The host says that its upload has failed, so the event it was given goes to the store: 10 +
	// 1 = 11. Reporting success would let it go.
	sdk.events.realTime.UploadFinishWithResult(false);
	sdk.Settle();
	EXPECT_EQ(FromTlv<EventList>(ReadRequest(*packet.value).body).events.at(0).name, "y");
	EXPECT_EQ(sdk.Stored().size(), 11u);
}

TEST(TrafficMeter, TellsOfEveryRequestOnce) {
	FakePlatform platform(GameSettings());
	int told = 0;
	const auto add = [&](const Event& event) {
		constexpr std::string_view count = "timescounted=";
		if (event.name == "plv_upload_wifi_consumed")
			told += std::stoi(event.value.substr(event.value.find(count) + count.size()));
	};
	platform.http.On("POST", testUrl, [&](const HttpRequest& request) -> FakeAnswer {
		const auto package = ReadRequest(request.body);
		if (package.command == 200) return {.body = Answer(CommonAnswer, ToTlv(EventsOnly()))};
		if (package.command != 207) return {.body = Answer()};
		const auto events = FromTlv<MixedPackage>(package.body).parts.at(EventModuleKey);
		std::ranges::for_each(FromTlv<EventList>(events).events, add);
		return {.body = Answer(), .delay = 2}; // others come and go meanwhile
	});
	for (int start = 0; start < 25; ++start) {
		Sdk sdk(platform);
		platform.Advance(1);
		// Asked for by hand, because starts after the first put off their own query beyond the 11
		// seconds of this loop.
		sdk.core.strategies.AskForCommon();
		platform.Advance(10);
	}
	analytics::Store store(platform.folders.sdk, "anaRsp01");
	store.Register<Event>(EventType);
	// The empty query has no range of ids, so it also finds the counts still held in rows with
	// negative ids. Without them the requests not yet reported would be missing from the sum.
	for (const auto& event : store.FindAll<Event>({})) add(*event);
	// The counts delivered and those left over add up to the number of requests; a lost one or one
	// told twice would break this.
	EXPECT_EQ(told, int(platform.http.requests.size()));
}

TEST(TrafficMeter, StopsEventsForTheDay) {
	FakePlatform platform(GameSettings());
	// Traffic has to be cellular here, since bytes sent over WiFi do not count towards the day's
	// limit.
	platform.network.kind = NetworkKind::Cellular;
	Server server(platform);
	{
		Sdk sdk(platform);
		sdk.traffic.SetDayLimit(5000);
		const std::int64_t first = sdk.traffic.Sent(Period::Day);
		EXPECT_GT(first, 430); // the strategy query
		// 9000 bytes are far over the limit of 5000, but they went over WiFi and recording goes
		// on.
		sdk.traffic.Count({.isWiFi = true, .sent = 9000, .received = 1, .time = 1});
		EXPECT_TRUE(sdk.Record("still", Delivery::Stored));
		// Without isWiFi this counts as cellular, and together with the strategy query it passes
		// the 5000.
		sdk.traffic.Count({.sent = 5000, .received = 1, .time = 1});
		EXPECT_EQ(sdk.traffic.Sent(Period::Month), first + 5000);
		EXPECT_FALSE(sdk.Record("no more", Delivery::Stored));
		// Finds the meter's own rows, one for each kind of network. They are updated in place: the
		// second holds the sum of the query and the 5000 bytes.
		const auto rows = sdk.core.store.FindAll<Event>({.id = Query::Range{.most = -1}});
		ASSERT_EQ(rows.size(), 2u);
		EXPECT_EQ(rows[0]->name, "plv_upload_wifi_consumed");
		EXPECT_THAT(rows[1]->value, HasSubstr("&upconsumed=" + std::to_string(first + 5000)));
	}
	Sdk next(platform);
	next.traffic.SetDayLimit(100);
	// Ten bytes alone are under the limit of 100. Recording stops because the bytes of the run
	// before belong to the same day.
	next.traffic.Count({.sent = 10, .received = 1, .time = 1});
	EXPECT_THAT(next.Stored(), testing::Contains("plv_upload_nowifi_consumed")); // of the run before
	EXPECT_FALSE(next.Record("no more", Delivery::Stored));
	// The day's sum starts anew after midnight, and recording resumes with no call to the meter in
	// between.
	platform.clock.now = platform.clock.NextMidnight() + 1;
	EXPECT_TRUE(next.Record("again", Delivery::Stored));
	EXPECT_EQ(next.traffic.Sent(Period::Day), 0);
}

TEST(TrafficMeter, AsksTheHostBeforeItStopsEventsAgain) {
	FakePlatform platform(GameSettings());
	platform.network.kind = NetworkKind::Cellular;
	Server server(platform);
	// A run of its own, over at the end of this statement, leaves 3 MiB of cellular traffic for
	// the starts below.
	Sdk(platform).traffic.Count({.sent = 3 << 20, .received = 1, .time = 1});
	const struct {
		bool isOn;
		int limit;
		bool records;
	} cases[] = {{true, 2 << 20, false}, {true, 9 << 20, true}, {false, 2 << 20, true}};
	for (const auto& [isOn, limit, records] : cases) {
		Sdk sdk(platform);
		sdk.traffic.isOn = isOn;
		sdk.traffic.SetDayLimit(limit);
		// One byte over WiFi makes the meter look at the limit again without adding to the
		// cellular sum.
		sdk.traffic.Count({.isWiFi = true, .sent = 1, .received = 1, .time = 1});
		EXPECT_EQ(sdk.Record("more", Delivery::Stored), records) << isOn << " " << limit;
	}
}
