/*
 * Finds the folders the program works with and builds the services of the desktop platform. Parts
 * owns the services as members, and their order there decides what each can use while it is being
 * made. DesktopPlatform makes Parts first, binds the references of its base to it and then keeps
 * it. At the end, Parts stops network and workers and saves the preferences before its members are
 * destroyed.
 */
#include "platform/platform.h"

#include "platform/curl_http.h"
#include "platform/desktop.h"
#include "platform/desktop_url_opens.h"
#include "platform/desktop_web_views.h"
#include "platform/log.h"
#include "platform/memory_watch.h"
#include "platform/thread_pool.h"

#include <csignal>
#include <cstdlib>
#include <pwd.h>
#include <unistd.h>

namespace fs = std::filesystem;

// A relative XDG_DATA_HOME is ignored. Without it the folder lies under HOME, or, if that is unset
// or empty, under the home folder that the user database names.
fs::path UserDataFolder() {
	if (const char* data = std::getenv("XDG_DATA_HOME"); data && *data == '/')
		return fs::path(data) / "vantrel";
	const char* home = std::getenv("HOME");
	const passwd* user = home && *home ? nullptr : getpwuid(getuid());
	if (user) home = user->pw_dir;
	return fs::path(home ? home : ".") / ".local/share/vantrel";
}

fs::path ResourceFolder() {
	std::error_code error;
	const fs::path program = fs::read_symlink("/proc/self/exe", error).parent_path();
	// Climbs from the program's folder towards the root, so a program in /a/build/bin also finds
	// /a/assets. If the link can't be read, the path is empty, the loop is skipped and the result
	// is the relative "assets".
	for (fs::path folder = program; folder.has_relative_path(); folder = folder.parent_path()) {
		if (fs::exists(folder / "assets/application.json", error)) return folder / "assets";
	}
	return program / "assets";
}

static Folders MakeFolders(const fs::path& data) {
	Folders folders{ResourceFolder(), data / "documents", data / "sdk"};
	std::error_code error;
	fs::create_directories(folders.documents, error);
	// Runs only after a success, as a second call would overwrite the first error.
	if (!error) fs::create_directories(folders.sdk, error);
	if (error) Log("Nothing can be saved in " + data.string() + ": " + error.message());
	return folders;
}

// In the order in which they are made; what comes later goes first.
struct DesktopPlatform::Parts {
	// Making the folders comes before the stores, since sdkPreferences has its file in one of
	// them.
	explicit Parts(const fs::path& data)
		: folders(MakeFolders(data)), preferences(data / "preferences.json"),
		  sdkPreferences(data / "sdk/preferences.json"),
		  credentials(data / "credentials.json", Preferences::Reader::OwnerOnly),
		  identity(data / "identity.json", Preferences::Reader::OwnerOnly),
		  application(folders.resources / "application.json"),
		  network(application.Setting("network.kind", "auto")), device(application, identity, data),
		  urls(loop, application, data), pasteboards(data / "pasteboards"),
		  pages(loop, workers, application, data / "pages") {}
	~Parts() {
		http.Stop();    // or a worker might wait for an answer,
		network.Stop(); // or for a name server
		workers.Stop();
		// Comes after the stops, while the stores still exist.
		for (Preferences* store : {&preferences, &sdkPreferences, &credentials, &identity}) store->Save();
	}

	const SignalStack stack; // of the main thread; all others bring their own
	Clock clock;
	Loop loop{clock};
	Folders folders;
	Preferences preferences, sdkPreferences, credentials, identity;
	Application application;
	DesktopNetwork network;
	DesktopDevice device;
	Lifecycle lifecycle;
	MemoryWatch memory{loop, lifecycle};
	CrashCapture crash{folders.sdk};
	ThreadPool workers{clock};
	CurlHttp http{loop, clock, network};
	// Reads application and folders while it is being made, so both must stay above it.
	PretendStore store{loop, application.ListSetting("store.products"), folders.sdk / "store.json"};
	DesktopUrlOpens urls;
	Pasteboards pasteboards;
	DesktopWebViews pages;
};

// References can't be bound later, so the services must exist before the base is built: this hands
// finished Parts to the private constructor.
DesktopPlatform::DesktopPlatform(const fs::path& data) : DesktopPlatform(std::make_unique<Parts>(data)) {
	std::signal(SIGPIPE, SIG_IGN); // a peer that closes its connection must not end the game
}

DesktopPlatform::DesktopPlatform(std::unique_ptr<Parts> made)
	: Platform{made->clock, made->loop, made->workers, made->network, made->http, made->device,
		  made->application, made->lifecycle, made->crash, made->store, made->folders, made->urls,
		  made->pasteboards, made->preferences, made->sdkPreferences, made->credentials, made->identity,
		  made->pages.CanShow() ? &made->pages : nullptr},
	  parts(std::move(made)) {}

// Stands here because unique_ptr needs the complete Parts to delete it.
DesktopPlatform::~DesktopPlatform() = default;
