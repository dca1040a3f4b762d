#include "publisher/account/web_view_load_js.h"

#include "platform/http.h"
#include "publisher/account/tools.h"

#include <fmt/format.h>

namespace account {

void KZWebViewLoadJs::LoadJS(const std::string& appId, const std::string& openId, const std::string& key) {
	const std::string page = AddressOf(platform.application, "openSdk.static", "/", "http");
	if (appId.empty() || openId.empty() || key.empty() || page.empty() || !platform.web) return;
	Drop();
	webView = platform.web->Make();
	const std::string script = fmt::format("if(window.localStorage){{try{{document.domain={};"
										   "localStorage.setItem({},encodeURIComponent({}));}}catch(e){{}}}}",
		WriteJson(HostOf(page)), WriteJson(openId + "_" + appId), WriteJson(key));
	// Not earlier: there is no storage before there is a page.
	connections.push_back(webView->finished.Connect([this, script] {
		webView->RunScript(script);
		Drop();
	}));
	connections.push_back(webView->failed.Connect([this](const Error&) { Drop(); }));
	webView->Load(page);
}

// The page may be what asks for this: it goes in the next turn.
void KZWebViewLoadJs::Drop() {
	connections.clear();
	if (webView) platform.loop.Post([old = std::exchange(webView, nullptr)] {});
}

} // namespace account
