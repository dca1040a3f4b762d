/*
 * Plays whole runs of the game against a loopback HTTP server. A child process records events and
 * dies by a signal, then a new start in the parent finds what was left in the same folder and
 * sends it. The folder is what ties the runs together, while the server notes names by command on
 * its own thread and guards them with a mutex. Results come through the game's loop, so the tests
 * keep turning it in real time until a condition holds or the time is up.
 */
#include "platform/thread.h"
#include "publisher/analytics/analytics_interface.h"
#include "tests/publisher/analytics/test_server.h"
#include "tests/temporary_folder.h"

#include <csignal>
#include <gmock/gmock.h>
#include <httplib.h>
#include <mutex>
#include <set>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace analytics;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

// The whole SDK with its own thread, real files and a server on this machine.

namespace {

namespace fs = std::filesystem;

class AnalyticsServer {
public:
	AnalyticsServer() {
		http.Post("/analytics/upload", [this](const httplib::Request& request, httplib::Response& response) {
			response.set_content(OnRequest(ReadRequest(AsBytes(request.body))), "application/octet-stream");
		});
		// The port is bound before the thread starts, so it is known when the constructor returns
		// and can go into the settings of a game.
		port = http.bind_to_any_port("127.0.0.1");
		thread = Thread("server", [this] { http.listen_after_bind(); });
	}
	~AnalyticsServer() {
		// Has to come before the join, since listen_after_bind returns only once the server is
		// stopped.
		http.stop();
		thread.Join();
	}

	// Returns a copy made under the lock, because the server's thread may add names while a test
	// is looking.
	std::vector<std::string> Events(int command) const {
		std::scoped_lock lock(mutex);
		const auto found = events.find(command);
		return found == events.end() ? std::vector<std::string>() : found->second;
	}
	std::vector<std::string> Crashes() const {
		std::scoped_lock lock(mutex);
		return crashes;
	}

	int port = 0;
	// Has to be filled in before a game connects, as the server's thread reads it for its answers.
	SpeedTargets targets;

private:
	struct CrashList {
		std::vector<Crash> crashes;
		void Fields(auto& field) { field(0, crashes); }
	};

	std::string OnRequest(const RequestPackage& package) {
		std::scoped_lock lock(mutex);
		const auto add = [&](ByteView list) {
			for (const Event& event : FromTlv<EventList>(list).events)
				events[package.command].push_back(event.name);
		};
		switch (package.command) {
		case 200: {
			CommonStrategy strategy;
			strategy.modules = {{EventModuleKey}, {SpeedModuleKey}, {CrashModuleKey}};
			return Answer(CommonAnswer, ToTlv(strategy));
		}
		// One answer can carry the strategies of several modules, each under its own key.
		case 204:
			return Answer(MixedAnswer,
				ToTlv(MixedPackage{{{EventAnswer, ToTlv(EventStrategy())}, {SpeedAnswer, ToTlv(targets)}}}));
		case 206:
			for (const Crash& crash : FromTlv<CrashList>(package.body).crashes)
				crashes.push_back(crash.exceptionType);
			break;
		// Stored events come inside a package shared by the modules, real-time ones as the whole
		// body. A package without an event part makes at throw.
		case 207: add(FromTlv<MixedPackage>(package.body).parts.at(EventModuleKey)); break;
		case 11: add(package.body); break;
		}
		return Answer();
	}

	httplib::Server http;
	Thread thread;
	mutable std::mutex mutex;
	std::map<int, std::vector<std::string>> events; // by the command that brought them
	std::vector<std::string> crashes;
};

// One start of the game.
struct Game {
	// The settings file has to exist before the platform is built, so Configure runs inside its
	// initialiser and hands back the folder.
	explicit Game(const TemporaryFolder& folder, const AnalyticsServer* server = nullptr)
		: platform(Configure(folder, server)) {
		sdk.emplace(platform);
		platform.lifecycle.Start();
	}
	static fs::path Configure(const TemporaryFolder& folder, const AnalyticsServer* server) {
		// Cellular, so that what is sent counts towards the day's limit.
		Json settings{{"network.kind", "cellular"}};
		if (server) settings["analytics.host"] = "127.0.0.1:" + std::to_string(server->port);
		WriteFile(folder.path / "settings.json", AsBytes(WriteJson({{"settings", settings}})));
		// The variable holds for the whole process, so each new game overwrites the one before.
		setenv("VANTREL_SETTINGS", (folder.path / "settings.json").c_str(), 1);
		return folder.path;
	}

	bool WaitUntil(const std::function<bool()>& isTrue) {
		// Gives up after 10'000 rounds of at least a millisecond, some ten seconds, so a condition
		// that never holds fails the test instead of hanging it.
		for (int i = 0; i < 10'000 && !isTrue(); ++i) {
			platform.loop.Turn();
			usleep(1000);
		}
		return isTrue();
	}
	void WaitForSdk() { // until it has done all it was told
		bool isDone = false;
		// Used as a marker: its callback comes when the SDK has worked through what was asked
		// before it.
		sdk->Crashes().UploadCrashes([&](bool) { isDone = true; });
		WaitUntil([&] { return isDone; });
	}
	void Record(int count) {
		for (int i = 0; i < count; ++i) {
			EXPECT_TRUE(sdk->OnUserAction({.name = "event " + std::to_string(i)}));
			// Waits after every tenth event, at 9, 19 and so on, so that the SDK's thread keeps up
			// with the recording.
			if (i % 10 == 9) WaitForSdk();
		}
	}

	DesktopPlatform platform;
	// Declared after the platform, so it is destroyed first and never outlives what it uses.
	std::optional<AnalyticsInterface> sdk;
};

// Plays without a server in a process of its own, which has to end by this signal.
void Die(const TemporaryFolder& folder, int signal, const std::function<void(Game&)>& play) {
	// Fork copies just the calling thread, so the tests start their server and their own game
	// after this has returned.
	const pid_t child = fork();
	if (child == 0) {
		const rlimit noCore{0, 0};
		setrlimit(RLIMIT_CORE, &noCore);
		for (const int own : {SIGSEGV, SIGABRT}) std::signal(own, SIG_DFL); // not a sanitizer's
		Game game(folder);
		game.sdk->EnableAnalyticsWithoutNetwork("user");
		// Enabling is finished on the SDK's thread, so recording is tried until it is accepted;
		// play can then rely on it.
		game.WaitUntil([&] { return game.sdk->OnUserAction({.name = "first"}); });
		play(game);
		// Reached when play did not kill the process. The child then ends without a signal, which
		// gives 0 below and fails the test, and it never runs on into the parent's tests.
		_exit(1);
	}
	int status = 0;
	waitpid(child, &status, 0);
	EXPECT_EQ(WIFSIGNALED(status) ? WTERMSIG(status) : 0, signal);
}

} // namespace

TEST(AnalyticsRoad, ReportsCrashesAtTheNextStart) {
	const TemporaryFolder folder;
	const struct {
		int signal;
		const char* type;
		void (*crash)();
	} cases[] = {
		{SIGSEGV, "SIGSEGV",
			[] {
				// Volatile on both sides keeps the compiler from dropping the write to address 16
				// or reasoning about it.
				volatile int* volatile nowhere = reinterpret_cast<int*>(16);
				*nowhere = 1;
			}},
		{SIGABRT, "std::runtime_error(SIGABRT)", [] { throw std::runtime_error("no such card"); }},
	};
	for (const auto& [signal, type, crash] : cases) {
		// The crash happens in a second thread of the child. The exception is caught by nobody
		// there, so it ends the process with SIGABRT.
		Die(folder, signal, [&](Game&) { Thread("some thread", crash).Join(); });
		const AnalyticsServer server;
		Game game(folder, &server);
		game.sdk->EnableAnalytics("user");
		EXPECT_TRUE(game.WaitUntil([&] { return !server.Crashes().empty(); }));
		EXPECT_THAT(server.Crashes(), ElementsAre(type));
		EXPECT_TRUE(game.sdk->Crashes().IsLastCloseByCrash());
		EXPECT_THAT(ReadTextFile(folder.path / "sdk/last-crash.log").value_or(""),
			HasSubstr("\nProcess: test_publisher_ ["));
	}
}

TEST(AnalyticsRoad, SendsOnceWhatWasStoredWhenTheGameWasKilled) {
	const TemporaryFolder folder;
	Die(folder, SIGKILL, [](Game& game) {
		game.Record(40);
		game.platform.lifecycle.Minimise();
		// SIGKILL leaves no chance to clean up, so everything has to be in the store before it is
		// sent.
		game.WaitForSdk();
		kill(getpid(), SIGKILL);
	});
	const AnalyticsServer server;
	// A second view of the same store, to see from outside when the events have left it.
	analytics::Store store(folder.path / "sdk", "anaRsp01");
	store.Register<Event>(EventType);
	const auto isOurs = [](const auto& event) { return event->name.starts_with("event "); };
	// The second start finds nothing more to send; if it did, the count of 40 below would be
	// exceeded.
	for (int start = 0; start < 2; ++start) {
		Game game(folder, &server);
		game.sdk->EnableAnalytics("user");
		EXPECT_TRUE(game.WaitUntil([&] { return game.sdk->GetSDKStatus() == Status::Answered; }));
		game.WaitForSdk();
		EXPECT_TRUE(game.WaitUntil([&] { return std::ranges::none_of(store.FindAll<Event>({}), isOurs); }));
	}
	auto events = server.Events(207);
	std::erase_if(events, [](const std::string& name) { return !name.starts_with("event "); });
	// Forty names, "event 0" to "event 39", and forty different ones: none lost and none sent
	// twice. The "first" of Die has been filtered out.
	EXPECT_EQ(events.size(), 40u);
	EXPECT_EQ(std::set(events.begin(), events.end()).size(), 40u);
}

TEST(AnalyticsRoad, SendsMeasuresAndKeepsTheDaysLimit) {
	const TemporaryFolder folder;
	AnalyticsServer server;
	// The server measures itself: the addresses and URLs to test are its own.
	server.targets.addresses = {{"127.0.0.1", server.port}};
	server.targets.urls = {"http://127.0.0.1:" + std::to_string(server.port) + "/"};
	Game game(folder, &server);
	game.sdk->SetRealTimeEventUploadMaxCount(5);
	game.sdk->EnableAnalytics("user");
	ASSERT_TRUE(game.WaitUntil([&] { return game.sdk->GetSDKStatus() == Status::Answered; }));
	game.WaitForSdk();
	for (int i = 0; i < 5; ++i) game.sdk->OnDirectUserAction({.name = "now"});
	EXPECT_TRUE(game.WaitUntil([&] { return server.Events(11).size() == 5; }));
	game.Record(60);
	// Stored events leave in batches, so the test does not wait for all 60.
	EXPECT_TRUE(game.WaitUntil([&] { return server.Events(207).size() > 40; }));
	EXPECT_GT(game.sdk->GetTodayUsedNetFlow(), 1000);

	EXPECT_TRUE(game.sdk->OnUserAction({.name = "still"}));
	// More than 1000 bytes are already used, but the limit shows its effect when traffic is next
	// counted. The five events cause that upload, and until it is counted events are still
	// accepted.
	game.sdk->SetDayMaxUpFlow(1000);
	for (int i = 0; i < 5; ++i) game.sdk->OnDirectUserAction({.name = "last"});
	EXPECT_TRUE(game.WaitUntil([&] { return !game.sdk->OnUserAction({.name = "too much"}); }));
}
