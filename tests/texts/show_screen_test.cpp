/*
 * Enters a floor, restarts the game while the battle waits, and checks that showing another screen
 * neither ends that battle nor starts a new one.
 */
#include "app/show_screen.h"
#include "game/net/floors.h"
#include "game/ui/framework/screen_id.h"
#include "game/ui/game_main.h"
#include "tests/net/test_server.h"
#include "tests/road/somebody.h"
#include "tests/temporary_folder.h"

#include <gtest/gtest.h>

TEST(ShownScreen, LeavesAWaitingBattleAsItWas) {
	TestServer server;
	server.settings.richCards = 60;
	server.Restart();
	TemporaryFolder data;
	Somebody player(data.path, server->Address());
	ASSERT_TRUE(ShowScreen(player.engine, ScreenId::AreaMap));
	GameServer::EnterFloor([] {}, [](int code) { FAIL() << code; });
	ASSERT_TRUE(player.Until([] { return GameServer::BattlePending(); }));
	// Noted before the restart, as copies, to be compared afterwards: the same floor with another
	// token would be another battle.
	const int floor = GameServer::Player().floor->id;
	const std::string token = GameServer::Player().runToken;

	GameMain::RestartGame();
	ASSERT_TRUE(ShowScreen(player.engine, ScreenId::CardList));
	EXPECT_TRUE(GameServer::BattlePending());
	EXPECT_EQ(GameServer::Player().floor->id, floor);
	EXPECT_EQ(GameServer::Player().runToken, token);
}
