/*
 * Turns the command line into settings, builds a server from them and lets the main thread sleep
 * until SIGINT or SIGTERM ends the program. Both signals are blocked before the server exists, so
 * that threads started later inherit the mask and the signal is left for sigwait. The exit code
 * tells the outcome: 0 for a normal end or --help, 1 for an exception, 2 for a wrong option.
 */
#include "platform/platform.h"
#include "server/server.h"

#include <cerrno>
#include <csignal>
#include <cstring>
#include <fmt/format.h>
#include <sys/prctl.h>
#include <sys/stat.h>
#include <unistd.h>

static constexpr const char* help = R"(The game's own server, for this machine only.

  server [--port N] [--data DIR] ...

  --port N          port to listen on (8620; 0: any free one)
  --data DIR        where players are kept (./server-data)
  --world DIR       monsters, floors and the other tables (those that came with the game)
  --bundles DIR     files to offer for download (DIR/bundles of the data folder)
  --new-players     unknown accounts begin with the tutorial
  --rich N          new players have come far, with N cards and much of everything
  --control         lets tests order faults; the key lies in control.key of the data folder
  --login           also shows the publisher's login page, for games with server/login.json as settings
  --with-parent     ends when the program that started it ends
)";

// The number is stored before its range is checked, so a refused one such as 65536 may already be
// in `port`; main leaves with 2 then.
static bool ReadPort(std::string_view text, int& port) {
	return ParseNumber(text, port) && port >= 0 && port <= 65535;
}

// In words for whoever plays: what is wrong with the folder says more than what the database makes of it.
static std::string ReasonOf(const std::exception& error, const std::filesystem::path& folder) {
	constexpr std::uintmax_t little = 256 << 10;
	std::error_code code;
	// Less than 262144 bytes counts as full. A query that failed says nothing about the disk, so
	// the next check decides.
	if (std::filesystem::space(folder, code).available < little && !code) return "The disk is full";
	if (access(folder.c_str(), W_OK | X_OK) == 0) return error.what();
	return fmt::format("The folder {} can't be written: {}", folder.string(), std::strerror(errno));
}

int main(int argc, char** argv) {
	Server::Settings settings;
	settings.port = 8620;
	settings.data = "server-data";
	settings.world = ResourceFolder() / "data";
	settings.application = Application(ResourceFolder() / "application.json");
	settings.key = settings.application.Setting("game.key", settings.key);

	bool withParent = false;
	for (int i = 1; i < argc; ++i) {
		const std::string_view option = argv[i];
		const char* value = i + 1 < argc ? argv[i + 1] : nullptr;
		if (option == "--new-players")
			settings.newPlayers = true;
		else if (option == "--control")
			settings.control = true;
		else if (option == "--login")
			settings.login = true;
		else if (option == "--with-parent")
			withParent = prctl(PR_SET_PDEATHSIG, SIGTERM) == 0;
		else if (option == "--help") {
			fmt::print("{}", help);
			return 0;
		} else if (!value || !(option == "--data" || option == "--world" || option == "--bundles" ||
								 (option == "--port" && ReadPort(value, settings.port)) ||
								 (option == "--rich" && ParseNumber(value, settings.richCards)))) {
			// A value that can't be used, such as --port 70000, ends here too, as does an option
			// that stands last without its value.
			fmt::print(stderr, "Unknown or incomplete option {}. --help lists them.\n", option);
			return 2;
		} else {
			if (option == "--data") settings.data = value;
			if (option == "--world") settings.world = value;
			if (option == "--bundles") settings.bundles = value;
			++i;
		}
	}
	// Done after the loop, so that --data counts wherever it stands: --data /x gives /x/bundles.
	if (settings.bundles.empty()) settings.bundles = settings.data / "bundles";

	sigset_t ending;
	sigemptyset(&ending);
	sigaddset(&ending, SIGINT);
	sigaddset(&ending, SIGTERM);
	pthread_sigmask(SIG_BLOCK, &ending, nullptr); // before any thread starts
	umask(077);                                   // what players entrust is the owner's business

	try {
		const Clock clock;
		const Server server(settings, clock);
		fmt::print("Listening on {}\n", server.Address());
		// Into a pipe the line would otherwise stay buffered while sigwait blocks, and whoever
		// reads the address there would go on waiting.
		std::fflush(stdout);
		int signal = 0;
		// A signal that came while the server was starting is still pending and ends the wait at
		// once.
		sigwait(&ending, &signal);
	} catch (const std::exception& error) {
		fmt::print(withParent ? stdout : stderr, "{}\n", ReasonOf(error, settings.data));
		return 1;
	}
	return 0;
}
