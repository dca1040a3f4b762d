#pragma once

#include "platform/basics.h"
#include "platform/signal.h"

#include <functional>
#include <memory>
#include <string>

// One web page over the game. Everything is told on the main loop.
class WebView {
public:
	virtual ~WebView() = default;

	virtual void Load(const std::string& url, double silence = 30) = 0; // seconds until it gives up
	virtual void Stop() = 0;
	virtual void RunScript(const std::string& script) = 0;
	virtual std::string Title() const = 0; // the page's own

	// The page covers the game, under a bar with a title and a button. Not shown before it is placed: 0 is
	// the whole window, -1 the same beyond its left edge.
	virtual void SetBar(const std::string& title, const std::string& button) = 0;
	virtual void Place(double x) = 0;
	Signal<> buttonPressed;

	// Asked before every navigation, also to schemes that no browser knows; without it all are allowed.
	std::function<bool(const std::string& url)> shouldStart;
	Signal<> started, finished;
	// In httpErrorDomain, -999 for a cancelled load; 102 in webErrorDomain after a refused navigation.
	Signal<Error> failed;
};
inline constexpr const char* webErrorDomain = "WebKitErrorDomain";

// Makes web views, where there is an engine for them.
class WebViews {
public:
	virtual ~WebViews() = default;
	virtual std::unique_ptr<WebView> Make() = 0;
};
