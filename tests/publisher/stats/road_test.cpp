/*
 * Checks across real processes, files and sockets that stored events survive a kill and arrive
 * once. A child process tracks events and kills itself; then several starts in the parent send
 * what it left to a local server, which refuses the first uploads.
 */
#include "platform/thread.h"
#include "publisher/stats/kpq.h"
#include "tests/publisher/stats/test_server.h"
#include "tests/temporary_folder.h"

#include <csignal>
#include <gmock/gmock.h>
#include <httplib.h>
#include <mutex>
#include <sys/wait.h>
#include <unistd.h>

using namespace stats;

// The whole SDK with its own thread, real files and a server on this machine.

namespace {

class StatisticsServer {
public:
	StatisticsServer() {
		http.Post("/mstat/report", [this](const httplib::Request& request, httplib::Response& response) {
			std::scoped_lock lock(mutex);
			// Counts down with each upload: with 2 the first two are refused, and the third finds
			// 0 and is read.
			if (refusals-- > 0) {
				response.status = 503;
				return;
			}
			for (const Json& event :
				ReadUpload(AsBytes(request.body), request.get_header_value("Content-Encoding"))) {
				if (event.contains("ei")) events.push_back(event["ei"]);
			}
		});
		// Binding comes before the thread, so the port is known as soon as the constructor ends.
		port = http.bind_to_any_port("127.0.0.1");
		thread = Thread("server", [this] { http.listen_after_bind(); });
	}
	~StatisticsServer() {
		// Stopping lets the listening thread return; without it Join() would wait for ever.
		http.stop();
		thread.Join();
	}
	std::vector<std::string> Events() const {
		std::scoped_lock lock(mutex);
		return events;
	}

	int port = 0;
	int refusals = 0; // of the next uploads

private:
	httplib::Server http;
	Thread thread;
	mutable std::mutex mutex;
	std::vector<std::string> events;
};

// One start of the game.
struct Game {
	Game(const std::filesystem::path& folder, int port)
		: platform((SetServer(folder, port), folder)), kpq(platform) {
		kpq.Configure([](Config& config) {
			config.reportStrategy = ReportStrategy::OnLaunch;
			config.smartReporting = config.autoExceptionCaught = false;
		});
	}
	static void SetServer(const std::filesystem::path& folder, int port) {
		const Json settings{{"stats.host", "127.0.0.1:" + std::to_string(port)}};
		WriteFile(folder / "settings.json", AsBytes(WriteJson({{"settings", settings}})));
		setenv("VANTREL_SETTINGS", (folder / "settings.json").c_str(), 1);
	}
	// Until the SDK has done all it was told.
	void Wait() {
		std::atomic<bool> isDone = false;
		// The flag is set behind the earlier calls, so their work is done by then.
		kpq.Configure([&](Config&) { isDone = true; });
		while (!isDone) usleep(1000);
	}

	DesktopPlatform platform;
	KPQ kpq;
};

} // namespace

TEST(StatisticsRoad, WhatWasStoredBeforeAKillIsSentOnce) {
	const TemporaryFolder folder;
	std::vector<std::string> names;
	for (int i = 0; i < 40; ++i) names.push_back("event " + std::to_string(i));
	// The server and its thread come after the fork, so the child has no copy of them.
	const pid_t child = fork();
	if (child == 0) {
		Game game(folder.path, 1);
		for (const std::string& name : names) game.kpq.TrackCustomEvent(name);
		game.Wait();
		// No destructor runs, so what is found later had been stored before.
		kill(getpid(), SIGKILL);
	}
	int status = 0;
	waitpid(child, &status, 0);
	ASSERT_TRUE(WIFSIGNALED(status));

	StatisticsServer server;
	server.refusals = 2;
	for (int start = 0; start < 4; ++start) {
		Game game(folder.path, server.port);
		game.kpq.StartWithAppkey("A");
		game.Wait();
		while (game.platform.http.IsBusy()) usleep(1000);
	}
	EXPECT_THAT(server.Events(), testing::ElementsAreArray(names));
}
