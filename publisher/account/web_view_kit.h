#pragma once

#include "platform/platform.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace account {

struct WebViewEvents {
	std::function<bool(const std::string& url)> shouldStart;      // without it every page may load
	std::function<void(std::optional<Error>)> didFinish;          // once per window, with its last failure
	std::function<void(const Error&)> contentError, networkError; // the window stays up
};

// A web page that slides in over the game. Only one at a time, and only where there is an engine for web
// pages.
class KZWebViewKit {
public:
	explicit KZWebViewKit(Platform& platform) : platform(platform) {}
	~KZWebViewKit();
	KZWebViewKit(const KZWebViewKit&) = delete;

	// Without a title the page's own is shown. False where no page can be shown.
	bool Open(const std::string& url, std::optional<std::string> title, WebViewEvents);
	bool LoadURL(
		const std::string& url, std::optional<std::string> title, WebViewEvents); // in the open window
	// The same without a window: the caller says where it lies, and places it. Null where no page can be
	// shown.
	std::shared_ptr<WebView> GetViewController(
		const std::string& url, std::optional<std::string> title, WebViewEvents);
	void RunScript(const std::string& script);
	void DoClose(); // slides out; until then it counts as closing
	bool IsOpen() const { return view != nullptr; }
	bool HasShown() const { return hasShown; } // something, since it was opened

private:
	void Watch();
	void OnFailed(const Error&);
	void SetTitle(const std::string&);
	void Slide(double from, double to, double seconds, Fn then);
	void ReportClose();
	void CloseWindow();

	Platform& platform;
	std::shared_ptr<WebView> view;
	std::optional<std::string> title;
	std::shared_ptr<const WebViewEvents> events; // until the close was told
	std::optional<Error> lastError;
	std::shared_ptr<bool> window; // as long as the view's questions are answered
	bool isClosing = false, hasWindow = false, hasShown = false;
	std::vector<Connection> connections;
	Timer slide;
};

} // namespace account
