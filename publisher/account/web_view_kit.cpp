#include "publisher/account/web_view_kit.h"

#include "publisher/account/tools.h"

#include <algorithm>

namespace account {

KZWebViewKit::~KZWebViewKit() {
	events.reset();
	CloseWindow();
}

bool KZWebViewKit::Open(const std::string& url, std::optional<std::string> newTitle, WebViewEvents wanted) {
	hasWindow = bool(GetViewController(url, std::move(newTitle), std::move(wanted)));
	if (hasWindow) Slide(-1, 0, 0.2, {});
	return hasWindow;
}

std::shared_ptr<WebView> KZWebViewKit::GetViewController(
	const std::string& url, std::optional<std::string> newTitle, WebViewEvents wanted) {
	CloseWindow();
	if (!platform.web) return nullptr;
	view = platform.web->Make();
	hasWindow = hasShown = false;
	title = std::move(newTitle);
	events = std::make_shared<WebViewEvents>(std::move(wanted));
	Watch();
	SetTitle(title.value_or(""));
	view->Load(url);
	return view;
}

bool KZWebViewKit::LoadURL(
	const std::string& url, std::optional<std::string> newTitle, WebViewEvents wanted) {
	if (!view || isClosing) return Open(url, std::move(newTitle), std::move(wanted));
	title = std::move(newTitle);
	events = std::make_shared<WebViewEvents>(std::move(wanted));
	SetTitle(title.value_or(""));
	view->Load(url);
	return true;
}

void KZWebViewKit::Watch() {
	window = std::make_shared<bool>();
	view->shouldStart = [this, window = std::weak_ptr(window)](const std::string& url) {
		const auto told = window.expired() ? nullptr : events;
		return told && (!told->shouldStart || told->shouldStart(url));
	};
	connections.push_back(view->finished.Connect([this] {
		hasShown = true;
		if (!title) SetTitle(view->Title());
	}));
	connections.push_back(view->failed.Connect([this](const Error& error) { OnFailed(error); }));
	connections.push_back(view->buttonPressed.Connect([this] {
		ReportClose();
		DoClose();
	}));
}

void KZWebViewKit::OnFailed(const Error& error) {
	constexpr int cancelled = -999;
	lastError = error;
	const auto told = events;
	if (!told || (error.domain == webErrorDomain && error.code == WebError::Refused)) return;
	const bool isContent = error.domain == httpErrorDomain && error.code == cancelled;
	if (const auto& tell = isContent ? told->contentError : told->networkError) tell(error);
}

void KZWebViewKit::SetTitle(const std::string& text) {
	view->SetBar({text, "关闭", NavigationBarPicture(platform)});
}

void KZWebViewKit::RunScript(const std::string& script) {
	if (view) view->RunScript(script);
}

void KZWebViewKit::Slide(double from, double to, double seconds, Fn then) {
	const double start = platform.clock.Steady();
	view->Place(from);
	slide = platform.loop.Every(1.0 / 60, [=, this] {
		const double share = std::min((platform.clock.Steady() - start) / seconds, 1.0);
		view->Place(from + (to - from) * share);
		if (share < 1) return;
		const Fn next = then; // lies in the timer
		slide = {};
		if (next) next();
	});
}

void KZWebViewKit::DoClose() {
	if (!view || isClosing) return;
	if (!hasWindow) return CloseWindow();
	isClosing = true;
	Slide(0, -1, 0.3, [this] { CloseWindow(); });
}

void KZWebViewKit::ReportClose() {
	const auto told = std::exchange(events, nullptr);
	if (told && told->didFinish) told->didFinish(std::exchange(lastError, {}));
}

// The page may be what asks for this: it goes in the next turn.
void KZWebViewKit::CloseWindow() {
	if (!view) return;
	window.reset();
	connections.clear();
	slide = {};
	platform.loop.Post([old = std::exchange(view, nullptr)] {});
	isClosing = false;
	ReportClose();
	lastError.reset();
}

} // namespace account
