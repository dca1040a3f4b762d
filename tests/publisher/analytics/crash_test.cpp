/*
 * Checks crash reporting from the record that a crashed run leaves behind to the report that the
 * server gets. A test plants such a record on a fake platform, starts the SDK and turns its loop
 * by hand, while the fake server decodes the packages and notes the crashes of that start. One
 * platform serves several starts in a row, so whatever the SDK keeps on it carries over from start
 * to start. Merging, retries and exclusions are read from what arrives at which start.
 */
#include "publisher/analytics/analytics_interface.h"
#include "tests/publisher/analytics/test_server.h"

#include <csignal>
#include <gmock/gmock.h>

using namespace analytics;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// Reads the body of command 206, whose field 0 is the list of crashes.
struct CrashList {
	std::vector<Crash> crashes;
	void Fields(auto& field) { field(0, crashes); }
};

struct UserInfo {
	std::string guid, program, imei, address;
	std::map<std::string, Bytes> values;
	void Fields(auto& field) {
		field(0, guid);
		field(1, program);
		field(2, imei);
		field(3, address);
		field(4, values);
	}
};

// A fault at the given offset of a library.
CrashRecord Fault(double time, std::uint64_t offset = 16) {
	CrashRecord record{
		.entries = 1, .signal = SIGSEGV, .code = SEGV_MAPERR, .address = 0, .time = time, .thread = 13};
	// The frame 0x10 lies in no image, so it has no line in the call stack. Threads 13 and 12 are
	// reported as 1 and 0, the reverse of their order here.
	record.threads = {{13, "worker", {0x7000'0000 + offset, 0x10, 0x5000'0100}}, {12, "game", {0x7000'0001}}};
	record.registers = {{"rip", 0x7000'0000 + offset}};
	record.images = {{"/games/gems", 0x5000'0000, 0x1000, std::string(32, 'a')},
		{"/lib/libcards.so", 0x7000'0000, 0x1000, std::string(32, 'b')}};
	CrashContext context;
	context.programPath = "/games/gems";
	context.userId = "who crashed";
	context.contact = "his mail";
	context.gatewayIp = "203.0.113.9";
	context.times.started = 1'380'000'000'000;
	// The context travels inside the record as text, so the next start learns the user, contact
	// and address of the run that crashed rather than its own.
	record.context = AsText(ToTlv(context));
	return record;
}

// Starts that follow a crash or not, and the crashes that the server got.
struct Game {
	Game() {
		CommonStrategy strategy;
		strategy.modules = {{CrashModuleKey}};
		// The strategy is captured by copy, since it is a local of this constructor and requests
		// come long after it has returned.
		platform.http.On("POST", testUrl, [=, this](const HttpRequest& request) -> FakeAnswer {
			const auto package = ReadRequest(request.body);
			if (package.command == 110) userInfo = FromTlv<UserInfo>(package.body);
			if (package.command == 206) {
				const auto list = FromTlv<CrashList>(package.body);
				received.insert(received.end(), list.crashes.begin(), list.crashes.end());
				// The crashes are noted before the answer is made, so received counts attempts,
				// refused ones too. The flag is read at each request and can be changed between
				// starts.
				return {.body = Answer(0, {}, refuses)};
			}
			return {.body = package.command == 200 ? Answer(CommonAnswer, ToTlv(strategy)) : Answer()};
		});
		Start(); // the first one remembers the version
	}
	void Start(
		std::optional<CrashRecord> last = {}, const std::function<void(AnalyticsInterface&)>& prepare = {}) {
		// Cleared first, so that received holds what this start alone brought.
		received.clear();
		// An empty record stands for a run that ended without a crash.
		platform.crash.last.Set(std::move(last));
		AnalyticsInterface sdk(platform);
		// Runs before the SDK is enabled, for settings that have to be in place when the first
		// upload is made.
		if (prepare) prepare(sdk);
		sdk.EnableAnalytics("user");
		// The turns have to be enough for the strategy query, its answer and the upload that
		// follows; a test expecting a crash fails if they are too few.
		for (int i = 0; i < 8; ++i) platform.Turn();
		wasCrash = sdk.Crashes().IsLastCloseByCrash();
	}

	FakePlatform platform{TestSettings()};
	std::vector<Crash> received;
	UserInfo userInfo;
	bool wasCrash = false, refuses = false;
};

// The text is copied into a string because the crash, passed by value, is gone once this returns.
std::string FileOf(Crash crash, const char* name) { return std::string(AsText(crash.File(name))); }

} // namespace

TEST(CrashReporter, SendsWhatEndedTheLastRun) {
	Game game;
	EXPECT_TRUE(game.platform.crash.isInstalled);
	EXPECT_FALSE(game.wasCrash);
	EXPECT_TRUE(game.userInfo.values.empty());

	const double now = game.platform.clock.now;
	game.Start(Fault(now));
	EXPECT_TRUE(game.wasCrash);
	{
		// This interface is never enabled, so the time and stack it tells come from what the start
		// before has kept.
		const AnalyticsInterface next(game.platform);
		EXPECT_EQ(next.Crashes().GetLastCrashTime(), now);
		EXPECT_THAT(next.Crashes().GetCrashStack(), HasSubstr("0  libcards.so"));
	}
	ASSERT_EQ(game.received.size(), 1u);
	const Crash& crash = game.received[0];
	EXPECT_EQ(crash.exceptionType + " " + crash.cause + " " + crash.address, "SIGSEGV SEGV_MAPERR 0x0");
	// The record counts in seconds, the report in milliseconds.
	EXPECT_EQ(crash.time, std::int64_t(now * 1000));
	EXPECT_EQ(crash.program.name + " " + crash.libraries.at(0).name, "gems libcards.so");
	// Frames keep their numbers when one is left out, so 2 follows 0. The last figure is the
	// distance from the start of the image: 0x50000100 - 0x50000000 = 256.
	EXPECT_EQ(crash.callStack, "0  libcards.so                    0x70000010 0x70000000 + 16\n"
							   "2  gems                           0x50000100 0x50000000 + 256\n");
	EXPECT_EQ(crash.thread, "1");
	EXPECT_EQ(crash.contact.all, "who%20crashed;nil%23his%20mail");
	EXPECT_THAT(crash.memo, HasSubstr("_203.0.113.9_"));
	const std::string log = FileOf(crash, "crash.log");
	EXPECT_THAT(log, HasSubstr("Exception Type: SIGSEGV\nException Codes: SEGV_MAPERR at 0x0\n"));
	EXPECT_THAT(log, HasSubstr("\nThread 0 Name : game\nThread 0:\n0  libcards.so"));
	EXPECT_EQ(ReadTextFile(game.platform.folders.sdk / "last-crash.log"), log);
	game.Start(); // once is enough
	EXPECT_TRUE(game.received.empty());
	EXPECT_FALSE(game.wasCrash);
}

TEST(CrashReporter, TellsExceptionsByTheirText) {
	Game game;
	CrashRecord record = Fault(game.platform.clock.now);
	record.signal = SIGABRT;
	record.code = -6;
	record.exceptionType = "std::runtime_error";
	record.exceptionText = "no such card";
	record.exceptionFrames = {0x7000'0020};
	game.Start(record);
	// An exception's type goes before the signal and its text replaces the signal's code as the
	// cause. The stack comes from exceptionFrames too: 0x70000020 gives + 32, where the thread's
	// own frame would give + 16.
	EXPECT_EQ(game.received.at(0).exceptionType, "std::runtime_error(SIGABRT)");
	EXPECT_EQ(game.received.at(0).cause, "no such card");
	EXPECT_EQ(
		game.received.at(0).callStack, "0  libcards.so                    0x70000020 0x70000000 + 32\n");
	EXPECT_THAT(FileOf(game.received[0], "crash.log"),
		HasSubstr("\nLast Exception Backtrace :\n0  libcards.so                    0x70000020"));
	EXPECT_EQ(AsText(game.userInfo.values["CrashCount"]), "1");
}

TEST(CrashReporter, MergesRepetitions) {
	Game game;
	const double now = game.platform.clock.now;
	game.Start(Fault(now));
	game.Start(Fault(now + 1)); // the same, so it waits for tomorrow
	// Another offset makes another crash, so this one is sent at once. It is the single crash
	// counted below, as received was cleared.
	game.Start(Fault(now + 2, 32));
	EXPECT_EQ(game.received.size(), 1u);
	game.platform.clock.now = game.platform.clock.NextMidnight() + 100;
	game.Start();
	ASSERT_EQ(game.received.size(), 1u);
	// The report sent after midnight counts both times, though the first was already sent. The
	// second came one second later, hence the 1000 milliseconds between the two times in the log.
	EXPECT_EQ(game.received[0].count, 2);
	const auto time = std::int64_t(now * 1000);
	EXPECT_EQ(FileOf(game.received[0], "crash_times.log"),
		std::to_string(time) + ";" + std::to_string(time + 1000));
	game.Start();
	EXPECT_TRUE(game.received.empty());
}

TEST(CrashReporter, KeepsUnsentCrashesForLater) {
	Game game;
	const double now = game.platform.clock.now;
	game.platform.network.kind = NetworkKind::None;
	game.Start(Fault(now));
	game.Start(Fault(now + 1)); // a repetition of one that was never sent
	game.platform.network.kind = NetworkKind::WiFi;
	game.refuses = true;
	// Without cleaning before the upload, the crash stays in the store until the server accepts
	// it. The refused attempt thus leaves it for the next start, which sends it again.
	game.Start({}, [](AnalyticsInterface& sdk) { sdk.Crashes().SetCleanBeforeUpload(false); });
	EXPECT_EQ(game.received.size(), 1u);
	game.refuses = false;
	game.Start();
	EXPECT_EQ(game.received.size(), 1u);

	game.platform.network.kind = NetworkKind::None;
	// Twelve offsets from 100 to 111 make twelve different crashes, so none are merged. Ten of
	// them arrive at the next start.
	for (int i = 0; i < 12; ++i) game.Start(Fault(now + 2 + i, std::uint64_t(100 + i)));
	game.platform.network.kind = NetworkKind::WiFi;
	game.Start();
	EXPECT_EQ(game.received.size(), 10u);
}

TEST(CrashReporter, LeavesOutWhatTheHostExcludes) {
	Game game;
	const auto fault = [&](bool keeps) {
		CrashRecord record = Fault(game.platform.clock.now);
		CrashContext context;
		context.excludedImages = {"libcards.so"};
		context.keepsExcluded = keeps;
		context.attachedLog = "the last words";
		// Replaces the context that Fault has written, so user, contact and address are not set
		// here.
		record.context = AsText(ToTlv(context));
		return record;
	};
	game.Start(fault(false));
	EXPECT_TRUE(game.received.empty());
	game.Start(fault(true));
	ASSERT_EQ(game.received.size(), 1u);
	// A crash in an excluded library can be kept and sent, and the run still does not count as
	// closed by a crash.
	EXPECT_FALSE(game.wasCrash);
	EXPECT_EQ(FileOf(game.received[0], "crash_attach.log"), "the last words");
}
