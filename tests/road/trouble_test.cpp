/*
 * Plays the same list of wishes under lost answers and under killed processes, and compares what
 * the player has with what the server has stored. Stubborn fulfils one wish at a time through the
 * ownWay hook of Somebody and checks the purse after each. For the killed games, a rename defined
 * here ends the process at a chosen file, and a file of notes tells the next process where to go
 * on. The other tests take single troubles: late news, a restarted server, damaged files, changed
 * accounts and midnights.
 */
#include "game/account/switch_login.h"
#include "game/bridge/publisher_service.h"
#include "game/core/prefs_store.h"
#include "game/data/login_type.h"
#include "game/data/login_value.h"
#include "game/friends/friend_flow.h"
#include "game/friends/ranking_manager.h"
#include "game/net/account.h"
#include "game/net/floors.h"
#include "game/net/progress_step.h"
#include "game/net/shop.h"
#include "game/ui/dialogs/dialog_window.h"
#include "game/ui/framework/list_places.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/game_main.h"
#include "server/local/local_server.h"
#include "tests/net/test_server.h"
#include "tests/road/zq_player.h"

#include <atomic>
#include <fcntl.h>
#include <fmt/format.h>
#include <fstream>
#include <gtest/gtest.h>
#include <sys/wait.h>

// Somebody's evening, a wish at a time. Whatever goes wrong on the way, each leaves what it costs, once.

namespace {

struct Purse {
	int stamina, diamonds, box, cards, exp;
	// Compares all five amounts, so a wish that takes the right price but also touches something
	// else fails too.
	bool operator==(const Purse&) const = default;
	friend void PrintTo(const Purse& purse, std::ostream* out) {
		*out << purse.stamina << " stamina, " << purse.diamonds << " diamonds, " << purse.cards
			 << " cards of " << purse.box << ", " << purse.exp << " experience";
	}
};

constexpr int some = -1; // cards, as many as he finds

Purse AsHeSees() {
	// Needs a player who is logged in, as the profile is read without a check.
	const OwnPlayerRecord& profile = *GameServer::Player().profile;
	const GameJSON::UserRecord& user = profile.user;
	return {user.stamina, user.diamonds, user.box, profile.cards.Count(), user.exp};
}

Purse AsTheServerKnows(const std::filesystem::path& data) {
	// Read from the server's files and not by a request, so that the comparison adds no exchange
	// which could change or repair something.
	const Json state = ReadPlayerIn(data);
	return {state["stamina"], state["diamonds"], state["box"], int(state["cards"].size()), state["exp"]};
}

// Every card, and what else he has.
std::string AllThatHeSees() {
	const OwnPlayerRecord& profile = *GameServer::Player().profile;
	std::string all = fmt::format("{} coins, {} points", profile.user.coins, profile.user.friendPoints);
	for (const auto& [uid, card] : profile.cards.cards)
		all += fmt::format("\n{}: {} with {}", uid, card->id, card->Exp());
	return all;
}

// Has to keep the shape and the order of AllThatHeSees, because the two are compared as plain
// text.
std::string AllThatTheServerKnows(const std::filesystem::path& data) {
	const Json state = ReadPlayerIn(data);
	std::string all = fmt::format("{} coins, {} points", int(state["coins"]), int(state["friend_points"]));
	for (const Json& card : state["cards"])
		all += fmt::format("\n{}: {} with {}", int(card["uid"]), int(card["monster"]), int(card["exp"]));
	return all;
}

bool IsAtTheMenu() {
	const int screen = ScreenManager::CurrentScreenKind();
	return !BattleScene::Current() && screen != 0 && screen != ScreenId::TitleLogin &&
		   screen != ScreenId::Waiting;
}

// To be asked during a battle only; the wish that uses it asks for FreeBattle first.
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

// The last step stands first, because the first button that can be pressed is taken. From the map
// he finds only "menu 4", then "Lucky draws", then "One monster"; the other way round he would
// press the menu again and again.
const std::vector<std::pair<int, const char*>> toDraw{{0, "One monster"}, {0, "Lucky draws"}, {0, "menu 4"}};

// The order counts, since each purse continues the one before. Filling stamina takes the diamonds
// from 30 to 29, places to 28, two draws at 5 each to 18, and going on to 17. Entering a floor
// takes 3 stamina, 51 to 48. A price charged twice shows at the wish where it happens.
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
		[](const Somebody&) { return IsAtTheMenu() && AsHeSees().cards > 5; }, toDraw},
	{"looks at his rewards", {51, 23, 55, 6, 0},
		[](const Somebody& player) { return player.Screen() == ScreenId::Rewards; },
		{{0, "Rewards"}, {0, "menu 5"}, {0, "Skip"}}},
	{"looks at the ranking", {51, 23, 55, 6, 0},
		[](const Somebody& player) { return player.Screen() == ScreenId::Ranking; },
		{{0, "Ranking"}, {0, "menu 5"}, {0, "Skip"}}},
	{"sells it", {51, 23, 55, 5, 0}, [](const Somebody&) { return IsAtTheMenu() && AsHeSees().cards == 5; },
		{{ScreenId::CardSelect, "Sell"}, {ScreenId::CardSelect, "ui/card_cell"}, {0, "Sell monsters"},
			{0, "menu 3"}, {0, "Skip"}}},
	{"draws another", {51, 18, 55, 6, 0},
		[](const Somebody&) { return IsAtTheMenu() && AsHeSees().cards > 5; }, toDraw},
	{"powers up a monster", {51, 18, 55, 5, 0},
		[](const Somebody&) { return IsAtTheMenu() && AsHeSees().cards == 5; },
		{{ScreenId::PowerUp, "Power up"}, {ScreenId::PowerUp, "ui/card_cell"},
			{ScreenId::CardPick, "Take these"}, {ScreenId::CardPick, "ui/card_cell"},
			{ScreenId::CardList, "Power up"}, {ScreenId::CardList, "ui/card_cell"}, {0, "menu 3"}}},
	{"enters again", {48, 18, 55, 5, 0},
		[](const Somebody& player) { return player.FreeBattle() != nullptr; },
		{{ScreenId::PowerUpResult, "menu 1"}, {ScreenId::PowerUp, "menu 1"}, {ScreenId::CardList, "menu 1"}}},
	{"pays to go on", {48, 17, 55, 5, 0},
		[](const Somebody& player) { return player.FreeBattle() && Continues() == 1; }, {}, Fall},
	{"wins", {53, 17, 55, some, 30}, [](const Somebody& player) { return player.IsHomeWithAVictory(); }},
};

// Says "Back" whenever something goes wrong, and asks again for what he wants, maybe in other company.
class Stubborn : public Somebody {
public:
	Stubborn(const std::filesystem::path& data, const std::string& server, int seed)
		: Somebody(data, server), random(seed) {
		// Somebody::Act isn't virtual, so this Act only hides it and is called through the hook.
		// False hands the turn back to the usual behaviour, which also answers the message boxes
		// without an "OK".
		ownWay = [this] { return Act(); };
	}
	void Gets(const Wish& wanted) {
		wish = &wanted;
		SCOPED_TRACE(wish->what);
		// An open message box keeps the wish unfulfilled, so trouble is answered before the purse
		// is counted.
		ASSERT_TRUE(Plays([this] { return Dialog().empty() && wish->isFulfilled(*this); }))
			<< Screen() << Dialog();
		Purse left = wish->left;
		// What he finds on the floor varies, so his own count is taken over here and the other
		// four amounts are still compared.
		if (left.cards == some) left.cards = AsHeSees().cards;
		ASSERT_EQ(AsHeSees(), left);
	}

private:
	bool Act() {
		if (Dialog().find("Try again") != std::string::npos) {
			// From 0 to 3 screens, as the upper end is excluded. With 2 he leaves two screens
			// before he follows his way again, and so may repeat the request from another state of
			// the game.
			screensBack = random.Range(0, 4);
			return Tap("Back");
		}
		if (!Dialog().empty()) return Tap("OK");
		if (IsAtTheMenu() && GameServer::ClearPending()) { // he wants to see his victory
			GameMain::RestartGame();
			return true;
		}
		// The count goes down only on these screens, since the conditions before it are tested
		// first. Below zero it simply means no more going back, until the next trouble sets it.
		if (Screen() > ScreenId::AreaMap && Screen() <= ScreenId::TeamConfirm && screensBack-- > 0) {
			Back();
			return true;
		}
		if (Screen() == ScreenId::SupportSelect) {
			// The rows are touched at a height of 320, 430 or 540.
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
	// Hides the member of the same name in Somebody, which goes on choosing the moves in battle
	// with its own seed. This one decides about detours and helpers.
	Random random;
	int screensBack = 0; // until he tries again
};

// Atomic, since files may be renamed on more than one thread. Counting down from -1 leads away
// from 0, so the process that runs the tests isn't ended by it.
std::atomic<int> filesLeft = -1; // before this process is killed; below 0: it isn't
bool losesTheLast = false;
// Has to differ from 0 and 1, with which a game ends that wasn't killed.
constexpr int killed = 9;

// Goes on where he was, until he has all that he wanted or is killed.
[[noreturn]] void Live(const std::filesystem::path& data, const std::string& server,
	const std::filesystem::path& notes, int seed) {
	std::error_code none;
	Stubborn player(data, server, seed);
	// The notes hold one dot for each wish fulfilled, so their size is the index of the next:
	// after three dots a new process begins with evening[3].
	for (auto had = std::filesystem::exists(notes) ? std::filesystem::file_size(notes, none) : 0;
		 had < std::size(evening) && !testing::Test::HasFailure(); ++had) {
		player.Gets(evening[had]);
		std::ofstream(notes, std::ios::app) << '.';
	}
	std::cout << std::flush;
	// Leaves without destructors and without going back into the test runner, of which this
	// process is a forked copy. Nothing is flushed on this way, hence the line before.
	_exit(testing::Test::HasFailure());
}

// More of them: EVENINGS=300 test_road --gtest_filter='*Evening*'
int Evenings() {
	const char* wanted = std::getenv("EVENINGS");
	// A text that isn't a number counts as 0, and then there are no evenings.
	return wanted ? std::atoi(wanted) : 3;
}

class AnEvening : public testing::TestWithParam<int> {};

} // namespace

// Files are all that a killed game leaves, and each takes its place by this call.
extern "C" int rename(const char* from, const char* to) noexcept {
	// This definition takes the place of the one in the C library for the whole program. It moves
	// the file with renameat, which does the same work and doesn't lead back here.
	const bool isLast = --filesLeft == 0;
	// Two moments matter: killed before the move, the old file is still in place; killed after it,
	// the new one is there but the game hasn't gone on.
	if (isLast && losesTheLast) _exit(killed);
	const int result = renameat(AT_FDCWD, from, AT_FDCWD, to);
	if (isLast) _exit(killed);
	return result;
}

TEST_P(AnEvening, CostsWhatItShouldWithAnswersLost) {
	TestServer server;
	const TemporaryFolder data;
	// The number of the test seeds both the faults and the player's detours, so each evening takes
	// another course.
	server->faults.Seed(GetParam());
	constexpr int often = 1'000'000;
	server->faults.Add({.kind = Fault::Drop, .times = often, .percent = 20});
	server->faults.Add({.kind = Fault::Lose, .times = often, .percent = 20});
	server->faults.Add({.kind = Fault::Lose, .times = often, .seconds = 0.02, .percent = 5});
	Stubborn player(data.path, server->Address(), GetParam());
	for (const Wish& wish : evening) {
		player.Gets(wish);
		// A failed assertion in Gets leaves only Gets, so the test has to stop here by itself.
		ASSERT_FALSE(HasFailure());
		EXPECT_EQ(AsTheServerKnows(server.settings.data), AsHeSees()) << wish.what;
		EXPECT_EQ(AllThatTheServerKnows(server.settings.data), AllThatHeSees()) << wish.what;
	}
}

TEST_P(AnEvening, CostsWhatItShouldWithGameAndServerKilled) {
	const TemporaryFolder data, players;
	WriteFile(players.path / "news.json", AsBytes("{}")); // today may be a day of lower prices
	LocalServer server(players.path, SERVER_PROGRAM);
	const std::string address = server.Address(); // only one process can read it
	ASSERT_NE(address, "") << server.Trouble();
	Random random(GetParam());
	int status = 0;
	do {
		// The game may rename from 8 to 44 files before it ends, and in about half of the cases
		// the last one isn't moved.
		const int files = random.Range(8, 45), loses = random.Range(0, 2);
		const pid_t game = fork();
		if (game == 0) {
			// Set after the fork, so it changes the copy in the child alone. Live doesn't return,
			// and what follows runs in the parent.
			filesLeft = files;
			losesTheLast = loses;
			Live(data.path, address, players.path / "notes", files);
		}
		waitpid(game, &status, 0);
		// The server is killed after each game as well. It has to come back at the same address,
		// which the next game is given again.
		server.Kill();
		server.KeepAlive();
		ASSERT_EQ(server.Address(), address) << server.Trouble();
	} while (WIFEXITED(status) && WEXITSTATUS(status) == killed);
	// Zero means that the last game ended by itself, without a signal and without a failed check.
	EXPECT_EQ(status, 0);
	EXPECT_EQ(AsTheServerKnows(players.path).diamonds, std::end(evening)[-1].left.diamonds);
}

TEST(LostAnswers, AreToldWithoutAnotherRequest) {
	TestServer server;
	const TemporaryFolder data;
	Somebody player(data.path, server->Address(), Display::Offscreen);
	ASSERT_TRUE(player.Reaches(ScreenId::TitleLogin));
	ASSERT_TRUE(player.Plays([] { return IsAtTheMenu(); }));
	const auto reads = [&](const char* text) {
		return player.Until([&] { return player.Dialog().find(text) != std::string::npos; });
	};
	server->faults.Add({.kind = Fault::Drop, .path = "draw/"});
	// Called directly and with empty callbacks, so no screen waits for the result. The news has to
	// reach him in another way.
	GameServer::LuckyDrawA(GameServer::DrawKind::Paid, {}, {});
	ASSERT_TRUE(reads("No answer"));
	player.Run(0.5f);
	player.Tap("Back");
	ASSERT_TRUE(reads("Your draw is done"));
	EXPECT_EQ(AsHeSees(), AsTheServerKnows(server.settings.data));
	player.Run(0.5f);
	player.Shoot("late_news");
	player.Tap("OK");
	EXPECT_TRUE(player.Until([&] { return player.Dialog().empty(); }));
}

TEST(AVictory, ArrivesOnceTheServerAnswersAgain) {
	TestServer server;
	const TemporaryFolder data;
	Somebody player(data.path, server->Address());
	// Enough times to cover all the repeated tries until the faults are cleared.
	server->faults.Add({.kind = Fault::Lose, .path = "floor/clear", .times = 1000});
	const auto isAsked = [&] { return player.Dialog().find("No answer") != std::string::npos; };
	ASSERT_TRUE(player.Plays(isAsked)) << player.Screen() << player.Dialog();
	player.Run(0.5f);
	player.Tap("Back");
	ASSERT_TRUE(player.Reaches(ScreenId::AreaMap));
	EXPECT_FALSE(player.IsHomeWithAVictory());
	server->faults.Clear();
	// Until touches nothing, so the game has to deliver the victory by itself.
	EXPECT_TRUE(player.Until([&] { return player.IsHomeWithAVictory(); })) << player.Dialog();
}

TEST(AServer, ThatIsBackSoonIsHeardWithoutAQuestion) {
	TestServer server;
	const TemporaryFolder data;
	Somebody player(data.path, server->Address());
	ASSERT_TRUE(player.Plays([&] { return player.Screen() == ScreenId::FloorSelect; })) << player.Dialog();
	player.Run(1);
	// Replaces the short pause of 0.05 from the constructor, as the game must still be waiting
	// when the server is back.
	player.game.services.calls.limits.pause = 10;
	player.game.services.calls.limits.nextTry = 0.2;
	server.Stop();
	player.Tap("row/floor");
	// Makes sure that the request has met the stopped server. Restarted too early, the server
	// might answer at once and nothing would be tested.
	EXPECT_TRUE(player.Until(DialogWindow::IsWaiting));
	server.Restart();
	EXPECT_TRUE(player.Reaches(ScreenId::SupportSelect));
	EXPECT_EQ(player.Dialog(), "");
}

// In the middle of a battle, and in whatever small file it is.
TEST(AWrongCharacter, ChangesNothingForThePlayer) {
	namespace fs = std::filesystem;
	constexpr std::uintmax_t small = 64 << 10;
	TestServer server;
	const TemporaryFolder data;
	const fs::path left = data.path / "left", now = data.path / "now";
	// Plays until gems may be moved and returns who plays which battle. Any trouble on the way
	// gives another text, so it fails the comparison and says where he got stuck.
	const auto finds = [&](const fs::path& files) -> std::string {
		Somebody player(files, server->Address());
		if (!player.Plays([&] { return player.FreeBattle() != nullptr; }))
			return fmt::format("{} {}", player.Screen(), player.Dialog());
		// Copied while the battle is still open and its game alive, so the files are those of a
		// game that had no chance to close.
		if (files == data.path / "living") CopyKilled(files, left);
		return fmt::format("{} in battle {}, {}", GameServer::UserId(), GameServer::Player().runToken,
			player.FreeBattle()->state.seed);
	};
	const std::string asHeWas = finds(data.path / "living");
	Random random(1);
	for (const auto& entry : fs::recursive_directory_iterator(left)) {
		if (!entry.is_regular_file() || entry.file_size() == 0 || entry.file_size() > small) continue;
		fs::remove_all(now);
		// A fresh copy for each file, so that there is one wrong character at a time.
		fs::copy(left, now, fs::copy_options::recursive);
		const fs::path file = now / fs::relative(entry.path(), left);
		Bytes bytes = *ReadFile(file);
		const int place = random.Range(0, int(bytes.size()));
		// Flips the lowest bit, which changes the byte for certain and often leaves it readable: a
		// '4' becomes a '5'. Empty files are skipped above, as they have no place to choose.
		bytes[std::size_t(place)] ^= std::byte{1};
		WriteFile(file, bytes);
		EXPECT_EQ(finds(now), asHeWas) << file << " at " << place;
	}
}

// What belongs to one player waits for him while another plays.
TEST(AnotherPlayer, HasLessonsOfHisOwn) {
	TestServer server(true);
	const TemporaryFolder data;
	Somebody player(data.path, server->Address());
	player.isNewcomer = true;
	const auto reaches = [&](int step) {
		return player.Plays([step] { return ProgressStep::Get() >= step && GameServer::HasPlayer(); });
	};
	const auto change = [&](const request::AccountRecord& login, bool isNew) {
		player.Run(1);
		SwitchLogin(login, "login_refused", isNew);
		return player.Plays([&] {
			// The account is compared too, because the map of the player before him would fulfil
			// the rest at once.
			return GameServer::RememberedAccount().account == login.account && player.Dialog().empty() &&
				   GameServer::Player().profile && player.Screen() == ScreenId::AreaMap;
		});
	};

	ASSERT_TRUE(reaches(ProgressStep::growing)) << ProgressStep::Get() << player.Dialog();
	// A copy, since the remembered account is another one after the change, and he needs this one
	// to come back.
	const request::AccountRecord ann = GameServer::RememberedAccount();
	const request::AccountRecord ben{
		.action = LoginType::mail, .account = "ben@example.com", .secret = "12345678"};
	const int step = ProgressStep::Get();
	// A place in the list that the next player must not find.
	ListPlaces::Of(ScreenId::CardList) = 50;

	ASSERT_TRUE(change(ben, true)) << player.Screen() << player.Dialog();
	EXPECT_LT(ProgressStep::Get(), ProgressStep::founding) << "he begins with the first battle";
	EXPECT_EQ(ListPlaces::Of(ScreenId::CardList), 0);
	ASSERT_TRUE(reaches(ProgressStep::firstFloor)) << ProgressStep::Get() << player.Dialog();

	ASSERT_TRUE(change(ann, false)) << player.Screen() << player.Dialog();
	EXPECT_EQ(ProgressStep::Get(), step) << "the first one goes on where he was";
}

TEST(AnotherPlayer, NeedsNoLessonsThatEndedElsewhere) {
	TestServer server(true);
	const request::AccountRecord ben{
		.action = LoginType::mail, .account = "ben@example.com", .secret = "12345678"};
	RawClient elsewhere(server->Address(), ben.account);
	// Each answer brings the uid and token for the next request, so the second registration step
	// needs those of the first.
	const auto goOn = [&elsewhere](const GameJSON::Verify& answer) {
		elsewhere.uid = answer.data->uid;
		elsewhere.token = answer.data->token;
	};
	goOn(elsewhere.Ask(request::RegisterAccount{ben}));
	goOn(elsewhere.Ask(request::SubmitAccountKind{.name = "Ben", .starter = 2}));

	const TemporaryFolder data;
	Somebody player(data.path, server->Address());
	const auto logsIn = [&] {
		player.Run(1);
		SwitchLogin(ben, "login_refused");
		return player.Plays([&] {
			return GameServer::HasPlayer() && player.Dialog().empty() && player.Screen() == ScreenId::AreaMap;
		});
	};
	const auto isLedBy = [&] {
		// The hand may take a moment to appear, so its absence counts only after 3 seconds.
		player.Run(3);
		return bool(GuidePointer::current);
	};
	ASSERT_TRUE(player.Plays([&] { return player.Screen() == ScreenId::AreaMap; })) << player.Dialog();
	EXPECT_TRUE(isLedBy()) << "whoever plays here first is new";
	ASSERT_TRUE(logsIn()) << player.Screen() << player.Dialog();
	EXPECT_FALSE(isLedBy()) << "he had a player before he came here";

	// He begins them here, ends them there, and comes back.
	ProgressStep::Set(ProgressStep::growing);
	elsewhere.Ask(request::SyncValues{{"seen lessons"}});
	ASSERT_TRUE(logsIn()) << player.Screen() << player.Dialog();
	EXPECT_FALSE(isLedBy());

	// What he ends here counts there.
	const request::AccountRecord ann{
		.action = LoginType::mail, .account = "ann@example.com", .secret = "12345678"};
	goOn(elsewhere.Ask(request::RegisterAccount{ann}));
	goOn(elsewhere.Ask(request::SubmitAccountKind{.name = "Ann", .starter = 1}));
	EXPECT_EQ(elsewhere.Ask(request::Login{}).user->loginValue, LoginValue::player);
	SwitchLogin(ann, "login_refused");
	EXPECT_TRUE(player.Until([&] {
		// Asked through the other client, so the value is what the server has stored and not what
		// this game believes.
		return elsewhere.Ask(request::Login{}).user->loginValue == LoginValue::learned;
	})) << player.Dialog();
}

// The guest who comes after him on the same device is nobody at the messenger.
TEST_F(ZQPlayer, LeavesNothingToTheGuestAfterHim) {
	Open(data.path);
	const auto nameAtMessenger = [&] {
		// Tells an answer with an empty name from no answer yet; the guest's name is expected to
		// be empty.
		std::optional<std::string> name;
		PublisherService::Instance().RequestSuggestedName([&](std::string own) { name = std::move(own); });
		EXPECT_TRUE(player->Until([&] { return name.has_value(); }));
		return name.value_or("");
	};
	// Kept to recognise the change: without it the old player's map would pass for the guest's.
	const int uid = GameServer::UserId();
	EXPECT_EQ(nameAtMessenger(), "Mo");
	EXPECT_TRUE(PublisherService::Instance().CanSetHeadImage());
	EXPECT_EQ(server->game.PublisherAccounts("ZQ"), std::vector<std::string>{"web-4d6f"});

	Press({"menu 6", "Account", "Guest", "Yes"});
	EXPECT_TRUE(Reads("You are in"));
	ASSERT_TRUE(player->Plays([&] {
		return GameServer::HasPlayer() && GameServer::UserId() != uid && player->Dialog().empty() &&
			   player->Screen() == ScreenId::AreaMap;
	})) << player->Screen()
		<< player->Dialog();
	EXPECT_EQ(nameAtMessenger(), "");
	EXPECT_FALSE(PublisherService::Instance().CanSetHeadImage());
	EXPECT_EQ(PublisherService::Instance().GetLoginData()->loginType, "Guest");
	const GameJSON::UserRecord& guest = GameServer::Player().profile->user;
	EXPECT_EQ(guest.name, fmt::format("Traveller {}", guest.uid));
	EXPECT_TRUE(GameServer::RememberedAccount().account.starts_with("local-"));
	EXPECT_EQ(WriteJson(ToJson(GameServer::RememberedAccount())).find("token"), std::string::npos);
}

// Gifts are for a day. Whatever the clocks say, he may send what the server would take.
TEST(ThreeMidnights, BringNewGiftsEachTime) {
	constexpr int marlow = 900001, day = 24 * 3600;
	TestServer server;
	// Ten minutes before midnight, as whole days are multiples of 86400 seconds.
	server.clock.now = 15973.0 * day - 600;
	const TemporaryFolder data;
	Somebody player(data.path, server->Address());
	ASSERT_TRUE(player.Plays([] { return IsAtTheMenu(); }));
	PrefsStore::SetBool("gift_known", true);
	const auto sent = [&] {
		const Json state = server.ReadPlayer();
		return int(state["cheered"]["ids"].size());
	};
	const auto passes = [&](int minutes) {
		server.clock.now += minutes * 60;
		bool hasHeard = false, isAsking = false; // what time it is
		EXPECT_TRUE(player.Until([&] {
			// One request at a time: the flag stays up until a failure lowers it, and then the
			// next frame asks again. Success ends the waiting.
			if (!std::exchange(isAsking, true)) // the same request twice within a moment is refused
				GameServer::RefreshPlayer([&] { hasHeard = true; }, [&](int) { isAsking = false; });
			return hasHeard;
		}));
		player.Run(2);
		player.Tap("OK"); // the calendar of another day
		player.Run(1);
	};
	for (int night = 0; night < 3; ++night) {
		SCOPED_TRACE(night);
		FriendFlow::SendGift(marlow, "Marlow", {});
		ASSERT_TRUE(player.Until([&] { return sent() == 1; })) << player.Dialog();
		player.Run(1);
		EXPECT_EQ(player.Dialog(), "");
		EXPECT_EQ(RankingManager::Instance().cheerCount, 4);
		// The clock goes from 23:50 to 0:05, back to 23:55 and on to 0:10. The last step of 1420
		// minutes leads to 23:50 again, where the next night begins.
		passes(15);
		passes(-10); // the clock wavers
		passes(15);
		EXPECT_EQ(sent(), 0);
		passes(24 * 60 - 20);
	}
}

// Without the variable the numbers are 0, 1 and 2, and each runs both evenings, which makes six
// tests.
INSTANTIATE_TEST_SUITE_P(Road, AnEvening, testing::Range(0, Evenings()));
