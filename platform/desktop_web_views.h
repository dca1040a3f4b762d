#pragma once

#include "platform/web_view.h"

#include <filesystem>
#include <map>

class Application;
class Loop;
class PageProgram;
class Workers;

// Web pages by a program of their own, which starts with the first and ends with the last: what happens to it
// costs the page, not the game.
class DesktopWebViews : public WebViews {
public:
	// The folder is for what pages store.
	DesktopWebViews(Loop&, Workers&, const Application&, std::filesystem::path storage);

	static std::filesystem::path Program();
	bool CanShow() const; // there are such a program and a display

	std::unique_ptr<WebView> Make() override;
	void Forget() override;

private:
	Loop& loop;
	Workers& workers;
	const Application& application;
	const std::filesystem::path storage;
	std::weak_ptr<PageProgram> program;
};

// What a page opened at this address may not load, as the engine reads it: on this machine's own servers and
// on the given one it reaches only the folder in which it lies.
std::string PageRules(const std::string& url, const std::string& server);
