/*
 * Walks through the game by pressing buttons, then goes back screen by screen and compares the
 * screens it meets with a written list. The fixture starts a server with 60 cards and opens the
 * game; Press leads forward, and Return gathers where Back leads until the area map is reached.
 * The ways of the first test share one game, so a way starts on the map where the last one ended.
 */
#include "game/net/game_server.h"
#include "tests/road/screen_walk.h"

#include <gmock/gmock.h>

namespace {

// One who has come far, and may go everywhere.
class WayBack : public ScreenWalk {
protected:
	WayBack() {
		server.settings.richCards = 60;
		server.Restart();
		Open(data.path);
	}
	// What back leads to, until he is home.
	std::vector<int> Return() {
		constexpr std::size_t most = 10;
		std::vector<int> way;
		// Ten steps at most: two screens that lead back to each other would otherwise keep this
		// going forever. Now the list merely differs from the expected one.
		while (player->Screen() != ScreenId::AreaMap && way.size() < most) {
			Settle();
			const int before = player->Screen();
			player->Back();
			// Screen 0 doesn't count as an arrival.
			player->Until([&] { return player->Screen() != before && player->Screen() != 0; });
			way.push_back(player->Screen());
		}
		return way;
	}
};

} // namespace

TEST_F(WayBack, IsTheWayThatHeCame) {
	using namespace ScreenId;
	const struct {
		Buttons buttons;
		std::vector<int> back;
	} ways[] = {
		{{"menu 4", "Lucky draws", "One monster", "Yes", "Look at my monsters", "Sell monsters"},
			{CardList, CardBoxFull, Offers, Shop}},
		{{"menu 6", "Books", "book 2"}, {Books, OthersMenu}},
		{{"menu 6", "Monster book"}, {OthersMenu}},
		{{"menu 6", "Help", "First help", "Ask the server", "Read the news"}, {HelpPage, Help, OthersMenu}},
		{{"menu 6", "Account", "Log in to another account", "New account", "New player"},
			{AccountLogin, LoginChoice, OthersMenu}},
		{{"menu 5", "Friends", "My friends", "Find a friend"}, {FriendList, FriendMenu, OtherMenu}},
		{{"menu 5", "Ranking", "Wren", "Their friends"}, {Ranking, OtherMenu}},
		{{"menu 4", "Lucky draws", "To the draw machine"}, {Offers, Shop}},
		{{"menu 3", "Sell monsters"}, {CardList}},
		{{"menu 3", "Sell monsters", "ui/card_cell", "Sell", "Yes"}, {}},
		{{"menu 3", "ui/card_cell", "Evolve", "way", "row/floor", "row/helper", "Choose", "Teams"},
			{TeamConfirm, SupportSelect, FloorSelect, Evolution, CardList}},
		{{"area 8", "area 8", "OK", "OK", "What is on?", "Read the news"}, {AreaCarousel}},
	};
	CardCollection& box = GameServer::Player().profile->cards;
	box.limit = box.Count(); // until he sells one
	// The server's record gets the same limit as the game's, so that both take the box for full.
	Json state = server.ReadPlayer();
	state["box"] = box.limit;
	server.WritePlayer(state);
	for (auto [buttons, back] : ways) {
		SCOPED_TRACE(buttons.back());
		Press(buttons);
		// The loop copies the row, so the map can be added: {CardList} becomes CardList, AreaMap,
		// and {} becomes AreaMap alone.
		back.push_back(AreaMap);
		EXPECT_THAT(Return(), testing::ElementsAreArray(back));
		// The next way would start on a wrong screen.
		if (HasFailure()) return;
	}
}

// Nobody comes back past a battle.
TEST_F(WayBack, BeginsAfterABattle) {
	Press({"area 1", "area 1", "row/stage", "row/floor", "row/helper", "Choose", "Start"});
	ASSERT_TRUE(player->Plays([&] { return player->FreeBattle() != nullptr; })) << player->Dialog();
	player->Back();
	Reach(ScreenId::Pause);
	Press({"My team"});
	Reach(ScreenId::TeamOverview);
	player->Back();
	Reach(ScreenId::Pause);
	Press({"Give up", "Give up", "Monsters"});
	Reach(ScreenId::CardList);
	EXPECT_THAT(Return(), testing::ElementsAre(ScreenId::AreaMap));
}
