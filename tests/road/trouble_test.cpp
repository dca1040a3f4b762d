#include "game/net/floors.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/game_main.h"
#include "platform/database.h"
#include "tests/net/test_server.h"
#include "tests/road/somebody.h"
#include "tests/temporary_folder.h"

#include <gtest/gtest.h>

namespace {

constexpr int some = -1; // as many as he finds

struct Purse {
	int stamina, diamonds, box, cards, exp;
	bool operator==(const Purse&) const = default;
	friend void PrintTo(const Purse& purse, std::ostream* out) {
		*out << purse.stamina << " stamina, " << purse.diamonds << " diamonds, " << purse.cards << " cards of "
			 << purse.box << ", " << purse.exp << " experience";
	}
};

Purse AsThePlayerSees() {
	const OwnPlayerRecord& profile = *GameServer::Player().profile;
	const GameJSON::UserRecord& user = profile.user;
	return {user.stamina, user.diamonds, user.box, profile.cards.Count(), user.exp};
}

Purse AsTheServerKnows(const std::filesystem::path& data) {
	Database players(data / "players.db", "");
	const Json state = *ParseJson(players.Run("SELECT state FROM players").value->at(0).Text(0));
	return {state["stamina"], state["diamonds"], state["box"], int(state["cards"].size()), state["exp"]};
}

bool IsAtTheMenu() {
	const int screen = ScreenManager::CurrentScreenKind();
	return !BattleScene::Current() && screen != 0 && screen != ScreenId::TitleLogin && screen != ScreenId::Waiting;
}

int Continues() { return BattleScene::Current()->battle->state.tallies.continues; }

// One thing that somebody wants of an evening: how he knows that he has it, what he presses on his way there
// (on every screen: 0), and what he owns when he has it, whatever went wrong on the way.
struct Wish {
	const char* what;
	std::function<bool(const Somebody&)> isFulfilled;
	std::vector<std::pair<int, const char*>> way;
	Purse left;
	Fn inBattle = {};
};

const Wish evening[] = {
	{"enters a floor", [](const Somebody& player) { return player.FreeBattle() != nullptr; }, {},
		{48, 30, 50, 5, 0}},
	{"gives up", [](const Somebody&) { return IsAtTheMenu() && !GameServer::BattlePending(); },
		{{ScreenId::Pause, "Give up"}}, {48, 30, 50, 5, 0}, [] { Engine::Get().input.Press(Input::Key::Escape); }},
	{"fills his stamina", [](const Somebody&) { return IsAtTheMenu() && GameServer::Player().IsStaminaFull(); },
		{{0, "Full stamina"}, {0, "menu 4"}}, {51, 29, 50, 5, 0}},
	{"buys places", [](const Somebody&) { return IsAtTheMenu() && AsThePlayerSees().box > 50; },
		{{0, "A larger card box"}, {0, "menu 4"}}, {51, 28, 55, 5, 0}},
	{"draws a card", [](const Somebody&) { return IsAtTheMenu() && AsThePlayerSees().cards > 5; },
		{{0, "One card"}, {0, "Lucky draws"}, {0, "menu 4"}}, {51, 23, 55, 6, 0}},
	{"sells it", [](const Somebody&) { return IsAtTheMenu() && AsThePlayerSees().cards == 5; },
		{{ScreenId::CardSelect, "Sell"}, {ScreenId::CardSelect, "ui/card_cell"}, {0, "Sell cards"},
			{0, "menu 3"}, {0, "Skip"}},
		{51, 23, 55, 5, 0}},
	{"enters again", [](const Somebody& player) { return player.FreeBattle() != nullptr; }, {{ScreenId::CardSelect, "menu 1"}, {ScreenId::CardList, "menu 1"}},
		{48, 23, 55, 5, 0}},
	{"pays to go on", [](const Somebody& player) { return player.FreeBattle() && Continues() == 1; }, {},
		{48, 22, 55, 5, 0},
		[] { BattleScene::Current()->battle->rules.DamageTeamDirect(-1e6f); }},
	{"wins", [](const Somebody& player) { return player.IsHomeWithAVictory(); }, {}, {53, 22, 55, some, 30}},
};

// Says "Back" whenever something goes wrong, and simply asks again for what he wants.
class Stubborn {
public:
	Stubborn(Somebody& player, unsigned seed) : player(player), random(seed) {
		player.ownWay = [this] { return Act(); };
	}
	bool Gets(const Wish& wanted) {
		wish = &wanted;
		return player.Plays([&] { return player.Dialog().empty() && wanted.isFulfilled(player); });
	}

private:
	bool Act() {
		if (player.Dialog().find("Try again") != std::string::npos) {
			++troubles;
			screensBack = random.Range(0, 4);
			return player.Tap("Back");
		}
		if (!player.Dialog().empty()) return player.Tap("OK");
		const bool isOnTheWay = player.Screen() > ScreenId::AreaMap && player.Screen() <= ScreenId::TeamConfirm;
		if (isOnTheWay && screensBack-- > 0) {
			player.Back();
			return true;
		}
		if (player.Screen() == ScreenId::SupportSelect) { // any of them
			player.Tap(Vec2(320, 320 + 110 * random.Range(0, 3)));
			return true;
		}
		for (const auto& [screen, button] : wish->way)
			if ((screen == 0 || screen == player.Screen()) && player.Tap(button)) return true;
		if (IsAtTheMenu() && GameServer::ClearPending()) {
			GameMain::RestartGame();
			return true;
		}
		if (!player.FreeBattle() || !wish->inBattle) return false;
		wish->inBattle();
		return true;
	}

	Somebody& player;
	const Wish* wish = nullptr;
	Random random;
	int screensBack = 0; // until he tries again

public:
	int troubles = 0;
};

class Trouble : public testing::TestWithParam<int> {};

} // namespace

TEST_P(Trouble, CostsNothingWhoeverGivesUpAndGoesOn) {
	TestServer server;
	const TemporaryFolder data;
	server->faults.Seed(GetParam());
	for (const Fault::Kind kind : {Fault::Drop, Fault::Lose})
		server->faults.Add({.kind = kind, .times = 1'000'000, .percent = GetParam() ? 22 : 0});
	Somebody player(data.path, server->Address());
	Stubborn stubborn(player, GetParam());
	for (const Wish& wish : evening) {
		SCOPED_TRACE(wish.what);
		ASSERT_TRUE(stubborn.Gets(wish)) << player.Screen() << player.Dialog();
		Purse left = wish.left;
		if (left.cards == some) left.cards = AsThePlayerSees().cards;
		EXPECT_EQ(AsTheServerKnows(server.settings.data), left);
		EXPECT_EQ(AsThePlayerSees(), left);
	}
	std::cout << stubborn.troubles << " troubles" << std::endl;
}

INSTANTIATE_TEST_SUITE_P(Road, Trouble, testing::Range(0, 5));
