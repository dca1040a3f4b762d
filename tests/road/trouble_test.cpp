#include "game/net/floors.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/game_main.h"
#include "platform/database.h"
#include "server/local/local_server.h"
#include "tests/net/test_server.h"
#include "tests/road/somebody.h"
#include "tests/temporary_folder.h"

#include <atomic>
#include <fcntl.h>
#include <fstream>
#include <gtest/gtest.h>
#include <sys/wait.h>

// Somebody's evening, a wish at a time. Whatever goes wrong on the way, each leaves what it costs, once.

namespace {

struct Purse {
	int stamina, diamonds, box, cards, exp;
	bool operator==(const Purse&) const = default;
	friend void PrintTo(const Purse& purse, std::ostream* out) {
		*out << purse.stamina << " stamina, " << purse.diamonds << " diamonds, " << purse.cards
			 << " cards of " << purse.box << ", " << purse.exp << " experience";
	}
};

constexpr int some = -1; // cards, as many as he finds

Purse AsHeSees() {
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
	return !BattleScene::Current() && screen != 0 && screen != ScreenId::TitleLogin &&
		   screen != ScreenId::Waiting;
}

int Continues() { return BattleScene::Current()->battle->state.tallies.continues; }
void OpenMenu() { Engine::Get().input.Press(Input::Key::Escape); }
void Fall() { BattleScene::Current()->battle->rules.DamageTeamDirect(-1e6f); }

struct Wish {
	const char* what;
	Purse left;
	std::function<bool(const Somebody&)> isFulfilled;  // as he sees it
	std::vector<std::pair<int, const char*>> way = {}; // what he presses on which screen; 0: on any
	Fn inBattle = {};
};

const Wish evening[] = {
	{"enters a floor", {48, 30, 50, 5, 0},
		[](const Somebody& player) { return player.FreeBattle() != nullptr; }},
	{"gives up", {48, 30, 50, 5, 0},
		[](const Somebody&) { return IsAtTheMenu() && !GameServer::BattlePending(); },
		{{ScreenId::Pause, "Give up"}}, OpenMenu},
	{"fills his stamina", {51, 29, 50, 5, 0},
		[](const Somebody&) { return IsAtTheMenu() && GameServer::Player().IsStaminaFull(); },
		{{0, "Full stamina"}, {0, "menu 4"}}},
	{"buys places", {51, 28, 55, 5, 0}, [](const Somebody&) { return IsAtTheMenu() && AsHeSees().box > 50; },
		{{0, "A larger monster box"}, {0, "menu 4"}}},
	{"draws a card", {51, 23, 55, 6, 0},
		[](const Somebody&) { return IsAtTheMenu() && AsHeSees().cards > 5; },
		{{0, "One monster"}, {0, "Lucky draws"}, {0, "menu 4"}}},
	{"sells it", {51, 23, 55, 5, 0}, [](const Somebody&) { return IsAtTheMenu() && AsHeSees().cards == 5; },
		{{ScreenId::CardSelect, "Sell"}, {ScreenId::CardSelect, "ui/card_cell"}, {0, "Sell monsters"},
			{0, "menu 3"}, {0, "Skip"}}},
	{"enters again", {48, 23, 55, 5, 0},
		[](const Somebody& player) { return player.FreeBattle() != nullptr; },
		{{ScreenId::CardSelect, "menu 1"}, {ScreenId::CardList, "menu 1"}}},
	{"pays to go on", {48, 22, 55, 5, 0},
		[](const Somebody& player) { return player.FreeBattle() && Continues() == 1; }, {}, Fall},
	{"wins", {53, 22, 55, some, 30}, [](const Somebody& player) { return player.IsHomeWithAVictory(); }},
};

// Says "Back" whenever something goes wrong, and asks again for what he wants, maybe in other company.
class Stubborn : public Somebody {
public:
	Stubborn(const std::filesystem::path& data, const std::string& server, int seed)
		: Somebody(data, server), random(seed) {
		ownWay = [this] { return Act(); };
	}
	void Gets(const Wish& wanted) {
		wish = &wanted;
		SCOPED_TRACE(wish->what);
		ASSERT_TRUE(Plays([this] { return Dialog().empty() && wish->isFulfilled(*this); }))
			<< Screen() << Dialog();
		Purse left = wish->left;
		if (left.cards == some) left.cards = AsHeSees().cards;
		ASSERT_EQ(AsHeSees(), left);
	}

private:
	bool Act() {
		if (Dialog().find("Try again") != std::string::npos) {
			screensBack = random.Range(0, 4);
			return Tap("Back");
		}
		if (!Dialog().empty()) return Tap("OK");
		if (IsAtTheMenu() && GameServer::ClearPending()) { // he wants to see his victory
			GameMain::RestartGame();
			return true;
		}
		if (Screen() > ScreenId::AreaMap && Screen() <= ScreenId::TeamConfirm && screensBack-- > 0) {
			Back();
			return true;
		}
		if (Screen() == ScreenId::SupportSelect) {
			Tap(Vec2(320, 320 + 110 * random.Range(0, 3))); // any of them
			return true;
		}
		for (const auto& [screen, button] : wish->way)
			if ((screen == 0 || screen == Screen()) && Tap(button)) return true;
		if (!FreeBattle() || !wish->inBattle) return false;
		wish->inBattle();
		return true;
	}

	const Wish* wish = nullptr;
	Random random;
	int screensBack = 0; // until he tries again
};

std::atomic<int> filesLeft = -1; // before this process is killed; below 0: it isn't
bool losesTheLast = false;
constexpr int killed = 9;

// Goes on where he was, until he has all that he wanted or is killed.
[[noreturn]] void Live(const std::filesystem::path& data, const std::string& server,
	const std::filesystem::path& notes, int seed) {
	std::error_code none;
	Stubborn player(data, server, seed);
	for (auto had = std::filesystem::exists(notes) ? std::filesystem::file_size(notes, none) : 0;
		 had < std::size(evening) && !testing::Test::HasFailure(); ++had) {
		player.Gets(evening[had]);
		std::ofstream(notes, std::ios::app) << '.';
	}
	std::cout << std::flush;
	_exit(testing::Test::HasFailure());
}

// More of them: EVENINGS=300 test_road --gtest_filter='*Evening*'
int Evenings() {
	const char* wanted = std::getenv("EVENINGS");
	return wanted ? std::atoi(wanted) : 3;
}

class AnEvening : public testing::TestWithParam<int> {};

} // namespace

// Files are all that a killed game leaves, and each takes its place by this call.
extern "C" int rename(const char* from, const char* to) noexcept {
	const bool isLast = --filesLeft == 0;
	if (isLast && losesTheLast) _exit(killed);
	const int result = renameat(AT_FDCWD, from, AT_FDCWD, to);
	if (isLast) _exit(killed);
	return result;
}

TEST_P(AnEvening, CostsWhatItShouldWithAnswersLost) {
	TestServer server;
	const TemporaryFolder data;
	server->faults.Seed(GetParam());
	constexpr int often = 1'000'000;
	server->faults.Add({.kind = Fault::Drop, .times = often, .percent = 20});
	server->faults.Add({.kind = Fault::Lose, .times = often, .percent = 20});
	server->faults.Add({.kind = Fault::Lose, .times = often, .seconds = 0.02, .percent = 5});
	Stubborn player(data.path, server->Address(), GetParam());
	for (const Wish& wish : evening) {
		player.Gets(wish);
		ASSERT_FALSE(HasFailure());
		EXPECT_EQ(AsTheServerKnows(server.settings.data), AsHeSees());
	}
}

TEST_P(AnEvening, CostsWhatItShouldWithGameAndServerKilled) {
	const TemporaryFolder data, players;
	LocalServer server(players.path, SERVER_PROGRAM);
	const std::string address = server.Address(); // only one process can read it
	ASSERT_NE(address, "") << server.Trouble();
	Random random(GetParam());
	int status = 0;
	do {
		const int files = random.Range(8, 45), loses = random.Range(0, 2);
		const pid_t game = fork();
		if (game == 0) {
			filesLeft = files;
			losesTheLast = loses;
			Live(data.path, address, players.path / "notes", files);
		}
		waitpid(game, &status, 0);
		server.Kill();
		server.KeepAlive();
		ASSERT_EQ(server.Address(), address) << server.Trouble();
	} while (WIFEXITED(status) && WEXITSTATUS(status) == killed);
	EXPECT_EQ(status, 0);
	EXPECT_EQ(AsTheServerKnows(players.path).diamonds, std::end(evening)[-1].left.diamonds);
}

INSTANTIATE_TEST_SUITE_P(Road, AnEvening, testing::Range(0, Evenings()));
