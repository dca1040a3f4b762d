#include "game/net/game_server.h"
#include "game/ui/flow/battle_scene.h"
#include "game/ui/flow/game_main.h"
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

} // namespace

TEST(Road, LeadsANewPlayerToAClearedFloorAndHome) {
	TestServer server;
	TemporaryFolder data;
	Somebody player(data.path, server->Address());
	ASSERT_TRUE(player.LogIn()) << player.Screen() << player.Dialog();
	const GameJSON::UserRecord before = GameServer::Player().profile->user;
	ASSERT_TRUE(player.EnterFloor()) << player.Screen() << player.Dialog();
	ASSERT_TRUE(player.Fight());
	ASSERT_TRUE(player.Reaches(10007)) << player.Screen() << player.Dialog();
	ASSERT_TRUE(player.Until([&] {
		player.Tap(Vec2(320, 700));
		return player.Screen() == GameMain::home;
	}));
	const GameJSON::UserRecord& after = GameServer::Player().profile->user;
	EXPECT_GT(after.coins, before.coins);
	EXPECT_GT(after.exp, before.exp);
}

// One picture of every screen on the way, to look at.
TEST(Road, LooksGoodAllTheWay) {
	TestServer server;
	TemporaryFolder data;
	Somebody player(data.path, server->Address(), Display::Offscreen);
	const auto shoot = [&player](const char* name) {
		player.Run(1);
		player.Shoot(name);
	};
	player.Run(0.2f);
	player.Shoot("start");
	ASSERT_TRUE(player.Reaches(GameMain::title));
	shoot("title");
	ASSERT_TRUE(player.LogIn());
	shoot("map");
	player.Press({330, 740});
	shoot("map_touched");
	player.Release({330, 740});
	player.Tap("area 1");
	ASSERT_TRUE(player.Reaches(10002));
	shoot("stages");
	player.Tap("Pebble Shore");
	ASSERT_TRUE(player.Reaches(10003));
	shoot("floors");
	player.Tap("First Ripples");
	ASSERT_TRUE(player.Reaches(10004));
	shoot("helpers");
	player.Tap("row/helper");
	shoot("helper");
	player.Tap("Details");
	shoot("card");
	player.Tap("Close");
	player.Run(1);
	player.Tap("row/helper");
	player.Run(1);
	player.Tap("Take along");
	ASSERT_TRUE(player.Reaches(10005));
	shoot("team");
	player.Tap("Start");
	ASSERT_TRUE(player.Until([] { return BattleScene::Current() != nullptr; }));
	shoot("battle");
	BattleScene::OpenMenu();
	ASSERT_TRUE(player.Reaches(150010));
	shoot("pause");
	player.Tap("My team");
	ASSERT_TRUE(player.Reaches(150011));
	shoot("battle_team");
	player.Back();
	ASSERT_TRUE(player.Reaches(150010));
	player.Tap("Give up");
	shoot("give_up");
	player.Tap("No");
	player.Run(1);
	ASSERT_TRUE(player.Fight());
	ASSERT_TRUE(player.Reaches(10007)) << player.Screen() << player.Dialog();
	for (int i = 0; i < 30 && player.Screen() == 10007; ++i) {
		shoot(("result_" + std::to_string(i)).c_str());
		player.Tap(Vec2(320, 700));
	}
}
