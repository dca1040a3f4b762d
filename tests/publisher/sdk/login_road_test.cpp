#include "platform/desktop_url_opens.h"
#include "platform/plist.h"
#include "publisher/sdk/vn_platform.h"
#include "server/server.h"
#include "tests/publisher/sdk/desk.h"

#include <gmock/gmock.h>
#include <httplib.h>
#include <regex>
#include <sys/wait.h>
#include <unistd.h>

// Logins as on a player's desktop: other programs are started by the scheme of a URL and come back with one.

namespace {

const Json zqGame{
	{"info", {{"ZQAppID", "12"}, {"CFBundleURLTypes", {{{"CFBundleURLSchemes", {"vantrel12"}}}}}}}};

// One start of the game, up to the answer to its login.
struct Game {
	explicit Game(const Desk& desk) : platform(desk.data), sdk(OnDesktop(platform)) {}
	static Platform& OnDesktop(Platform& platform) {
		platform.web = nullptr; // pages open in the browser
		return platform;
	}

	DesktopPlatform platform;
	VNPlatform sdk;
	std::string answer;
	const Connection good =
		sdk.loginSucceeded.Connect([this](const LoginDataRecord& record) { answer = record.ToText(); });
	const Connection bad =
		sdk.loginFailed.Connect([this](LoginFailure failure) { answer = std::to_string(int(failure)); });

	std::string Answer() {
		Until([&] {
			platform.loop.Turn();
			return !answer.empty();
		});
		return std::exchange(answer, {});
	}
};

std::string Unescaped(std::string text) {
	for (std::size_t at; (at = text.find("&#38;")) != text.npos;) text.replace(at, 5, "&");
	return text;
}

// Fills in the login page as a browser would; the link that it then shows.
std::string LogInOnPage(const std::string& address, const std::string& url) {
	httplib::Client browser(address);
	const auto page = browser.Get(url.substr(address.size()));
	if (!page || page->status != 200) return {};
	httplib::Params form{{"name", "Mo & Jo"}, {"password", "secret"}};
	const std::regex hidden("type=\"hidden\" name=\"([^\"]*)\" value=\"([^\"]*)\"");
	for (std::sregex_iterator field(page->body.begin(), page->body.end(), hidden), end; field != end; ++field)
		form.emplace((*field)[1], Unescaped((*field)[2]));
	const auto welcome = browser.Post("/oauth2.0/m_login", form);
	std::smatch link;
	if (!welcome || !std::regex_search(welcome->body, link, std::regex("href=\"([^\"]*)\""))) return {};
	return Unescaped(link[1]);
}

} // namespace

TEST(LoginRoad, GoesOverTheServersPageInTheBrowser) {
	Desk& desk = Desk::Only();
	desk.Answers({"http"});
	Server::Settings settings;
	settings.data = desk.folder.path / "server";
	settings.world = ResourceFolder() / "data";
	settings.login = true;
	const Clock clock;
	const Server server(settings, clock);
	const std::string address = server.Address();
	Json application = zqGame;
	application["info"]["TRNX_URL"] = address;
	application["settings"] = {
		{"openSdk.web", address + "/back"}, {"openSdk.auth", address}, {"openSdk.api", address}};
	desk.Configure(application);

	Game game(desk);
	game.sdk.Login(LoginKind::ZQ);
	game.platform.loop.Turn();
	const std::string url = desk.Asked();
	ASSERT_TRUE(url.starts_with(address + "/oauth2.0/m_authorize?")) << url;
	const std::string link = LogInOnPage(address, url);
	EXPECT_TRUE(HandOverUrl(desk.data, link)) << link;
	EXPECT_THAT(game.Answer(), testing::StartsWith("ZQ|web-4d6f2026204a6f|"));
	std::string name;
	game.sdk.RequestOwnProfile([&](const PublisherProfile& own) { name = own.name; });
	EXPECT_TRUE(Until([&] { return game.platform.loop.Turn(), !name.empty(); }));
	EXPECT_EQ(name, "Mo & Jo");

	const std::string stranger = std::regex_replace(url, std::regex("vantrel12%3A"), "http%3A");
	EXPECT_EQ(LogInOnPage(address, stranger), ""); // tokens go to nobody but the game
}

TEST(LoginRoad, GoesThroughTheAppOnTheSameDesktop) {
	Desk& desk = Desk::Only();
	desk.Answers({"mzqopensdkssologin", "mzqopensdkapiv2"});
	desk.Configure(zqGame);
	const pid_t app = fork();
	if (app == 0) {
		const std::string url = desk.Asked(), type = "com.vantrel.vantrel12";
		Pasteboard board = Pasteboards(desk.data / "pasteboards").General();
		const auto request = ReadArchive(board.Get(type).value_or(Bytes()));
		const std::string* id = request ? request->Find<std::string>("app_id") : nullptr;
		board.Set(type, WriteArchive({Plist::Map{{"openid", {id ? "me at " + *id : ""}},
							{"access_token", {std::string("token")}}, {"pay_token", {std::string("pay")}}}}));
		HandOverUrl(desk.data, "vantrel12://lrapp/zq/0?generalpastboard=1");
		_exit(0);
	}
	Game game(desk);
	EXPECT_TRUE(Until([&] { return game.platform.urls.CanOpen("mzqopensdkapiV2://"); }));
	game.sdk.Login(LoginKind::ZQ);
	EXPECT_EQ(game.Answer(), "ZQ|me at 12|token|||pay|||");
	waitpid(app, nullptr, 0);
}
