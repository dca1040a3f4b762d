#include "platform/fake.h"
#include "publisher/account/vantrel_oauth.h"

using namespace account;

namespace {

struct Login : VantrelSessionDelegate {
	FakePlatform platform{Json{{"info", {{"CFBundleURLTypes", {{{"CFBundleURLSchemes", {"vantrel12"}}}}}}},
		{"settings", {{"openSdk.auth", "a"}, {"openSdk.web", "w"}}}}};
	VantrelOAuth session{platform, "12", *this, nullptr};

	Login() {
		platform.urls.peers["https"] = [](const std::string&) {};
		platform.web = &platform.webViews;
	}
};

} // namespace

// What any program can open the game with, and where a page may want to go, while a login is under way.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
	static Login login;
	const std::string rest(reinterpret_cast<const char*>(data), size);
	login.session.Authorize({"a"});
	FakeWebView* page = login.platform.webViews.newest;
	page->Go("auth://browser");
	const Texts asked = ParseURLParams(login.platform.urls.urls.back());
	for (const std::string& url :
		{rest, "vantrel12://w#serial=" + asked.at("serial") + "&" + rest, "vantrel12://lrapp/" + rest})
		login.session.HandleOpenURL(url);
	if (login.platform.webViews.newest == page) page->Go("auth://" + rest);
	login.platform.Advance(1);
	login.platform.urls.urls.clear();
	return 0;
}
