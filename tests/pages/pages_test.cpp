/*
 * Drives the game's web pages with real taps and keys, drawn by the engine on a hidden display.
 * SetUp starts a server that wants a login, points the game's settings at it and keeps each page
 * that opens in page. The tests then wait for that page, work it at fixed places on the screen and
 * check what comes back to the game.
 */
#include "game/bridge/publisher_service.h"
#include "game/news/help_screens.h"
#include "game/ui/framework/screen_manager.h"
#include "platform/text.h"
#include "platform/thread.h"
#include "publisher/account/vantrel_oauth.h"
#include "tests/net/test_server.h"
#include "tests/own_display.h"
#include "tests/road/somebody.h"
#include "tests/temporary_folder.h"

#include <gmock/gmock.h>
#include <httplib.h>

// Pages as players see them: by the real engine, on a display of their own.

namespace {

class Pages : public testing::Test {
protected:
	void SetUp() override {
		if (!display.isOpen) GTEST_SKIP() << "Xvfb is missing";
		server.settings.login = true;
		server.Restart();
		// The settings need the server's address, and the game finds them through the environment,
		// so this comes after the restart and before the player is made.
		Configure(server->Address());
		player.emplace(folder.path / "data", server->Address(), Display::Offscreen);
		WebViews* web = player->engine.platform.web;
		if (!web) GTEST_SKIP() << "There is no engine for web pages";
		shown = web->shown.Connect([this](const std::shared_ptr<WebSurface>& it) { page = it; });
		ASSERT_TRUE(player->Reaches(ScreenId::TitleLogin));
	}
	~Pages() override {
		for (const char* name : variables) unsetenv(name);
	}

	// The settings of a game that logs in on the server's page.
	void Configure(const std::string& address) {
		std::string settings = ReadTextFile(LOGIN_SETTINGS).value_or("");
		const std::string usual = "http://127.0.0.1:8620";
		// Each round searches from the start and ends when none is left, so the new address must
		// not contain the usual one.
		for (std::size_t at; (at = settings.find(usual)) != settings.npos;)
			settings.replace(at, usual.size(), address);
		WriteFile(folder.path / "settings.json", AsBytes(settings));
		// All three get the folder first; the settings variable is then set again, to the file
		// itself.
		for (const char* name : variables) setenv(name, folder.path.c_str(), 1);
		setenv(variables[0], (folder.path / "settings.json").c_str(), 1);
	}
	// Waits for x to be 0 as well, since taps go to fixed places and would miss a page that isn't
	// there yet.
	bool IsOpen() {
		return player->Until([this] { return page && !page->isLoading && page->x == 0; });
	}
	void Shoot(const char* name) {
		const double drawn = player->engine.platform.clock.Steady() + 0.5; // for the picture alone
		player->Until([&] { return player->engine.platform.clock.Steady() > drawn; });
		player->Shoot(name);
	}

	static constexpr const char* variables[] = {"VANTREL_SETTINGS", "XDG_DATA_HOME", "XDG_CONFIG_HOME"};
	// The display is declared first and so goes last, after the player that draws on it. The
	// connection is declared last and goes before the page and the player.
	const OwnDisplay display;
	TestServer server;
	const TemporaryFolder folder;
	std::optional<Somebody> player;
	std::shared_ptr<WebSurface> page;
	Connection shown;
};

// Keeps the answer to a story; while it is empty, none has come.
struct Teller : account::VantrelSessionDelegate {
	void SendStoryResponse(const account::APIResponse& response) override { answer = response; }
	std::optional<account::APIResponse> answer;
};

} // namespace

TEST_F(Pages, LogThePlayerInInsideTheGame) {
	ASSERT_TRUE(player->Tap("Play with ZQ"));
	ASSERT_TRUE(IsOpen());
	player->Tap({320, 430});
	player->engine.input.Type("Mo & Zoë 龙");
	player->Tap({320, 600});
	player->engine.input.Type("secret");
	Shoot("login");
	player->Tap({320, 715});
	ASSERT_TRUE(player->Reaches(ScreenId::AreaMap));
	EXPECT_TRUE(page->isGone);
	// The sign, the accent and the Chinese letter show that the name arrives byte for byte: the ID
	// is the hex of its UTF-8.
	EXPECT_EQ(PublisherService::Instance().GetLoginData()->openID, "web-" + ToHex(AsBytes("Mo & Zoë 龙")));

	// A help page hands a gift code over: its first link is followed by the keys.
	page.reset();
	HelpWeb::Open(HelpWeb::Rules);
	ASSERT_TRUE(player->Until([&] { return page && !page->isLoading; }));
	player->Run(0.1f);
	player->engine.input.Press(KeyStroke{.key = "Tab"});
	player->engine.input.Press(KeyStroke{.key = "Return"});
	ASSERT_TRUE(player->Reaches(ScreenId::GiftCodes));
	EXPECT_TRUE(player->Tap("LANTERN"));
}

TEST_F(Pages, SendAStory) {
	// Stands in for the publisher's page. It puts the title from its address into a link that
	// leads back to the game, so the & has to survive both ways.
	constexpr const char* story = R"(<!DOCTYPE html><meta charset="utf-8"><body style="margin: 0">
		<a style="display: block; height: 9em; font-size: 2em">Send</a><script>
		const title = new URLSearchParams(location.search).get("title");
		const send = document.querySelector("a");
		send.textContent += " " + title;
		send.href = "vantrel1000://sendStory?success=" + encodeURIComponent(title);</script>)";
	httplib::Server site;
	site.Get("/open/mobile/sendstory/sdk_sendstory_v1.3.html",
		[&](const auto&, auto& answer) { answer.set_content(story, "text/html"); });
	const int port = site.bind_to_any_port("127.0.0.1");
	// Listening blocks, so it has a thread of its own. The port is bound before, as the setting
	// below needs its number.
	Thread thread("site", [&] { site.listen_after_bind(); });

	Platform& platform = player->engine.platform;
	platform.application.content["settings"]["openSdk.story"] = "127.0.0.1:" + std::to_string(port);
	Teller teller;
	account::VantrelOAuth session(platform, "1000", teller, nullptr);
	session.login = {"secret", "me", "", platform.clock.Now() + 1000};
	EXPECT_TRUE(session.SendStory({{{"title", "Won & done"}}, {}}));
	EXPECT_TRUE(IsOpen());
	Shoot("story");
	player->Tap({320, 200});
	EXPECT_TRUE(player->Until([&] { return teller.answer && page && page->isGone; }));
	EXPECT_EQ(teller.answer->retCode, 0);
	EXPECT_EQ(JsonText(teller.answer->jsonResponse, "success"), "Won & done");
	// Lets the thread come to its end. The checks since its start are EXPECTs, which don't leave
	// the test, so this line is reached when one fails.
	site.stop();
}
