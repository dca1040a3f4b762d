#include "platform/digest.h"
#include "platform/fake.h"
#include "platform/text.h"
#include "publisher/account/tools.h"
#include "publisher/sdk/vn_platform.h"

#include <gmock/gmock.h>

namespace {

Json Settings() {
	return {{"info", {{"ZQAppID", "12"}, {"ZQAppKey", "key"}, {"PXAppID", "px34"},
						 {"TRNX_URL", "http://sdk.test"}, {"CFBundleDisplayName", "Gems"},
						 {"CFBundleURLTypes", {{{"CFBundleURLSchemes", {"vantrel12", "px34"}}}}}}},
		{"settings",
			{{"openSdk.auth", "auth.test"}, {"openSdk.web", "web.test"}, {"openSdk.api", "api.test"}}}};
}

struct Messengers : testing::Test {
	FakePlatform platform{Settings()};
	std::optional<VNPlatform> sdk{platform};
	std::string answers;
	Connection connections[4];

	Messengers() {
		platform.urls.peers["https"] = {[](const std::string&) {}};
		platform.http.On("POST", "http://sdk.test/auth/getlogin_info/",
			{.body = "{\"ret\":0,\"pf\":\"pf\",\"pfKey\":\"pk\",\"sessionID\":\"s\",\"sessionType\":\"t\"}"});
		Listen();
	}
	void Listen() {
		const auto good = [this](const LoginDataRecord& record) { answers += record.ToText() + " "; };
		const auto bad = [this](LoginFailure failure) { answers += std::to_string(int(failure)) + " "; };
		connections[0] = sdk->loginSucceeded.Connect(good);
		connections[1] = sdk->loginFailed.Connect(bad);
		connections[2] = sdk->loginDataReceived.Connect(good);
		connections[3] = sdk->loginDataFailed.Connect(bad);
	}
	void Restart() {
		sdk.reset();
		sdk.emplace(platform);
		Listen();
	}
	std::string Told() {
		platform.Advance(1);
		return std::exchange(answers, {});
	}
	std::string Login(LoginKind kind) {
		sdk->Login(kind);
		return Told();
	}
	// The browser comes back with the token "secret".
	void Answer() {
		const account::Texts page = account::ParseURLParams(platform.urls.urls.back());
		std::string token = "secret";
		const std::string& key = page.at("token_key");
		for (std::size_t i = 0; i < token.size(); ++i) token[i] ^= key[i % key.size()];
		platform.urls.Deliver("vantrel12://web.test#expires_in=600&openid=me&pay_token=pay&serial=" +
							  page.at("serial") + "&access_token=" + ToHex(AsBytes(token)));
	}
};

constexpr const char* me = "ZQ|me|secret|pf|pk|pay||s|t ";

} // namespace

TEST_F(Messengers, ALoginInTheBrowserHoldsUntilItFails) {
	EXPECT_EQ(Login(LoginKind::ZQ), "");
	Answer();
	EXPECT_EQ(Told(), me);
	EXPECT_EQ(AsText(platform.http.requests.back().body),
		"accessToken=secret&appID=12&openID=me&sig=" + Md5("accessToken=secret&appID=12&openID=me&key"));

	Restart();
	const std::size_t pages = platform.urls.urls.size();
	EXPECT_EQ(Login(LoginKind::ZQ), me); // without the browser
	sdk->RefreshToken(LoginKind::ZQ);
	EXPECT_EQ(Told(), me);
	EXPECT_EQ(platform.urls.urls.size(), pages);
	EXPECT_EQ(Login(LoginKind::ZQ), ""); // that one brought the player back here
	EXPECT_EQ(platform.urls.urls.size(), pages + 1);
	platform.Advance(300);
	EXPECT_EQ(Told(), "-2 ");
	Answer();
	EXPECT_EQ(Told(), ""); // too late

	platform.Advance(600);
	sdk->RefreshToken(LoginKind::ZQ);
	EXPECT_EQ(Told(), "-1 ");
	sdk->Logout(LoginKind::ZQ);
	Restart();
	EXPECT_EQ(Login(LoginKind::ZQ), "");
	EXPECT_FALSE(sdk->LoginData());
}

// Only a refusal uses a stored login up; who cancels may want another account.
TEST_F(Messengers, AStoredLoginWaitsForTheServer) {
	constexpr const char* server = "http://sdk.test/auth/getlogin_info/";
	const FakeAnswer known{.body = R"({"ret":0,"pf":"pf","pfKey":"pk","sessionID":"s","sessionType":"t"})"};
	Login(LoginKind::ZQ);
	Answer();
	EXPECT_EQ(Told(), me);
	Restart();
	const std::size_t pages = platform.urls.urls.size();
	for (const FakeAnswer& away : {FakeAnswer{.error = Error{httpErrorDomain, -1004}}, {.status = 502}}) {
		platform.http.On("POST", server, away);
		EXPECT_EQ(Login(LoginKind::ZQ), "-1 ");
	}
	platform.http.On("POST", server, known);
	EXPECT_EQ(Login(LoginKind::ZQ), me);
	EXPECT_EQ(platform.urls.urls.size(), pages);

	Restart();
	platform.http.On("POST", server, {.body = known.body, .delay = 60});
	EXPECT_EQ(Login(LoginKind::ZQ), "");
	sdk->CancelLogin();
	EXPECT_EQ(Told(), "-2 ");
	EXPECT_EQ(Login(LoginKind::ZQ), "");
	EXPECT_EQ(platform.urls.urls.size(), pages + 1);
}

TEST_F(Messengers, ARefreshEndsWithItsLogin) {
	Login(LoginKind::ZQ);
	Answer();
	EXPECT_EQ(Told(), me);
	const auto refresh = [&] {
		sdk->RefreshToken(LoginKind::ZQ);
		platform.Turn(); // the server is asked
	};
	refresh();
	sdk->Login(LoginKind::Guest);
	EXPECT_THAT(Told(), testing::AllOf(testing::HasSubstr("-2 "), testing::HasSubstr("Guest|local-")));
	EXPECT_EQ(sdk->LoginData()->loginType, "Guest");
	refresh();
	sdk->Logout(LoginKind::ZQ);
	EXPECT_EQ(Told(), "-2 ");
	EXPECT_FALSE(sdk->LoginData());
}

TEST_F(Messengers, AnswersThatAreNoLoginAreRefused) {
	for (const char* body :
		{"", "{}", "{\"ret\":1}", "{\"ret\":0,\"pf\":\"a|b\"}", "{\"ret\":0,\"openID\":\"\"}"}) {
		platform.http.On("POST", "http://sdk.test/auth/getlogin_info/", {.body = body});
		sdk->Logout(LoginKind::ZQ);
		Login(LoginKind::ZQ);
		Answer();
		EXPECT_EQ(Told(), "-1 ") << body;
		EXPECT_FALSE(sdk->LoginData());
	}
}

TEST_F(Messengers, PixtalLogsInThroughItsApp) {
	EXPECT_EQ(Login(LoginKind::Pixtal), "-4 ");
	platform.urls.peers["pixtal"] = platform.urls.peers["dorvan"] =
		platform.urls.peers["px34"] = [](const std::string&) {};
	platform.http.On("POST", "http://sdk.test/auth/pxfirst_login/",
		{.body = "{\"ret\":0,\"openID\":\"me\",\"accessToken\":\"a\",\"refreshToken\":\"r\"}"});
	platform.http.On("POST", "http://sdk.test/auth/pxexpired_login/",
		{.body = "{\"ret\":0,\"openID\":\"me\",\"accessToken\":\"b\"}"});
	EXPECT_EQ(Login(LoginKind::Pixtal), "");
	const std::string state = account::ParseURLParams(platform.urls.urls.back()).at("state");
	for (const char* stranger : {"code=c&state=other", "code=c", "code=authdeny&state=other"})
		platform.urls.Deliver(std::string("px34://oauth?") + stranger);
	EXPECT_EQ(Told(), "");
	platform.urls.Deliver("px34://oauth?code=c&state=" + state);
	EXPECT_EQ(Told(), "Pixtal|me|a|||||| ");
	sdk->RequestLoginData();
	EXPECT_EQ(Told(), "Pixtal|me|b|||||| ");

	sdk->Logout(LoginKind::Pixtal);
	Login(LoginKind::Pixtal);
	platform.urls.Deliver("px34://oauth?code=authdeny");
	EXPECT_EQ(Told(), "-2 ");
}

TEST_F(Messengers, ProfilesAlwaysCome) {
	std::string told;
	const auto ask = [&] {
		told.clear();
		sdk->RequestOwnProfile([&](const PublisherProfile& own) { told += own.name + ";"; });
		for (int i = 0; i < 2; ++i)
			sdk->RequestFriendProfiles([&](const std::vector<PublisherProfile>& friends) {
				for (const PublisherProfile& other : friends)
					told += other.openId + other.name + other.pictureUrl;
				told += ".";
			});
		platform.Advance(1);
		return told;
	};
	EXPECT_EQ(ask(), ";..");
	Login(LoginKind::ZQ);
	Answer();
	platform.Advance(1);
	EXPECT_EQ(ask(), ";..");
	platform.http.On(
		"GET", "https://api.test/user/get_simple_userinfo", {.body = "{\"ret\":0,\"nickname\":\"Mo\"}"});
	platform.http.On("GET", "https://api.test/friends/get_intimate_friends_mikro",
		{.body = "{\"ret\":0,\"items\":[{\"openid\":\"7\",\"nickname\":\"Jo\",\"figureurl\":\"u\"},{},3]}"});
	EXPECT_EQ(ask(), "Mo;7Jou.7Jou.");

	Login(LoginKind::Guest); // somebody else plays now
	EXPECT_EQ(ask(), ";..");
	EXPECT_FALSE(sdk->SetHeadImage(Image()));
}

// The messenger's server wants another permission for it: it asks the player, who then tries again.
TEST_F(Messengers, AHeadImageGetsThePermissionThatItLacks) {
	platform.application.content["settings"]["openSdk.reachTest"] = "api.test";
	Login(LoginKind::ZQ);
	Answer();
	EXPECT_EQ(Told(), me);
	account::SetHeadImageViewController* screen = nullptr;
	const Connection shown =
		sdk->headImageScreen.Connect([&](account::SetHeadImageViewController* now) { screen = now; });
	platform.http.On("POST", "https://api.test/user/set_user_face", {.body = R"({"ret":100030})"});
	ASSERT_TRUE(sdk->SetHeadImage({8, 8, std::vector<std::uint8_t>(8 * 8 * 4, 200)}));
	platform.Advance(0.1);
	screen->SelectBtnClick();
	platform.Advance(1);
	const auto page = account::ParseURLParams(platform.urls.urls.back());
	EXPECT_EQ(page.at("isadd"), "1");
	EXPECT_EQ(page.at("scope"), "set_user_face");
	Answer();
	EXPECT_EQ(Told(), ""); // he is logged in all the time
	EXPECT_EQ(sdk->LoginData()->openID, "me");
}
