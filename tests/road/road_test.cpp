#include "game/net/game_server.h"
#include "game/ui/flow/battle_scene.h"
#include "game/ui/flow/game_main.h"
#include "game/ui/framework/screen_manager.h"
#include "tests/net/test_server.h"
#include "tests/road/somebody.h"

#include <gtest/gtest.h>

namespace {

class TemporaryFolder {
public:
	TemporaryFolder() { std::filesystem::create_directories(path); }
	~TemporaryFolder() { std::filesystem::remove_all(path); }

	const std::filesystem::path path = std::filesystem::temp_directory_path() / ("road-" + RandomHex(8));
};

const GameJSON::UserRecord& User() { return GameServer::Player().profile->user; }

bool IsHomeAfterAVictory() {
	const OwnPlayerRecord* player = GameServer::Player().profile.get();
	return player && player->user.exp > 0 && ScreenManager::CurrentScreenKind() == GameMain::home;
}

class Road : public testing::Test {
protected:
	TestServer server;
	TemporaryFolder data;
};

} // namespace

TEST_F(Road, LeadsSomebodyWhoReadsNothingToAVictoryAndHome) {
	Somebody player(data.path, server->Address());
	ASSERT_TRUE(player.Plays([&] { return player.Screen() == GameMain::home; }));
	const int coins = User().coins;
	ASSERT_TRUE(player.Plays(IsHomeAfterAVictory)) << player.Screen() << player.Dialog();
	EXPECT_EQ(User().exp, 30);
	EXPECT_GT(User().coins, coins);
	EXPECT_LT(User().stamina, User().staminaMax + 1);
}

// Every request of the way goes wrong once. The victory is paid, and paid once.
TEST_F(Road, GoesOnWhateverTheServerDoes) {
	const char* const paths[] = {"config/entry", "patch/list", "account/verify", "login/new", "login/raw",
		"notice/emergency", "floor/helpers", "floor/enter", "floor/clear"};
	const std::pair<const char*, Fault> faults[] = {{"drops the connection", {.kind = Fault::Drop}},
		{"is slow", {.kind = Fault::Delay, .seconds = 2}}, {"refuses", {.kind = Fault::Code, .code = 7}},
		{"has an error", {.kind = Fault::Code, .code = 5}}, {"breaks off", {.kind = Fault::Half}}};
	for (auto [name, fault] : faults) {
		SCOPED_TRACE(name);
		TestServer server;
		TemporaryFolder data;
		for (const char* path : paths) {
			fault.path = path;
			server->faults.Add(fault);
		}
		Somebody player(data.path, server->Address());
		ASSERT_TRUE(player.Plays(IsHomeAfterAVictory)) << player.Screen() << player.Dialog();
		EXPECT_EQ(User().exp, 30);
	}
}

// One picture of everything on the way, to look at. Each step leads where it says.
TEST_F(Road, LooksGoodAllTheWay) {
	Somebody player(data.path, server->Address(), Display::Offscreen);
	const auto shoot = [&player](const std::string& name) {
		player.Run(1);
		player.Shoot(name);
	};
	const auto leads = [&](std::string_view button, int screen, const char* name) {
		ASSERT_TRUE(player.Tap(button)) << button;
		ASSERT_TRUE(player.Reaches(screen)) << button << player.Screen() << player.Dialog();
		shoot(name);
	};
	player.Run(0.2f);
	player.Shoot("start");
	ASSERT_TRUE(player.Reaches(GameMain::title));
	shoot("title");
	leads("Play with ZQ", GameMain::home, "map");
	player.Press({330, 740});
	shoot("map_touched");
	player.Release({330, 740});
	leads("area 1", 10002, "stages");
	leads("Pebble Shore", 10003, "floors");
	leads("First Ripples", 10004, "helpers");
	player.Tap("row/helper");
	shoot("helper");
	player.Tap("Details");
	shoot("card");
	player.Tap("Close");
	player.Run(1);
	player.Tap("row/helper");
	player.Run(1);
	leads("Choose", 10005, "team");
	player.Tap("Start");
	ASSERT_TRUE(player.Until([] { return BattleScene::Current() != nullptr; }));
	shoot("battle");
	BattleScene::OpenMenu();
	ASSERT_TRUE(player.Reaches(150010));
	shoot("pause");
	leads("My team", 150011, "battle_team");
	player.Back();
	ASSERT_TRUE(player.Reaches(150010));
	player.Tap("Give up");
	shoot("give_up");
	player.Tap("No");
	ASSERT_TRUE(player.Plays([&] { return player.Screen() == 10007; }));
	for (int i = 0; player.Screen() == 10007; ++i) {
		shoot("result_" + std::to_string(i));
		player.Tap(Vec2(320, 700));
	}
}
