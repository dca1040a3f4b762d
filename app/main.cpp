#include "app/options.h"
#include "app/show_screen.h"
#include "engine/engine.h"
#include "game/core/notification_manager.h"
#include "game/core/server_clock.h"
#include "game/game.h"
#include "platform/desktop_notifications.h"
#include "platform/desktop_reminders.h"
#include "platform/desktop_url_opens.h"
#include "platform/digest.h"
#include "platform/platform.h"
#include "server/local/local_server.h"

#include <iostream>
#include <malloc.h>

struct PassingFolder {
	const std::filesystem::path path = std::filesystem::temp_directory_path() / ("game-" + RandomHex(8));

	~PassingFolder() {
		std::error_code error;
		std::filesystem::remove_all(path, error);
	}
};

static void UseServer(Application& application, std::string url) {
	while (url.ends_with('/')) url.pop_back();
	Json& settings = application.content["settings"];
	settings["game.server"] = url.empty() ? "" : url + "/game/";
	settings["game.patch"] = url.empty() ? "" : url + "/patch";
	// It sells for pretend money, unless real money has a server.
	if (!url.empty() && !settings.contains("pay.sandbox") && !settings.contains("pay.production"))
		settings["pay.sandbox"] = url;
}

// The game's own server is there again soon after it ended, or tells what keeps it from running.
static void LookAfter(LocalServer& server, Application& application, Game& game) {
	const std::string before = server.Address();
	server.KeepAlive();
	game.windows.serverTrouble = server.Trouble();
	if (server.Address() == before) return;
	UseServer(application, server.Address());
	game.services.calls.SetServerBase(server.Address() + "/game/");
}

static int Play(Engine& engine, const Options& options) {
	if (!options.headless && !engine.IsShown()) return 1;
	const double seconds = options.headless && options.seconds == 0 ? 1 : options.seconds;
	Timer end;
	if (seconds > 0) end = engine.platform.loop.After(seconds, [&] { engine.platform.lifecycle.Quit(); });
	return engine.Run();
}

static bool WritePicture(Engine& engine, const std::filesystem::path& file) {
	if (file.empty()) return true;
	const auto picture = engine.Screenshot();
	if (!picture.empty() && WriteFile(file, picture)) return true;
	std::cerr << "The picture " << file.string() << " could not be written.\n";
	return false;
}

static int Remind(const std::filesystem::path& data) {
	const Application application(ResourceFolder() / "application.json");
	for (const std::string& text : DesktopReminders(application, data).TakeDue(Clock().Now()))
		NotifyDesktop(application.Info("CFBundleDisplayName"), text);
	return 0;
}

// They are due by the server's clock, and this machine's has to tell when that is.
static void LeaveReminders(const DesktopReminders& reminders) {
	const std::int64_t ahead = ServerClock::Instance().Ahead();
	std::vector<DesktopReminders::Reminder> left;
	for (const NotificationRecord& record : NotificationManager::Instance().Scheduled()) {
		const std::int64_t end = record.endTime == 0 ? 0 : record.endTime - ahead;
		left.push_back({record.text, record.fireTime - ahead, end});
	}
	reminders.Leave(left);
}

int main(int count, char** arguments) {
	std::string why;
	const auto options = ReadOptions({arguments, std::size_t(count)}, why);
	if (!options) {
		std::cerr << why << "; --help lists what there is\n";
		return 2;
	}
	if (options->help) {
		std::cout << Options::help_text;
		return 0;
	}

	// Pictures and sounds go back to the system when they are freed; the game would grow by the hour.
	mallopt(M_MMAP_THRESHOLD, 256 << 10);
	// What each frame needs for a moment stays: to give it back and ask again costs a fifth of a frame.
	mallopt(M_TRIM_THRESHOLD, 32 << 20);
	mallopt(M_TOP_PAD, 1 << 20);

	std::optional<PassingFolder> passing; // who looks at one screen leaves nothing behind
	if (options->screen && options->data.empty()) passing.emplace();
	const auto data = passing ? passing->path : options->data.empty() ? UserDataFolder() : options->data;
	if (!options->url.empty() && HandOverUrl(data, options->url)) return 0;
	if (!options->headless && !options->remind && CallToFront(data)) {
		std::cerr << "The game is open already; its window comes to the front.\n";
		return 0;
	}
	constexpr double lastOneEnds = 2; // seconds: it may have been killed a moment ago
	const FolderLock lock(data, options->remind ? 0 : lastOneEnds);
	if (options->remind) return lock.IsHeld() ? Remind(data) : 0;
	if (lock.IsTaken()) {
		const std::string text = "The game is already open, with the same player.";
		std::cerr << text << '\n';
		if (!options->headless) TellAtOnce(text);
		return 1;
	}
	RemoveUnfinished(data);
	std::optional<LocalServer> server;
	if (options->server.empty() && options->scene.empty()) {
		// Whoever looks at a screen has played for long; all others begin at the beginning.
		std::vector<std::string> player{"--new-players"};
		if (options->screen) player = {"--rich", std::to_string(options->cards)};
		server.emplace(data / "server", LocalServer::Program(), player);
	}
	DesktopPlatform platform(data);
	Engine engine(platform, options->headless ? Display::Offscreen : Display::Window);
	// It starts while the graphics driver does.
	if (server || !options->server.empty())
		UseServer(platform.application, server ? server->Address() : options->server);
	Game game(engine);
	if (server) game.windows.serverTrouble = server->Trouble();
	if (!options->scene.empty()) engine.LoadScene(options->scene);
	Timer care;
	if (server) care = platform.loop.Every(2, [&] { LookAfter(*server, platform.application, game); });
	const DesktopReminders reminders(platform.application, data);
	platform.workers.Run([reminders] { reminders.Forget(); });
	platform.lifecycle.Start();
	if (!options->url.empty()) platform.urls.Deliver(options->url);
	if (options->screen) {
		if (!ShowScreen(engine, options->screen)) return 1;
		if (!options->screenshot.empty()) return WritePicture(engine, options->screenshot) ? 0 : 1;
	}
	const int result = Play(engine, *options);
	if (!passing) LeaveReminders(reminders);
	return WritePicture(engine, options->screenshot) ? result : 1;
}
