#include "game/net/game_server.h"
#include "game/ui/framework/grid_list_screen.h"
#include "game/ui/game_main.h"
#include "platform/database.h"
#include "tests/road/screen_walk.h"

namespace {

const OwnPlayerRecord& Me() { return *GameServer::Player().profile; }

// Somebody who came as far as a floor without ever opening his card box.
class Growth : public ScreenWalk {
protected:
	// What the floors before this one have left another player, who won each of them so often, is his.
	void ComeAsFarAs(int floor, int times) {
		RawClient scout(server->Address(), "scout");
		const std::vector<int> team = scout.Login().teams->decks[0];
		for (int next = 101; next < floor; ++next)
			for (int i = 0; i < times; ++i) {
				server.clock.now += 3600; // for the stamina
				const auto entered = scout.Ask(request::FloorEnter{.floor = next, .cards = team});
				ASSERT_TRUE(entered.data) << next << scout.last.text;
				request::FloorClear clear{.floor = next, .index = int(entered.data->waves.size())};
				clear.label = entered.data->label;
				ASSERT_TRUE(scout.Ask(clear).data) << next << scout.last.text;
			}
		Database players(server.settings.data / "players.db", "");
		const std::string own = std::to_string(Me().user.uid);
		const auto rows = *players.Run("SELECT state FROM players WHERE uid = " + scout.uid).value;
		Json state = *ParseJson(rows.at(0).Text(0));
		state["uid"] = Me().user.uid;
		players.Run("UPDATE players SET state = ? WHERE uid = " + own, {state.dump()});
		GameMain::RestartGame();
		player->Run(1);
		ASSERT_TRUE(player->Plays([&] { return player->Screen() == ScreenId::AreaMap; })) << player->Dialog();
		Reach(ScreenId::AreaMap);
	}
	// What explains a new screen is read and put away first.
	void ReadHints(const char* wanted) {
		Settle();
		while (
			!HasFailure() && !player->Dialog().empty() && player->Dialog().find(wanted) == std::string::npos)
			Press({"OK"});
	}
	void Touch(std::initializer_list<const char*> buttons) {
		for (const char* button : buttons) {
			ReadHints(button);
			Press({button});
		}
	}
	// Into the floor with the team as it is and the weakest who offers to help. True: won.
	bool Fight(const char* stage, const char* floor) {
		EXPECT_TRUE(player->Plays([&] { return player->Screen() == ScreenId::FloorList; }));
		Touch({stage, floor});
		EXPECT_TRUE(player->Reaches(ScreenId::SupportSelect)) << player->Screen() << player->Dialog();
		Settle();
		const auto& helpers = GameServer::Player().helpers;
		const RemotePlayerPtr weakest = *std::ranges::min_element(
			helpers, {}, [](const RemotePlayerPtr& helper) { return helper->FeaturedCard()->Level(); });
		Touch({weakest->name.c_str(), "Choose"});
		player->engine.random = Random(1); // it throws the gems, both times the same
		Touch({"Start"});
		EXPECT_TRUE(player->Plays([&] { return player->FreeBattle() != nullptr; })) << player->Dialog();
		const auto isOver = [&] { return !BattleScene::Current() || !player->Dialog().empty(); };
		EXPECT_TRUE(player->Plays(isOver)) << "it never ends";
		const bool isWon = player->Dialog().empty();
		if (isWon)
			EXPECT_TRUE(player->Plays([&] { return player->Screen() == ScreenId::AreaMap; }));
		else
			Touch({"No", "Yes", "Map"});
		Reach(ScreenId::AreaMap);
		return isWon;
	}
	static constexpr float endOfList = 740; // what lies below is half hidden

	// The cards in view that suit, in their order. Returns how many he touched.
	int TouchCards(int most, const std::function<bool(const Card&)>& suits) {
		ReadHints("no other");
		int count = 0;
		for (const CardCell* cell : dynamic_cast<GridListScreen&>(*ScreenManager::CurrentScreen()).Cells()) {
			if (count == most || !cell->Data().card || !suits(*cell->Data().card)) continue;
			const Vec3 middle = cell->Object().Get<BoxCollider>()->WorldBounds().centre;
			if (-middle.y > endOfList) break;
			player->Tap(Vec2(middle.x, -middle.y));
			++count;
		}
		return count;
	}
	void TouchCard(int uid) {
		EXPECT_EQ(TouchCards(1, [uid](const Card& card) { return card.uid == uid; }), 1) << uid;
	}
	void GoTo(std::initializer_list<const char*> buttons, int screen) {
		Touch(buttons);
		Reach(screen);
	}
	void Evolve(int uid) {
		TouchCard(uid);
		GoTo({"Evolve"}, ScreenId::Evolution);
		GoTo({"Evolve"}, ScreenId::EvolutionResult);
		GoTo({"Card box"}, ScreenId::CardList);
	}
	// With the first cards that he sees and doesn't fight with.
	void PowerUp(int uid) {
		GoTo({"Power up"}, ScreenId::CardList);
		TouchCard(uid);
		Reach(ScreenId::PowerUp);
		GoTo({"ui/card_cell"}, ScreenId::CardPick);
		EXPECT_GT(TouchCards(5, [](const Card& card) { return !card.IsInUse(); }), 0);
		GoTo({"Take these"}, ScreenId::PowerUp);
		GoTo({"Power up"}, ScreenId::PowerUpResult);
		for (int i = 0; i < 2; ++i) player->Tap(Vec2(320, 400)); // ends the show, then the counting
		GoTo({"Card box"}, ScreenId::CardList);
	}
};

} // namespace

TEST_F(Growth, WinsTheFloorThatWasLost) {
	Open(data.path);
	ComeAsFarAs(106, 4);
	ASSERT_FALSE(Fight("Reedwater Marsh", "The Proving Stones"));

	// The last of the team makes room for a newcomer.
	const std::vector<int> old = GameServer::Player().ActiveTeam().Uids();
	GoTo({"menu 2"}, ScreenId::Team);
	GoTo({"place 5"}, ScreenId::MemberPick);
	EXPECT_EQ(TouchCards(1, [](const Card& card) { return !card.IsInUse() && card.CanEvolve(); }), 1);
	GoTo({"Choose"}, ScreenId::Team);
	const std::vector<int> team = GameServer::Player().ActiveTeam().Uids();
	EXPECT_NE(team, old);
	player->Back();
	Reach(ScreenId::AreaMap);

	GoTo({"menu 3"}, ScreenId::CardList);
	Evolve(team[0]);
	for (const int uid : team) PowerUp(uid);
	player->Back();
	Reach(ScreenId::AreaMap);
	EXPECT_TRUE(Fight("Reedwater Marsh", "The Proving Stones"));
}
