/*
 * Logs a player in by each way the session knows: browser, page in a window, and the ZQ app by URL
 * and pasteboard. FakePlatform stands in for the system, and its "peers" decide which URL schemes
 * somebody handles, and so which way Authorize takes. Player writes down each callback of the
 * session as a word, which the tests compare. Answers come back through HandleOpenURL or the page,
 * and callbacks may need a turn of the loop or an Advance before they show. Later tests use the
 * login for API calls and shared stories.
 */
#include "platform/fake.h"
#include "platform/text.h"
#include "publisher/account/vantrel_oauth.h"

#include <gmock/gmock.h>

using namespace account;
using testing::AllOf;
using testing::HasSubstr;

namespace {

Json Settings() {
	return {{"info", {{"CFBundleDisplayName", "Gems"},
						 {"CFBundleURLTypes", {{{"CFBundleURLSchemes", {"vantrel12"}}}}}}},
		{"settings", {{"openSdk.auth", "auth.test"}, {"openSdk.web", "http://web.test/back"},
						 {"openSdk.api", "api.test"}, {"openSdk.static", "static.test"},
						 {"openSdk.story", "story.test"}, {"openSdk.authCallback", "callback.test"}}}};
}

struct Player : VantrelSessionDelegate {
	std::string told;
	void VantrelDidLogin() override { told += "in "; }
	void VantrelDidNotLogin(bool cancelled) override { told += cancelled ? "cancelled " : "failed "; }
	void VantrelDidNotNetWork() override { told += "offline "; }
	void VantrelDidLogout() override { told += "out "; }
	void VantrelDidUpdate() override { told += "updated "; }
	void VantrelFailedUpdate(UpdateFailure failure) override {
		told += "kept" + std::to_string(int(failure)) + " ";
	}
	void OnResponse(OpenCall, const APIResponse& response) override {
		told += std::to_string(response.retCode) + response.errorMsg + " ";
	}
	void SendStoryResponse(const APIResponse& response) override {
		told += "story" + std::to_string(response.detailRetCode) + " ";
	}
	void ShowNotice(const std::string& title, const std::string&, const std::string&) override {
		told += title + " ";
	}
	// Empties the record as it is read, so each check sees only what came since the last one.
	std::string Told() { return std::exchange(told, {}); }
};

struct Login : testing::Test {
	FakePlatform platform{Settings()};
	Player player;
	VantrelOAuth session{platform, "12", player, nullptr};

	// What the browser was sent.
	Texts Page() {
		// The URL may go out only when the loop turns, so this turns it first. Afterwards the
		// newest URL is read, whichever login sent it.
		platform.Turn();
		return ParseURLParams(platform.urls.urls.back());
	}
	// The token as the server scrambles it.
	static std::string Scrambled(std::string token, const std::string& key) {
		// XOR with the key repeated as often as needed. Doing it twice restores the token, so the
		// session can undo it with the token_key that it sent along.
		for (std::size_t i = 0; i < token.size(); ++i) token[i] ^= key[i % key.size()];
		return ToHex(AsBytes(token));
	}
	void Answer(const std::string& parameters) {
		// The scheme is registered in small letters and must be recognised in capitals as well.
		session.HandleOpenURL("VANTREL12://callback.test/?" + parameters);
		platform.Turn();
	}
};

} // namespace

TEST_F(Login, InTheBrowserComesBackByUrl) {
	session.Authorize({"a", "b"});
	EXPECT_EQ(player.Told(), "failed "); // no browser
	platform.urls.peers["https"] = [](const std::string&) {};
	session.Authorize({"a", "b"});
	Texts page = Page();
	EXPECT_THAT(platform.urls.urls.back(), HasSubstr("https://auth.test/oauth2.0/m_authorize?"));
	// The address set for the web has its http replaced by the application's own scheme, so the
	// browser hands the answer back here.
	EXPECT_EQ(page["redirect_uri"], "vantrel12://web.test/back");
	// The four values in a row: "a,b", "12", "1" and "token".
	EXPECT_EQ(page["scope"] + page["client_id"] + page["browser"] + page["response_type"], "a,b121token");

	const std::string answer =
		"openid=me&pay_token=p&expires_in=60&access_token=" + Scrambled("secret", page["token_key"]);
	Answer(answer + "&serial=99"); // not one of ours
	EXPECT_FALSE(session.IsSessionValid());
	Answer(answer + "&serial=" + page["serial"]);
	EXPECT_EQ(player.Told(), "in ");
	EXPECT_EQ(session.login.accessToken + session.login.openId + session.login.payToken, "secretmep");
	// The first answer used up its serial, so the same one changes nothing now.
	Answer(answer + "&serial=" + page["serial"]);
	EXPECT_EQ(player.Told(), ""); // once
	// The token was given 60 seconds and is no longer valid when exactly these have passed.
	platform.Advance(60);
	EXPECT_FALSE(session.IsSessionValid());

	// A refusal counts as the player's own wish if it is access_denied without an error code, or
	// if the answer names neither an error nor a token. Anything else is a failure.
	const std::pair<const char*, const char*> refusals[] = {{"error=access_denied", "cancelled "},
		{"", "cancelled "}, {"error=access_denied&error_code=1", "failed "}, {"error=other", "failed "}};
	for (const auto& [error, expected] : refusals) {
		session.Authorize({});
		Answer("serial=" + Page()["serial"] + "&" + error);
		EXPECT_EQ(player.Told(), expected) << error;
	}
	session.Authorize({});
	// Cancelling withdraws the serial: even a complete answer that carries it is ignored
	// afterwards.
	session.CancelLogin();
	Answer(answer + "&serial=" + Page()["serial"]);
	EXPECT_EQ(player.Told(), "");

	platform.network.kind = NetworkKind::None;
	session.Authorize({});
	EXPECT_EQ(player.Told(), "offline ");
}

TEST_F(Login, WithoutAnOpenIdTheServerIsAsked) {
	platform.urls.peers["https"] = [](const std::string&) {};
	// The server wraps its JSON in a function call, which must be peeled off. An answer without an
	// openid ends the login as failed, although the token was there.
	for (const auto& [body, expected] :
		{std::pair("callback( {\"openid\":\"me\"} );", "in "), {"{}", "failed "}}) {
		platform.http.On("GET", "https://auth.test/oauth2.0/m_me", {.body = body});
		session.Authorize({});
		Texts page = Page();
		Answer(
			"expires_in=60&access_token=" + Scrambled("t", page["token_key"]) + "&serial=" + page["serial"]);
		EXPECT_EQ(player.Told(), expected);
	}
}

TEST_F(Login, InAWindowEndsWhenThePageHasGone) {
	platform.web = &platform.webViews;
	// A reference to the fake's own pointer, so it follows each new page and becomes null when the
	// page is destroyed.
	FakeWebView*& page = platform.webViews.newest;
	const std::string back = "auth://web.test/back";
	const std::pair<std::string, const char*> cases[] = {
		{back + "#access_token=secret&openid=me&expires_in=60", "in "}, {back, "failed "},
		{"vantrel12://cancel", "cancelled "}};
	for (const auto& [url, expected] : cases) {
		session.Authorize({});
		platform.Advance(0.5);
		ASSERT_TRUE(page) << url;
		EXPECT_EQ(page->x, 0);
		EXPECT_THAT(
			page->loads.at(0), AllOf(HasSubstr("m_authorize?"), HasSubstr("redirect_uri=auth%3A%2F%2Fweb")));
		// The return address stands inside another URL's query here, so the page may go on.
		EXPECT_TRUE(page->Go("https://auth.test/next?" + back)); // a redirect counts only at the start
		EXPECT_FALSE(page->Go(url));
		// The outcome is known, but the player hears of it only after the page has slid out, half
		// a second later.
		EXPECT_EQ(player.Told(), "");
		platform.Advance(0.5);
		EXPECT_EQ(player.Told(), expected) << url;
		EXPECT_FALSE(page);
	}

	// The page asks for the browser, which isn't there.
	session.Authorize({});
	EXPECT_FALSE(page->Go("auth://browser?fall_to_wv=1"));
	// No browser can be opened and the page asked to carry on here in that case, so it is loaded
	// again with a note of the failure.
	EXPECT_THAT(page->loads.back(), HasSubstr("browser_error=1"));
	page->failed.Raise({httpErrorDomain, HttpError::NoNetwork});
	EXPECT_EQ(player.Told(), "网络错误 offline ");
	// The player was already told about the network, so closing the page adds no second message.
	page->buttonPressed.Raise();
	platform.Advance(0.5);
	EXPECT_EQ(player.Told(), "");

	session.Authorize({});
	page->finished.Raise();
	// A page has finished loading before, so this failure doesn't end the login, and the answer
	// below still counts.
	page->failed.Raise({httpErrorDomain, HttpError::HostNotFound}); // a dead link
	EXPECT_FALSE(page->Go(cases[0].first));
	platform.Advance(0.5);
	EXPECT_EQ(player.Told(), "in ");

	// In the browser, then: a script is only called by its name, with quoted values.
	platform.urls.peers["https"] = [](const std::string&) {};
	// The name comes from the answer and becomes part of a script. "alert(1)//" is no plain name
	// and must not run; "done" is called, and the quotes in x arrive escaped, so the value can't
	// leave its string.
	for (const char* callback : {"alert(1)//", "done"}) {
		session.Authorize({});
		page->Go("auth://browser");
		Answer("cb=" + std::string(callback) + "&x=\");evil(\"&serial=" + Page()["serial"]);
	}
	ASSERT_EQ(page->scripts.size(), 1u);
	EXPECT_THAT(page->scripts[0], AllOf(testing::StartsWith("done({"), HasSubstr("\\\");evil(\\\"")));

	// Who comes back from there without an answer can still log in here, while the last page slides out.
	EXPECT_EQ(player.Told(), "cancelled cancelled ");
	session.Authorize({});
	EXPECT_EQ(player.Told(), "");
	page->Go("auth://browser");
	EXPECT_FALSE(page->Go(cases[0].first));
	platform.Advance(0.5);
	EXPECT_EQ(player.Told(), "in ");

	session.Authorize({});
	// With no engine to show pages, the window closes and the login moves on to the browser
	// without a word to the player. The answer then comes by URL.
	page->failed.Raise({webErrorDomain, WebError::NoEngine});
	platform.Advance(0.5);
	EXPECT_FALSE(page);
	Answer("error=access_denied&serial=" + Page()["serial"]);
	EXPECT_EQ(player.Told(), "cancelled ");

	session.Authorize({});
	session.CancelLogin();
	platform.Advance(0.5);
	EXPECT_FALSE(page);
	EXPECT_EQ(player.Told(), "");
}

namespace {

// The ZQ app: reads what it is asked and answers where it was asked.
struct ZQApp {
	FakePlatform& platform;
	Plist::Map answer;
	std::string scope;

	ZQApp(FakePlatform& platform, bool isNew) : platform(platform) {
		platform.urls.peers["mzqopensdksslogin"] = {};
		platform.urls.peers["mzqopensdkssologin"] = [this](const std::string& url) { Log(url); };
		if (isNew) platform.urls.peers["mzqopensdkapiv2"] = {};
	}
	void Log(const std::string& url) {
		// Splitting at '/' puts the scheme to return to at 3 and the board's or type's name at 4,
		// after the request's scheme, an empty part and the host.
		const auto parts = Split(url.substr(0, url.find('?')), '/');
		const bool isGeneral = url.ends_with("generalpastboard=1");
		Pasteboard board =
			isGeneral ? platform.pasteboards.General() : platform.pasteboards.Named(parts.at(4));
		// On the general board, which everybody shares, the name marks the type of the entry; on a
		// board of its own a fixed type is enough.
		const std::string type = isGeneral ? parts.at(4) : "lrappDataType";
		scope = *ReadArchive(*board.Get(type))->Find<std::string>("scope");
		// The answer replaces the request in the same place, which must happen before the URL
		// below sends the session to look there. An empty answer stands for bytes that can't be
		// read.
		board.Set(type, answer.empty() ? ToBytes("nonsense") : WriteArchive({answer}));
		platform.urls.Deliver(parts.at(3) + "://lrapp/zq/0?generalpastboard=" + (isGeneral ? "1" : "0"));
	}
};

} // namespace

TEST_F(Login, ThroughTheAppComesBackOnABoard) {
	const Connection opened = platform.urls.opened.Connect(
		[&](const std::string& url) { EXPECT_TRUE(session.HandleOpenURL(url)); });
	const Plist me{std::string("me")}, token{std::string("secret")};
	for (const bool isNew : {true, false}) {
		platform.device.systemVersion = isNew ? "7.1" : "6.0";
		platform.urls.peers.clear();
		ZQApp app(platform, isNew);
		const auto ask = [&](Plist::Map answer) {
			app.answer = std::move(answer);
			session.Authorize({"a", "b"});
			EXPECT_EQ(session.AuthorizeState(), VantrelOAuth::State::InApp);
			platform.Advance(1);
			EXPECT_EQ(session.AuthorizeState(), VantrelOAuth::State::Idle);
			return player.Told();
		};
		EXPECT_EQ(ask({{"openid", me}, {"access_token", token}}), "in ");
		EXPECT_EQ(app.scope, "a,b");
		EXPECT_EQ(session.login.expirationDate, std::floor(session.login.expirationDate));
		// Without expires_in the token lasts 30 days, 30 * 86,400 = 2,592,000 seconds. The clock
		// moves on by a second during the login, hence the tolerance of 2.
		EXPECT_NEAR(session.login.expirationDate, platform.clock.now + 2'592'000, 2);
		ask({{"openid", me}, {"access_token", token}, {"expires_in", {std::string("0")}}});
		// A lifetime of "0" means a token that practically never ends, not one that has already
		// expired.
		EXPECT_GT(session.login.expirationDate, 6e10);
		EXPECT_EQ(ask({{"user_cancelled", {std::string("YES")}}}), "cancelled ");
		EXPECT_EQ(ask({{"openid", me}}), "failed ");
		EXPECT_EQ(ask({}), "failed ");
	}
	// Whoever sends an answer that nobody asked for changes nothing.
	session.Logout();
	platform.pasteboards.General().Set(
		"com.vantrel.vantrel12", WriteArchive({Plist::Map{{"openid", me}, {"access_token", token}}}));
	platform.urls.Deliver("vantrel12://lrapp/zq/0?generalpastboard=1");
	platform.Turn();
	EXPECT_EQ(player.Told(), "out ");
	EXPECT_FALSE(session.IsSessionValid());
}

TEST_F(Login, LeavesItsTokenToThePublishersPages) {
	platform.web = &platform.webViews;
	platform.application.content["settings"]["openSdk.static"] = "static.test";
	session.LeaveTokenToPages();
	// There is no token yet, so not even a hidden page is opened.
	EXPECT_FALSE(platform.webViews.newest);
	session.login = {"secret", "me", "", platform.clock.now + 100, "for \"pages\""};
	session.LeaveTokenToPages();
	FakeWebView*& page = platform.webViews.newest;
	ASSERT_TRUE(page);
	EXPECT_EQ(page->x, -1) << "nobody sees it";
	std::string script;
	// The script is copied while the page still exists, as it is gone after the next turn of the
	// loop.
	const Connection finished = page->finished.Connect([&] { script = page->scripts.at(0); });
	page->Go(page->loads.at(0));
	// The entry is named after the player's openid and the application's number, and the quotes in
	// the value must stay escaped within the script.
	EXPECT_THAT(script, HasSubstr(R"(setItem("me_12",encodeURIComponent("for \"pages\"")))"));
	platform.Turn();
	EXPECT_FALSE(page);
}

TEST(AppAnswer, OfASharedStoryMayBeArchivedTwice) {
	const Plist response{Plist::Map{{"$class", {std::string("APIResponse")}},
		{"detailRetCode", {std::int64_t(2)}}, {"errorMsg", {std::string("No")}}}};
	// The response comes once as a plain map and once as a block that is an archive itself; both
	// must read alike. A block that is no archive gives an empty answer, not a response with
	// default values.
	for (const Plist& data : {response, Plist{WriteArchive(response)}}) {
		const AppAnswer answer = ReadAppAnswer(1, WriteArchive({Plist::Map{{"response_data", data}}}), 0);
		ASSERT_TRUE(std::holds_alternative<APIResponse>(answer));
		EXPECT_EQ(std::get<APIResponse>(answer).detailRetCode, 2);
		EXPECT_EQ(std::get<APIResponse>(answer).errorMsg, "No");
	}
	const AppAnswer unreadable =
		ReadAppAnswer(1, WriteArchive({Plist::Map{{"response_data", {ToBytes("?")}}}}), 0);
	EXPECT_TRUE(std::holds_alternative<std::monostate>(unreadable));
}

TEST(OpenSession, ReportsTheApplicationByItsNumber) {
	Json settings = Settings();
	settings["settings"]["openSdk.connect"] = "connect.test";
	settings["settings"]["openSdk.report"] = "report.test";
	FakePlatform platform{settings};
	for (const char* scheme : {"mzqopensdkssologin", "mzqopensdkapiv2"})
		platform.urls.peers[scheme] = [](const std::string&) {};
	Player player;
	VantrelOAuth(platform, "no id", player, nullptr);
	// "no id" has no number in it, so nothing is reported.
	EXPECT_TRUE(platform.http.requests.empty());
	VantrelOAuth session(platform, "ZQ0000000C", player, nullptr);
	session.Authorize({});
	ASSERT_EQ(platform.http.requests.size(), 2u);
	EXPECT_THAT(platform.http.requests[0].url, HasSubstr("client_id=ZQ0000000C"));
	// The digits after "ZQ" are hexadecimal: 0000000C is 12, the number reported here, while the
	// request before it carries the id as given.
	EXPECT_THAT(platform.http.requests[1].url, HasSubstr("nValue=10786&qver=ios.SDK.1.5&strValue=12&"));
}

TEST_F(Login, LetsThePlayerUseTheOpenApi) {
	// Without a login the call is refused at once and nothing is sent.
	EXPECT_FALSE(session.Call(OpenCall::GetUserInfo));
	session.login = {"secret", "me", "", platform.clock.now + 100};
	platform.http.On(
		"GET", "https://api.test/user/get_simple_userinfo", {.body = "{\"ret\":0,\"nickname\":\"M%6F\"}"});
	EXPECT_TRUE(session.Call(OpenCall::GetUserInfo));
	platform.Turn();
	EXPECT_EQ(player.Told(), "0 ");
	// The server's text is percent-encoded: %6F is an "o".
	EXPECT_EQ(session.userNick, "Mo");

	std::string answer;
	RequestEvents events;
	events.onLoad = [&](const Json& json, ByteView) { answer = WriteJson(json); };
	platform.http.On("GET", "https://api.test/photo/list_album", {.body = "{\"ret\":0}"});
	// Without a "method" there is no address to ask, so no request starts.
	EXPECT_FALSE(session.RequestWithParams({}, events));
	const auto request = session.RequestWithParams({{"method", "photo/list_album"}}, events);
	platform.Turn();
	EXPECT_EQ(answer, "{\"ret\":0}");
	EXPECT_THAT(platform.http.requests.back().url,
		HasSubstr("access_token=secret&format=json&oauth_consumer_key=12"));

	session.uin = "7", session.skey = "k"; // the older login goes elsewhere
	platform.http.On("GET", "http://api.test/api/user/get_vip_info", {.body = "{\"ret\":100030}"});
	EXPECT_TRUE(session.Call(OpenCall::GetVipInfo));
	platform.Turn();
	// The 0 is the retCode and says only that an answer came. The server's refusal, 100030, shows
	// in the message.
	EXPECT_EQ(player.Told(), "0请重新登录 ");
	EXPECT_TRUE(session.Call(OpenCall::GetVipInfo, {{"userData", "mine"}}));
	// userData names the request for cancelling. The second attempt finds nothing under that name,
	// and the player never hears of the cancelled call.
	EXPECT_TRUE(session.Cancel("mine"));
	EXPECT_FALSE(session.Cancel("mine"));
	platform.Turn();
	EXPECT_EQ(player.Told(), "");
}

TEST_F(Login, SharesStoriesOnAPage) {
	platform.web = &platform.webViews;
	session.login = {"secret", "me", "", platform.clock.now + 100};
	// A title of nothing but white space counts as missing; around a real title, as below, it is
	// cut off.
	EXPECT_FALSE(session.SendStory({{{"title", " \n"}}, {}}));
	EXPECT_EQ(player.Told(), "分享失败 ");
	for (const auto& [end, expected] :
		{std::pair("success", "story0 "), {"cancel", "story2 "}, {"fail", "story12 "}}) {
		EXPECT_TRUE(session.SendStory({{{"title", " Hi "}}, {"x", "y"}}));
		EXPECT_THAT(platform.webViews.newest->loads.at(0),
			AllOf(HasSubstr("&title=Hi"), HasSubstr("receiver=x%2Cy&")));
		// The page reports its end by going to a URL of the application's scheme. The session
		// reads the word after the question mark and stops the page from going there.
		EXPECT_FALSE(platform.webViews.newest->Go(std::string("vantrel12://sendStory?") + end + "=1"));
		EXPECT_EQ(player.Told(), expected);
		// Lets the page slide out before the next round opens another.
		platform.Advance(1);
	}
}
