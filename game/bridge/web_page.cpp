/*
 * Shows up to two web pages over the game and turns certain addresses into an answer for whoever
 * ordered the page. Show stores the order, makes the view and connects it; each address the view
 * is about to load then goes through Read. An address that ends the page closes it and runs the
 * order's result or closed callback. Closing is posted to the loop, because the view may still be
 * in the middle of its own call.
 */
#include "game/bridge/web_page.h"

#include "engine/engine.h"
#include "game/core/game_text.h"
#include "game/core/manager_root.h"
#include "platform/platform.h"
#include "platform/text.h"

namespace {

constexpr std::string_view cancelPath = "/game/cancel", resultPath = "/game/result", resultKey = "value=";

// Everything that belongs to one showing sits here, so that putting an empty Page in its place
// ends the view, its connections and its timers together.
struct Page {
	std::unique_ptr<WebView> view;
	WebPage::Order order;
	std::vector<Connection> connections;
	Timer loading, button;
};
struct Shown : Manager<Shown> {
	std::array<Page, 2> pages;
};

Page& At(WebPage::Which which) { return Shown::Instance().pages[which]; }

// The page may be what asks for it, and can't end before it has its answer.
void End(WebPage::Which which, Fn then) {
	// The page is closed before the callback runs, so the callback can show a new page in the same
	// place without having it closed again.
	Engine::Get().platform.loop.Post([which, then = std::move(then)] {
		WebPage::Close(which);
		if (then) then();
	});
}

void ShowButton(WebPage::Which which, double seconds) {
	// Both the wait since opening and the wait since loading use this one timer, so a later call
	// puts its own in place of the one before.
	At(which).button = Engine::Get().platform.loop.After(seconds, [which] {
		WebView& view = *At(which).view;
		view.SetBar({view.Title(), GameText::Get("button_close")});
	});
}

void Watch(WebPage::Which which) {
	Page& page = At(which);
	page.view->shouldStart = [which](const std::string& address) {
		const WebPage::Outcome outcome = WebPage::Read(address);
		// An ordinary address may load. One that ends the page is refused below, as it is a
		// message to the game and no page to see.
		if (!outcome.isDone) return true;
		const WebPage::Order& order = At(which).order;
		// Result and value are copied into the callback, because the order is gone once the page
		// is closed. An end without a value, or an order without a result callback, counts as
		// closed.
		if (outcome.result && order.result)
			End(which, [result = order.result, value = *outcome.result] { result(value); });
		else
			End(which, order.closed);
		return false;
	};
	page.connections.push_back(
		page.view->buttonPressed.Connect([which] { End(which, At(which).order.closed); }));
	page.connections.push_back(
		page.view->finished.Connect([which] { ShowButton(which, At(which).order.buttonWhenLoaded); }));
	page.connections.push_back(page.view->failed.Connect([which](const Error& error) {
		ShowButton(which, 0);
		// Other failures leave the page open with its button at once. Without an engine to show
		// it, the page is closed and the browser gets the address, copied beforehand.
		if (error.domain != webErrorDomain || error.code != WebError::NoEngine) return;
		End(which, [url = At(which).order.url] { Engine::Get().platform.urls.Open(url); });
	}));
}

} // namespace

// Looks at path and query alone, whatever the host. An address ending in
// "/game/result?value=a%20b#top" is cut to "/game/result?value=a%20b" and gives "a b".
WebPage::Outcome WebPage::Read(const std::string& url) {
	const std::size_t host = url.find("://");
	const std::size_t start = host == std::string::npos ? host : url.find('/', host + 3);
	if (start == std::string::npos) return {};
	const std::string_view rest = std::string_view(url).substr(start, url.find('#', start) - start);
	const std::size_t mark = std::min(rest.find('?'), rest.size());
	// Unescaped after the cut at '?', so that an escaped question mark stays part of the path.
	const std::string path = PercentUnescape(rest.substr(0, mark));
	if (path == cancelPath) return {true, {}};
	if (path != resultPath) return {};

	Outcome outcome{true, {}};
	std::string_view query = rest.substr(std::min(mark + 1, rest.size()));
	while (!query.empty()) {
		const std::size_t end = std::min(query.find('&'), query.size());
		const std::string_view piece = query.substr(0, end);
		// A value with a bare '=' in it is passed over: "value=a=b" gives nothing, "value=a%3Db"
		// gives "a=b". Of several good ones the last counts.
		if (piece.starts_with(resultKey) && piece.find('=', resultKey.size()) == std::string_view::npos)
			outcome.result = PercentUnescape(piece.substr(resultKey.size()));
		query.remove_prefix(std::min(end + 1, query.size()));
	}
	return outcome;
}

bool WebPage::IsShowing(Which which) { return bool(At(which).view); }

void WebPage::Close(Which which) { At(which) = {}; }

std::string WebPage::Url(Which which) { return IsShowing(which) ? At(which).view->Url() : ""; }

void WebPage::SetHtml(Which which, const std::string& html) {
	if (IsShowing(which)) At(which).view->LoadHtml(html);
}

void WebPage::SetFrame(Which which, const WebFrame& frame) {
	if (IsShowing(which)) At(which).view->SetFrame(frame);
}

bool WebPage::Show(Which which, Order order) {
	constexpr double untilAddress = 0.5;
	Platform& platform = Engine::Get().platform;
	// Without web views an order that has just html can't be shown, so this returns false for it.
	if (!platform.web) return !order.url.empty() && platform.urls.Open(order.url);
	// An order still open in this place ends here without its closed callback.
	Close(which);
	Page& page = At(which);
	// The order has to be stored before Watch and the loading, as the handlers read it from the
	// page.
	page.order = std::move(order);
	page.view = platform.web->Make();
	Watch(which);
	page.view->SetBar({" ", ""});
	page.view->SetFrame(page.order.frame);
	page.view->Place(0);
	ShowButton(which, page.order.buttonAfter);
	if (page.order.html.empty()) {
		page.view->Load(page.order.url);
		return true;
	}
	page.view->LoadHtml(page.order.html);
	// The html stands for half a second before the address is loaded. The reference to page holds,
	// as the pages have a fixed place in the manager, and closing takes the timer away.
	if (!page.order.url.empty())
		page.loading = platform.loop.After(untilAddress, [&page] { page.view->Load(page.order.url); });
	return true;
}
