#pragma once

#include "platform/basics.h"
#include "platform/signal.h"

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>

struct WebBar {
	std::string title, button;
	std::filesystem::path picture; // behind both; a plain colour without one

	bool operator==(const WebBar&) const = default;
};

// What a page takes of the window: shares, from the upper left corner.
struct WebFrame {
	double x = 0, y = 0, width = 1, height = 1;

	bool operator==(const WebFrame&) const = default;
};

// One web page over the game. Everything is told on the main loop.
class WebView {
public:
	virtual ~WebView() = default;

	virtual void Load(const std::string& url, double silence = 30) = 0; // seconds until it gives up
	virtual void LoadHtml(const std::string& html) = 0;
	virtual void Stop() = 0;
	virtual void RunScript(const std::string& script) = 0;
	virtual std::string Title() const = 0; // the page's own
	virtual std::string Url() const = 0;

	// The page covers the game, under a bar with a title and a button; without either there is no bar. Not
	// shown before it is placed: 0 is where it belongs, -1 the same beyond the window's left edge.
	virtual void SetBar(const WebBar&) = 0;
	virtual void SetFrame(const WebFrame&) = 0;
	virtual void Place(double x) = 0;
	Signal<> buttonPressed;

	// Asked before every navigation, also to schemes that no browser knows; without it all are allowed.
	std::function<bool(const std::string& url)> shouldStart;
	Signal<> started, finished;
	// In httpErrorDomain, -999 for a cancelled load; else one of WebError.
	Signal<Error> failed;
};
inline constexpr const char* webErrorDomain = "WebKitErrorDomain";
namespace WebError {
enum Code { Refused = 102, Crashed = 1, NoEngine = 2 };
}

// A page as the player has it before him. Whoever draws the game draws this, too, and hands on what he does.
// Places and sizes are pixels of the picture, from its upper left corner.
class WebSurface {
public:
	virtual ~WebSurface() = default;

	WebBar bar;
	WebFrame frame;
	double x = -1; // as in WebView::Place
	bool isLoading = false, isGone = false;
	std::string trouble; // what is wrong, in one word; empty: nothing
	std::string words;   // of the page itself, when the trouble is that it "says" something

	struct Picture {
		const std::uint32_t* pixels; // blue in the lowest byte, all opaque; rows from the top
		int width, height;
		int top, bottom; // the rows that are new
	};
	virtual void Take(const std::function<void(const Picture&)>& take) = 0; // if there is something new
	virtual void Resize(int width, int height, double zoom) = 0;            // pixels to one of the page's own

	virtual void Click(double x, double y) = 0;
	virtual void Scroll(double x, double y, double right, double down) = 0;
	virtual void Type(const std::string& text) = 0;
	struct Key {
		std::string name; // as the X window system calls it: "Left", "Page_Up", "a"
		bool shift = false, control = false;
	};
	virtual void Press(const Key&) = 0;
	virtual void PressButton() = 0; // that of the bar
};

// Makes web views, where there is an engine for them.
class WebViews {
public:
	virtual ~WebViews() = default;
	virtual std::unique_ptr<WebView> Make() = 0;
	virtual void Forget() {}                   // all that pages have stored on this machine; none may be open
	Signal<std::shared_ptr<WebSurface>> shown; // once for each page
};
