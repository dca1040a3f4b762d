#pragma once

#include "platform/thread.h"
#include "platform/url_opens.h"

#include <filesystem>
#include <vector>

class Application;
class Loop;

// Other applications as the desktop knows them. When this application has schemes of its own, the desktop
// starts it anew for each URL; that process hands the URL to the one that runs on the same folder. So does
// whoever starts it twice, with an empty one.
class DesktopUrlOpens : public UrlOpens {
public:
	DesktopUrlOpens(Loop&, const Application&, std::filesystem::path data);
	~DesktopUrlOpens();

	bool CanOpen(std::string_view url) const override;
	bool Open(const std::string& url) override;
	void Deliver(std::string url) override;

private:
	void Listen();
	void TakeFrom(int peer);
	void Raise(std::string url); // on the main loop, if this is still there

	Loop& loop;
	const std::filesystem::path data;
	std::vector<std::string> schemes; // in lower case
	int socket = -1;
	const std::shared_ptr<bool> alive = std::make_shared<bool>();
	Thread listener;
};

// True when a game that runs on this folder took the URL.
bool HandOverUrl(const std::filesystem::path& data, const std::string& url);
// The same for the wish to see its window.
bool CallToFront(const std::filesystem::path& data);
