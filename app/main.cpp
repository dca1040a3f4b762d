#include "app/options.h"
#include "engine/engine.h"
#include "game/ui/flow/game.h"
#include "platform/platform.h"
#include "server/local/local_server.h"

#include <iostream>
#include <malloc.h>

static void UseServer(Application& application, std::string url) {
	if (url.empty()) return;
	while (url.ends_with('/')) url.pop_back();
	Json& settings = application.content["settings"];
	settings["game.server"] = url + "/game/";
	settings["game.patch"] = url + "/patch";
	// It sells for pretend money, unless real money has a server.
	if (!settings.contains("pay.sandbox") && !settings.contains("pay.production"))
		settings["pay.sandbox"] = url;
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

	const auto data = options->data.empty() ? UserDataFolder() : options->data;
	std::optional<LocalServer> server;
	if (options->server.empty() && !options->battle) server.emplace(data / "server");
	DesktopPlatform platform(data);
	UseServer(platform.application, server ? server->Address() : options->server);
	Engine engine(platform, options->headless ? Display::Offscreen : Display::Window);
	Game game(engine);
	if (options->battle) engine.LoadScene("trial");
	platform.lifecycle.Start();
	const int result = Play(engine, *options);
	return WritePicture(engine, options->screenshot) ? result : 1;
}
