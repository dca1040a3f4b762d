#pragma once

#include "platform/application.h"
#include "platform/clock.h"
#include "platform/crash.h"
#include "platform/device.h"
#include "platform/files.h"
#include "platform/http.h"
#include "platform/lifecycle.h"
#include "platform/loop.h"
#include "platform/network.h"
#include "platform/pasteboard.h"
#include "platform/preferences.h"
#include "platform/queue.h"
#include "platform/store.h"
#include "platform/url_opens.h"
#include "platform/web_view.h"

#include <filesystem>
#include <memory>

// The machine under the game: one object per service, made first and handed down by reference.
struct Platform {
	Clock& clock;
	Loop& loop; // of the main thread; the engine turns it once a frame
	Workers& workers;
	Network& network;
	Http& http;
	Device& device;
	Application& application;
	Lifecycle& lifecycle;
	CrashCapture& crash;
	PurchaseStore& store;
	Folders& folders;
	UrlOpens& urls;
	Pasteboards& pasteboards;
	Preferences& preferences;    // the game's; emptied when the player starts over
	Preferences& sdkPreferences; // the publisher's
	Preferences& credentials;    // passwords and tokens, readable by the owner only; emptied with the game's
	Preferences& identity;       // what names this installation; made once, outlives every wipe
	WebViews* web = nullptr;     // none without an engine for web pages
	Loop* sdkLoop = nullptr;     // on which the publisher's SDKs work; without one each has its own thread
};

std::filesystem::path PicturesFolder(); // the player's own
std::filesystem::path UserDataFolder();
std::filesystem::path ResourceFolder(); // beside the program

class DesktopPlatform : public Platform {
public:
	explicit DesktopPlatform(const std::filesystem::path& data = UserDataFolder());
	~DesktopPlatform(); // saves all preferences

private:
	struct Parts;
	explicit DesktopPlatform(std::unique_ptr<Parts>);
	std::unique_ptr<Parts> parts;
};
