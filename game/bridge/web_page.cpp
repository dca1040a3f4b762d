#include "game/bridge/web_page.h"

#include "engine/engine.h"
#include "game/core/game_text.h"
#include "game/core/manager_root.h"
#include "platform/platform.h"
#include "platform/text.h"

namespace {

constexpr std::string_view cancelPath = "/game/cancel", resultPath = "/game/result", resultKey = "value=";

struct Page {
	std::unique_ptr<WebView> view;
	Connection button;
};
struct Shown : Manager<Shown>, Page {};

} // namespace

WebPage::Outcome WebPage::Read(const std::string& url) {
	const std::size_t host = url.find("://");
	const std::size_t start = host == std::string::npos ? host : url.find('/', host + 3);
	if (start == std::string::npos) return {};
	const std::string_view rest = std::string_view(url).substr(start, url.find('#', start) - start);
	const std::size_t mark = std::min(rest.find('?'), rest.size());
	const std::string path = PercentUnescape(rest.substr(0, mark));
	if (path == cancelPath) return {true, {}};
	if (path != resultPath) return {};

	Outcome outcome{true, {}};
	std::string_view query = rest.substr(std::min(mark + 1, rest.size()));
	while (!query.empty()) {
		const std::size_t end = std::min(query.find('&'), query.size());
		const std::string_view piece = query.substr(0, end);
		if (piece.starts_with(resultKey) && piece.find('=', resultKey.size()) == std::string_view::npos)
			outcome.result = PercentUnescape(piece.substr(resultKey.size()));
		query.remove_prefix(std::min(end + 1, query.size()));
	}
	return outcome;
}

bool WebPage::IsShowing() { return bool(Shown::Instance().view); }

void WebPage::Close() {
	Shown::Instance().button = {};
	Shown::Instance().view.reset();
}

bool WebPage::Open(const std::string& url, Result result, Fn closed) {
	Platform& platform = Engine::Get().platform;
	if (!platform.web) return platform.urls.Open(url);
	// It is asked from within the page, which can't end before it has its answer.
	const auto end = [&platform](Fn then) {
		platform.loop.Post([then = std::move(then)] {
			Close();
			if (then) then();
		});
	};
	Close();
	auto& [view, button] = static_cast<Page&>(Shown::Instance());
	view = platform.web->Make();
	view->shouldStart = [=](const std::string& address) {
		const Outcome outcome = Read(address);
		if (!outcome.isDone) return true;
		if (outcome.result && result)
			end([result, value = *outcome.result] { result(value); });
		else
			end(closed);
		return false;
	};
	button = view->buttonPressed.Connect([=] { end(closed); });
	view->SetBar("", GameText::Get("button_close"));
	view->Place(0);
	view->Load(url);
	return true;
}
