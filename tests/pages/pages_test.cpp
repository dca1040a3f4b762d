#include "game/bridge/publisher_service.h"
#include "game/news/help_screens.h"
#include "game/ui/framework/screen_manager.h"
#include "platform/text.h"
#include "tests/net/test_server.h"
#include "tests/own_display.h"
#include "tests/road/somebody.h"
#include "tests/temporary_folder.h"

#include <gmock/gmock.h>

// Pages as players see them: by the real engine, on a display of their own.

namespace {

// The settings of a game that logs in on the server's page.
void Configure(const std::filesystem::path& folder, const std::string& server) {
	const auto given = ResourceFolder().parent_path().parent_path() / "server/login.json";
	std::string settings = ReadTextFile(given).value_or("");
	const std::string usual = "http://127.0.0.1:8620";
	for (std::size_t at; (at = settings.find(usual)) != settings.npos;)
		settings.replace(at, usual.size(), server);
	WriteFile(folder / "settings.json", AsBytes(settings));
	setenv("VANTREL_SETTINGS", (folder / "settings.json").c_str(), 1);
	for (const char* name : {"XDG_DATA_HOME", "XDG_CONFIG_HOME"}) setenv(name, folder.c_str(), 1);
}

} // namespace

TEST(Pages, LogThePlayerInInsideTheGame) {
	const OwnDisplay display;
	if (!display.isOpen) GTEST_SKIP() << "Xvfb is missing";
	TestServer server;
	server.settings.login = true;
	server.Restart();
	const TemporaryFolder folder;
	Configure(folder.path, server->Address());
	Somebody player(folder.path / "data", server->Address(), Display::Offscreen);
	WebViews* web = player.engine.platform.web;
	if (!web) GTEST_SKIP() << "There is no engine for web pages";
	std::shared_ptr<WebSurface> page;
	const Connection shown = web->shown.Connect([&](const std::shared_ptr<WebSurface>& it) { page = it; });
	ASSERT_TRUE(player.Reaches(ScreenId::TitleLogin));
	ASSERT_TRUE(player.Tap("Play with ZQ"));
	ASSERT_TRUE(player.Until([&] { return page && !page->isLoading && page->x == 0; }));

	player.Tap({320, 430});
	player.engine.input.Type("Mo & Zoë 龙");
	player.Tap({320, 600});
	player.engine.input.Type("secret");
	const double drawn = player.engine.platform.clock.Steady() + 0.5; // for the picture alone
	player.Until([&] { return player.engine.platform.clock.Steady() > drawn; });
	player.Shoot("login");
	player.Tap({320, 715});
	ASSERT_TRUE(player.Reaches(ScreenId::AreaMap));
	EXPECT_TRUE(page->isGone);
	EXPECT_EQ(PublisherService::Instance().GetLoginData()->openID, "web-" + ToHex(AsBytes("Mo & Zoë 龙")));

	// A help page hands a gift code over: its first link is followed by the keys.
	page.reset();
	HelpWeb::Open(HelpWeb::Rules);
	ASSERT_TRUE(player.Until([&] { return page && !page->isLoading; }));
	player.Run(0.1f);
	player.engine.input.Press(KeyStroke{.key = "Tab"});
	player.engine.input.Press(KeyStroke{.key = "Return"});
	ASSERT_TRUE(player.Reaches(ScreenId::GiftCodes));
	EXPECT_TRUE(player.Tap("LANTERN"));
}
