// Shows web pages for the game, which starts it, talks to it through its third handle and draws what it
// shows.
#include "pages/page.h"

#include "platform/log.h"

#include <glib-unix.h>

#include <csignal>
#include <fcntl.h>
#include <filesystem>
#include <map>
#include <memory>
#include <poll.h>
#include <thread>
#include <unistd.h>

namespace {

constexpr int gameHandle = 3;

// The engine's processes belong to this one's group. When it has gone they store what pages left, and end;
// who doesn't is ended.
[[noreturn]] void End() {
	const pid_t group = getpid();
	if (fork() == 0) {
		setpgid(0, 0);
		for (int i = 0; i < 30 && kill(-group, 0) == 0; ++i) usleep(100'000);
		kill(-group, SIGKILL);
	}
	_exit(0);
}

// Whatever this program is doing, it doesn't outlive the game by more than a moment.
void EndWithGame() {
	std::thread([] {
		pollfd game{.fd = gameHandle, .events = POLLRDHUP};
		while (poll(&game, 1, -1) < 0) {}
		std::this_thread::sleep_for(std::chrono::seconds(5));
		kill(0, SIGKILL);
	}).detach();
}

// Pages are kept from the player's files by the engine's sandbox. Only root may go without, where the system
// lets nobody have one, as in most containers.
bool HasSandbox() {
	const char* const trial[] = {
		"bwrap", "--ro-bind", "/", "/", "--unshare-all", "--proc", "/proc", "--dev", "/dev", "true", nullptr};
	gint status = 1;
	const auto flags = GSpawnFlags(G_SPAWN_SEARCH_PATH | G_SPAWN_STDERR_TO_DEV_NULL);
	return g_spawn_sync(nullptr, const_cast<char**>(trial), nullptr, flags, nullptr, nullptr, nullptr,
			   nullptr, &status, nullptr) &&
		   status == 0;
}

class Program {
public:
	Program(const std::filesystem::path& storage, bool hasSandbox)
		: game(gameHandle),
		  data(webkit_website_data_manager_new("base-data-directory", (storage / "data").c_str(),
			  "base-cache-directory", (storage / "cache").c_str(), nullptr)),
		  context(webkit_web_context_new_with_website_data_manager(data)),
		  filters(webkit_user_content_filter_store_new((storage / "rules").c_str())) {
		webkit_website_data_manager_set_tls_errors_policy(data, WEBKIT_TLS_ERRORS_POLICY_FAIL);
		webkit_web_context_set_cache_model(context, WEBKIT_CACHE_MODEL_DOCUMENT_VIEWER);
		webkit_web_context_set_sandbox_enabled(context, hasSandbox);
		webkit_cookie_manager_set_persistent_storage(webkit_website_data_manager_get_cookie_manager(data),
			(storage / "cookies").c_str(), WEBKIT_COOKIE_PERSISTENT_STORAGE_SQLITE);
	}

	void Run() {
		const auto hear = [](gint, GIOCondition, gpointer program) -> gboolean {
			return static_cast<Program*>(program)->Hear();
		};
		g_unix_fd_add(gameHandle, GIOCondition(G_IO_IN | G_IO_HUP), hear, this);
		game.Send({{"is", "ready"}});
		gtk_main();
	}

private:
	bool Hear() {
		while (const auto packet = game.Receive()) {
			const std::string order = JsonText(packet->content, "do");
			const int number = int(JsonInteger(packet->content, "page"));
			auto& page = pages[number];
			if (!page) page = std::make_unique<Page>(host, number);
			if (order == "close")
				page->Close();
			else
				page->Do(order, packet->content, packet->file);
			if (packet->file >= 0) close(packet->file);
		}
		if (game.IsOpen()) return true;
		std::vector<Page*> open; // each may go at once
		for (const auto& [number, page] : pages) open.push_back(page.get());
		for (Page* page : open) page->Close();
		EndAfterLast();
		return false;
	}

	void Remove(int number) {
		pages.erase(number);
		EndAfterLast();
	}

	void EndAfterLast() {
		if (!game.IsOpen() && pages.empty()) End();
	}

	PageChannel game;
	WebKitWebsiteDataManager* data;
	WebKitWebContext* context;
	WebKitUserContentFilterStore* filters;
	std::map<int, std::unique_ptr<Page>> pages;
	const PageHost host{game, context, filters, [this](int number) { Remove(number); }};
};

} // namespace

int main(int count, char** arguments) {
	if (count != 2 || fcntl(gameHandle, F_SETFD, FD_CLOEXEC) != 0) {
		Log("This program shows web pages for the game, which starts it");
		return 2;
	}
	EndWithGame();
	setenv("GTK_IM_MODULE", "gtk-im-context-simple", true); // the game's window has composed what comes here
	setenv("NO_AT_BRIDGE", "1", true);
	// The game says how large a page is, whatever the desktop wants.
	setenv("GDK_SCALE", "1", true);
	unsetenv("GDK_DPI_SCALE");
	gdk_set_allowed_backends("x11,*"); // as the game's own window
	if (!gtk_init_check(nullptr, nullptr)) return 1;
	g_object_set(gtk_settings_get_default(), "gtk-xft-dpi", 96 * 1024, nullptr);
	const bool hasSandbox = HasSandbox();
	if (!hasSandbox && getuid() != 0) return 1;
	Program(arguments[1], hasSandbox).Run();
}
