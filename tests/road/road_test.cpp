/*
 * Plays the game from its start to a victory and home against a test server, and checks what must
 * hold when something comes between. Somebody stands for a player who needs no script: he goes on
 * by himself until a condition holds, and a test breaks in with single touches, stopped servers,
 * restarts or changed state. Client state is reached through GameServer::Player() and
 * BattleScene::Current(), while the server's own record is changed through the test server and
 * read by the game after a restart. A folder copied in mid-run stands for a game that was killed.
 */
#include "engine/particles.h"
#include "game/battle/views/battle_layout.h"
#include "game/bridge/device_games.h"
#include "game/core/common.h"
#include "game/core/event_hub.h"
#include "game/core/game_constants.h"
#include "game/core/prefs_store.h"
#include "game/net/floors.h"
#include "game/net/game_server.h"
#include "game/net/monster.h"
#include "game/net/progress_counters.h"
#include "game/road/area_map_screen.h"
#include "game/road/battle_scene.h"
#include "game/road/defeat_advice.h"
#include "game/road/next_floor.h"
#include "game/ui/dialogs/notice_window.h"
#include "game/ui/framework/screen_base.h"
#include "game/ui/framework/screen_id.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/game_main.h"
#include "game/ui/widgets/kind_icon.h"
#include "game/ui/widgets/text_label.h"
#include "tests/net/test_server.h"
#include "tests/road/somebody.h"
#include "tests/temporary_folder.h"

#include <gmock/gmock.h>

namespace {

constexpr int gain = 30; // experience for one of the first floors

// Refers to the live profile, so whoever wants to compare later has to copy the record or the
// number first.
const GameJSON::UserRecord& User() { return GameServer::Player().profile->user; }

// Server and folder outlast a player, so a second one built on both carries on where the first
// stopped.
class Road : public testing::Test {
protected:
	TestServer server;
	TemporaryFolder data;
};

} // namespace

TEST_F(Road, LeadsSomebodyWhoReadsNothingToAVictoryAndHome) {
	Somebody player(data.path, server->Address());
	ASSERT_TRUE(player.Plays([&] { return player.Screen() == ScreenId::AreaMap; })) << player.Dialog();
	// A copy on purpose: a reference would change along with the victory and compare the record
	// with itself.
	const GameJSON::UserRecord before = User();
	ASSERT_TRUE(player.Plays([&] { return player.IsHomeWithAVictory(); })) << player.Dialog();
	EXPECT_EQ(User().exp, gain);
	EXPECT_GT(User().coins, before.coins);
	EXPECT_GT(User().friendPoints, before.friendPoints);
}

// Each request goes wrong once. A victory is paid once, unless the server doesn't know of the battle.
TEST_F(Road, GoesOnWhateverTheServerAnswers) {
	const struct {
		const char* what;
		Fault fault;
		int unpaid = 0;
	} cases[] = {{"drops the connection", {.kind = Fault::Drop}}, {"breaks off", {.kind = Fault::Half}},
		{"is slow", {.kind = Fault::Delay, .seconds = 0.6}}, {"fails", {.kind = Fault::Code, .code = 5}},
		{"refuses", {.kind = Fault::Code, .code = ResultCode::Refused}, 1}};
	// The cases are taken by value because the path of the fault is filled in below.
	for (auto [what, fault, unpaid] : cases) {
		SCOPED_TRACE(what);
		// A server and folder of its own for each case, so that the faults meet a new player and
		// nothing is left over from the case before.
		TestServer server;
		TemporaryFolder data;
		for (const char* path : {"config/entry", "patch/list", "account/verify", "login/new", "login/raw",
				 "notice/emergency", "floor/helpers", "floor/enter", "floor/clear"}) {
			fault.path = path;
			server->faults.Add(fault);
		}
		Somebody player(data.path, server->Address());
		// The delay of 0.6 seconds has to exceed the limit, or the slow answer would simply
		// arrive. With 400 ms the request is given up and tried again.
		if (fault.kind == Fault::Delay) player.game.services.calls.limits.localTimeoutMs = 400;
		ASSERT_TRUE(player.Plays([&] { return player.IsHomeWithAVictory(); }))
			<< player.Screen() << player.Dialog();
		// Tells paid battles from fought ones: if he needed two because the first was refused, 30
		// * (2 - 1) is right, and 60 would mean that the refused one was paid as well.
		EXPECT_EQ(User().exp, gain * (player.battles - unpaid));
	}
}

TEST_F(Road, WaitsForAServerThatWasStopped) {
	// Kept from before the stop, since the player starts while the server is down and has to find
	// it at the same address later.
	const std::string address = server->Address();
	server.Stop();
	Somebody player(data.path, address);
	player.beforeAnswer = [this] { server.Restart(); }; // while the message is read
	// 0 stands for the battle, which is known by its count and not by a screen. The server stops
	// after each of these stages, so the next request fails, a message appears, and beforeAnswer
	// brings the server back.
	for (const int screen : {5001, 10003, 10005, 0}) {
		const auto isThere = [&] { return screen ? player.Screen() == screen : player.battles > 0; };
		ASSERT_TRUE(player.Plays(isThere)) << player.Screen() << player.Dialog();
		server.Stop();
	}
	ASSERT_TRUE(player.Plays([&] { return player.IsHomeWithAVictory(); })) << player.Dialog();
	EXPECT_EQ(User().exp, gain);
}

TEST_F(Road, TakesUpABattleThatWasCutOff) {
	// Declared outside the block because it has to outlive the first player, while the second must
	// not start before the first is gone.
	TemporaryFolder left;
	int wave = 0;
	float hp = 0;
	{
		Somebody player(data.path, server->Address());
		ASSERT_TRUE(player.Plays([&] {
			const Battle* battle = player.FreeBattle();
			// Waves count from 1, so this waits for the second: only then can the comparison below
			// tell a resumed battle from one that began again.
			return battle && battle->rules.waveIndex > 1;
		}));
		wave = player.FreeBattle()->rules.waveIndex;
		hp = player.FreeBattle()->team.hp;
		// Copied while the game still runs, so nothing that an orderly end might store gets into
		// the copy.
		CopyKilled(data.path, left.path);
	}
	Somebody player(left.path, server->Address());
	ASSERT_TRUE(player.Plays([&] { return player.Dialog().starts_with("A battle is waiting"); }));
	player.Run(0.5f);
	// Back answers the question whether to go on, and the battle is taken up with the same wave
	// and health.
	player.Back(); // costs nothing
	ASSERT_TRUE(player.Until([&] { return player.FreeBattle() != nullptr; })) << player.Dialog();
	EXPECT_EQ(player.FreeBattle()->rules.waveIndex, wave);
	EXPECT_EQ(player.FreeBattle()->team.hp, hp);
	ASSERT_TRUE(player.Plays([&] { return player.IsHomeWithAVictory(); })) << player.Dialog();
	EXPECT_EQ(User().exp, gain);
}

TEST_F(Road, TellsOfAFallenTeamBeforeItsBattleGoesOn) {
	Somebody player(data.path, server->Address());
	ASSERT_TRUE(player.Plays([&] { return player.FreeBattle() != nullptr; })) << player.Dialog();
	// A negative amount takes health away, and a million is more than the team has.
	BattleScene::Current()->battle->rules.DamageTeamDirect(-1e6f);
	ASSERT_TRUE(player.Until([&] { return !player.Dialog().empty(); }));
	GameMain::RestartGame();
	ASSERT_TRUE(player.Plays([&] { return player.Dialog().starts_with("A battle is waiting"); }));
	EXPECT_THAT(player.Dialog(), testing::HasSubstr("team was down"));
	player.Run(0.5f);
	ASSERT_TRUE(player.Tap("Give up"));
	player.Run(0.5f);
	// The warning begins with the stamina because there are no finds to lose yet.
	EXPECT_THAT(player.Dialog(), testing::StartsWith("Give up?\nThe stamina")) << "he has found nothing";
}

TEST_F(Road, PaysAVictoryThatTheServerDidNotHearOf) {
	TemporaryFolder left;
	const std::string address = server->Address();
	{
		Somebody player(data.path, address);
		ASSERT_TRUE(player.Plays([&] { return player.FreeBattle() != nullptr; })) << player.Dialog();
		// The server goes away in the middle of the battle, so the victory can't be reported and
		// ends in a message. The copy is made at that point.
		server.Stop();
		ASSERT_TRUE(player.Plays([&] { return !BattleScene::Current() && !player.Dialog().empty(); }));
		CopyKilled(data.path, left.path);
	}
	server.Restart();
	Somebody player(left.path, address);
	ASSERT_TRUE(player.Plays([&] { return player.IsHomeWithAVictory(); })) << player.Dialog();
	EXPECT_EQ(User().exp, gain);
	// The second player has fought no battle himself. His 30 points can come only from the victory
	// that the first one left in the folder.
	EXPECT_EQ(player.battles, 0);
}

TEST_F(Road, AsksNobodyWhetherAWonBattleIsToGoOn) {
	TemporaryFolder left;
	{
		Somebody player(data.path, server->Address());
		// Stops in the short time when the battle is won but not yet left, which is where a
		// restart could take it for one to be resumed.
		ASSERT_TRUE(player.Plays([] {
			const BattleScene* scene = BattleScene::Current();
			return scene && scene->battle && scene->battle->state.phase == Phase::Cleared;
		})) << player.Dialog();
		CopyKilled(data.path, left.path);
	}
	Somebody player(left.path, server->Address());
	// Looks at the messages on the way before they are answered, so the question can't slip
	// through between two checks.
	player.beforeAnswer = [&] {
		EXPECT_THAT(player.Dialog(), testing::Not(testing::StartsWith("A battle is waiting")));
	};
	ASSERT_TRUE(player.Plays([&] { return player.IsHomeWithAVictory(); })) << player.Dialog();
	EXPECT_EQ(User().exp, gain);
	EXPECT_FALSE(GameServer::BattlePending());
}

TEST_F(Road, EndsNoMoveForTheMenu) {
	Somebody player(data.path, server->Address());
	ASSERT_TRUE(player.Plays([&] { return player.FreeBattle() != nullptr; })) << player.Dialog();
	const PuzzleBoard& board = player.FreeBattle()->board;
	const Vec2 from = BattleLayout::CellCentre(2, 2), to = BattleLayout::CellCentre(3, 2);
	player.Press(from);
	player.Run(0.2f);
	player.Drag(to);
	player.Run(0.2f);
	// Back comes while a gem is held. The drag has to go on and no screen may open; once the move
	// is over, the same key opens the menu.
	player.Back();
	EXPECT_TRUE(board.IsDragging());
	EXPECT_EQ(player.Screen(), 0);
	player.Release(to);
	ASSERT_TRUE(player.Until([&] { return player.FreeBattle() != nullptr; }));
	player.Back();
	EXPECT_TRUE(player.Reaches(ScreenId::Pause));
}

TEST_F(Road, CountsWhatStillLiesOnTheGroundAsFound) {
	Somebody player(data.path, server->Address());
	ASSERT_TRUE(player.Plays([&] { return player.FreeBattle() != nullptr; })) << player.Dialog();
	BattleController& rules = BattleScene::Current()->battle->rules;
	// The menu has to add both places: 10 coins counted and 70 on the ground make 80, and one card
	// in each makes two of monster 1.
	rules.coinTotal = 10;
	rules.found = {{Drop::Card, 1, 1}};
	rules.fieldObjects = {{{Drop::Card, 1, 1}}, {{Drop::Amount, 70, 70}}};
	player.Back();
	ASSERT_TRUE(player.Reaches(ScreenId::Pause));
	player.Tap("Found so far");
	player.Run(1);
	EXPECT_THAT(player.Dialog(), testing::HasSubstr("80 coins\n2 × " + Monster(1).Name()));
}

TEST_F(Road, LeadsOnFromABattleThatEndsUnderTheMenu) {
	Somebody player(data.path, server->Address());
	// Once he leaves the menu to itself, and once he closes it just when the battle would close
	// too.
	for (const bool isClosing : {false, true}) {
		ASSERT_TRUE(player.Plays([&] { return player.FreeBattle() != nullptr; })) << player.Dialog();
		player.Back();
		ASSERT_TRUE(player.Reaches(150010));
		const Scheduler& time = BattleScene::Current()->Time();
		const double now = time.Now();
		player.Run(1);
		// Compared exactly: a clock that is held doesn't move at all.
		EXPECT_EQ(time.Now(), now) << "the menu holds the battle";
		BattleScene::Current()->battle->state.EndBattle(true, 0, true);
		// The battle closes one second after its end. At 0.95 seconds the touch falls right before
		// that, so both changes want to happen at once.
		player.Run(0.95f); // it closes a second later
		if (isClosing) player.Back();
		ASSERT_TRUE(player.Plays([&] { return player.IsHomeWithAVictory(); })) << player.Dialog();
	}
	// After both ways a further battle has to begin, which it couldn't if one of them had left
	// something half closed.
	EXPECT_TRUE(player.Plays([&] { return player.FreeBattle() != nullptr; })) << player.Dialog();
}

TEST_F(Road, EndsNoBattleWhileHeIsAskedWhetherHeGivesItUp) {
	Somebody player(data.path, server->Address());
	ASSERT_TRUE(player.Plays([&] { return player.FreeBattle() != nullptr; })) << player.Dialog();
	// Lets a second pass for the player and tells whether the clock of the battle stood still
	// meanwhile.
	const auto standsStill = [&] {
		const Scheduler& time = BattleScene::Current()->Time();
		const double before = time.Now();
		player.Run(1);
		return time.Now() == before;
	};
	player.Back();
	ASSERT_TRUE(player.Reaches(ScreenId::Pause));
	player.Run(1);
	player.Tap("Give up");
	ASSERT_TRUE(player.Until([&] { return !player.Dialog().empty(); }));
	EXPECT_TRUE(standsStill());
	player.Tap("Back");
	player.Run(1);
	EXPECT_FALSE(standsStill());
}

TEST_F(Road, LetsAFallenTeamGoOnOrGiveUp) {
	// The first attempt to go on is refused, so he has to ask twice, and the diamonds below show
	// that he paid once.
	server->faults.Add({.kind = Fault::Code, .path = "floor/retry", .code = ResultCode::Refused}); // once
	Somebody player(data.path, server->Address());
	// Brings him into a battle, fells the team and waits for the question. The ASSERTs inside
	// leave this lambda alone, so the test goes on after a failure here.
	const auto fall = [&] {
		ASSERT_TRUE(player.Plays([&] { return player.FreeBattle() != nullptr; })) << player.Dialog();
		BattleScene::Current()->battle->rules.DamageTeamDirect(-1e6f);
		player.Run(0.2f);
		player.Back(); // opens no menu: he is asked anyway
		ASSERT_TRUE(player.Until([&] { return !player.Dialog().empty(); }));
		player.Run(0.5f);
	};
	fall();
	const int diamonds = User().diamonds;
	ASSERT_TRUE(player.Plays([&] { return player.IsHomeWithAVictory(); })) << player.Dialog();
	// Exactly one price is gone, though two requests were made.
	EXPECT_EQ(User().diamonds, diamonds - GameServer::Player().prices.retry);

	// The second after each touch lets a window open or close before the next button is looked
	// for.
	const auto press = [&](std::initializer_list<const char*> buttons) {
		for (const char* button : buttons) {
			EXPECT_TRUE(player.Tap(button)) << button << player.Dialog();
			player.Run(1);
		}
	};
	fall();
	// Kept as numbers, because the state changes with the next floor. "Try again" has to lead to
	// the same floor and the same helper.
	const int floor = GameServer::Player().floor->id, helper = GameServer::Player().support->userId;
	// The first touch answers the question whether to go on, the second confirms it. After that
	// comes the advice, with the buttons that lead away.
	press({"Give up", "Give up"});
	EXPECT_THAT(player.Dialog(), testing::HasSubstr("three gems alike")) << "nothing has burst";
	press({"Try again"});
	ASSERT_TRUE(player.Reaches(ScreenId::TeamConfirm)) << player.Dialog();
	press({"Start"});
	fall();
	EXPECT_EQ(GameServer::Player().floor->id, floor);
	EXPECT_EQ(GameServer::Player().support->userId, helper);
	press({"Give up", "Give up", "Map"});
	ASSERT_TRUE(player.Reaches(ScreenId::AreaMap)) << player.Dialog();
	// Still the points of the one victory: battles that were given up add nothing.
	EXPECT_EQ(User().exp, gain);

	fall();
	press({"Give up"});
	// A combo of 1 means that something has burst, which rules out the advice about three gems.
	// The empty fifth place then brings the one about the team.
	BattleScene::Current()->battle->state.CurrentWave().bestCombo = 1;
	CardPtr& last = GameServer::Player().profile->teams[0].slots[4];
	// The card is taken out for the moment in which the advice is made and put back right after,
	// so that he goes on with a full team.
	const CardPtr fifth = std::exchange(last, {});
	press({"Give up"});
	last = fifth;
	EXPECT_THAT(player.Dialog(), testing::HasSubstr("room for more"));
	press({"Teams"});
	ASSERT_TRUE(player.Reaches(ScreenId::Team)) << player.Dialog();
	player.Back();
	ASSERT_TRUE(player.Reaches(ScreenId::TeamConfirm)) << player.Screen();
	press({"Start"});

	// What he has given up is lost, also if the game ends before he says where to go.
	fall();
	press({"Give up", "Give up"});
	// Restarted while he is still asked where to go. The battle must not be offered again, though
	// he has chosen nothing yet.
	GameMain::RestartGame();
	ASSERT_TRUE(player.Until([&] { return player.Screen() == ScreenId::TitleLogin; }));
	ASSERT_TRUE(player.Plays([&] { return player.FreeBattle() || player.Screen() == ScreenId::AreaMap; }));
	EXPECT_FALSE(player.FreeBattle()) << "it went on";

	// Who can't pay may try again, too.
	ASSERT_TRUE(player.Plays([&] { return player.FreeBattle() != nullptr; })) << player.Dialog();
	// Set after the battle has begun and before the team falls, so that the question finds him
	// without a diamond.
	GameServer::Player().profile->user.diamonds = 0;
	BattleScene::Current()->battle->rules.DamageTeamDirect(-1e6f);
	ASSERT_TRUE(player.Until([&] { return !player.Dialog().empty(); }));
	player.Run(0.5f);
	press({"Give up", "Give up", "Try again"});
	ASSERT_TRUE(player.Reaches(ScreenId::TeamConfirm)) << player.Screen() << player.Dialog();
}

TEST_F(Road, AdvisesAFallenTeamWhatCanStillBeDone) {
	Somebody player(data.path, server->Address());
	ASSERT_TRUE(player.Plays([&] { return player.FreeBattle() != nullptr; })) << player.Dialog();
	Battle& battle = *BattleScene::Current()->battle;
	// Rules out two pieces of advice from the start, the one about a missing element and the one
	// about unused skills. What follows changes one thing at a time and names the advice that
	// should then come first.
	battle.team.hasAttribute.fill(true);
	for (auto& member : battle.state.tallies.members) member.skillUses = 1;
	const auto expect = [&](const char* advice) {
		EXPECT_THAT(AdviceAfter(battle).text, testing::HasSubstr(advice));
	};
	expect("three gems alike");
	battle.state.CurrentWave().bestCombo = 1;
	PlayerState& state = GameServer::Player();
	const CardPtr leader = state.ActiveTeam().Leader();
	// A second card of the same kind as the leader, the only other one in the box, serves as
	// material for him. The number is set and used as the key in one step, so that the two can't
	// differ.
	const CardPtr bun = std::make_shared<Card>(leader->id);
	state.profile->cards.cards = {{leader->uid, leader}, {bun->uid = 9999, bun}};
	state.profile->user.coins = 10000;
	state.profile->user.exp = 1;
	expect("power it up");
	// A missing element goes before powering up, since he has a card of that element to take
	// along.
	battle.team.hasAttribute[leader->element] = false;
	expect("along next time!");
	EXPECT_TRUE(AdviceAfter(battle).isAboutTeam) << "that leads to the teams";
	battle.team.hasAttribute[leader->element] = true;
	// The stronger card is put in for one check and taken out again, or it would hide the advice
	// that follows.
	const CardPtr other = std::make_shared<Card>(leader->evolvesInto, 40);
	state.profile->cards.cards.emplace(other->uid = 9998, other);
	expect((other->Name() + " is far stronger").c_str());
	state.profile->cards.cards.erase(other->uid);
	for (auto& member : battle.state.tallies.members) member.skillUses = 0;
	// Being ready isn't enough: the skill counts as missed only if there were turns in which it
	// could have been used.
	battle.rules.members.front()->skillReady = true;
	expect("power it up"); // it was ready too late
	// Now the fight has lasted as many turns as the skill needs, and nothing blocks it. With a
	// block in force the same skill is passed over again.
	battle.state.turnCount = battle.state.lastBurst = battle.rules.members.front()->stats.skillTurns;
	battle.rules.skillBlockCount = 0;
	expect("skill was ready");
	battle.rules.skillBlockCount = 1;
	expect("power it up");
	CardPtr& last = state.profile->teams[0].slots[4];
	const CardPtr fifth = std::exchange(last, {});
	expect("room for more");
	last = fifth;
	// Without the second card there is nothing left to power up with, so the advice falls back to
	// earlier floors.
	state.profile->cards.cards.erase(bun->uid);
	expect("Earlier floors"); // he has just used up what there was
	// An element is missing again, but with an empty box there is nobody who could fill the gap.
	state.profile->cards.cards.clear();
	battle.team.hasAttribute.fill(false);
	expect("Earlier floors"); // he has nobody else to take along
	state.specialTeam.slots[0] = leader;
	expect("several groups"); // nobody can change a lent team
	// The state belongs to the whole game and not to this test, so the lent team is taken back.
	state.specialTeam = {};
}

TEST_F(Road, OffersNoStaminaToWhoeverCannotPay) {
	Somebody player(data.path, server->Address());
	ASSERT_TRUE(player.Plays([&] { return player.Screen() == ScreenId::FloorSelect; })) << player.Dialog();
	GameJSON::UserRecord& user = GameServer::Player().profile->user;
	// Changed on the client alone, right before he chooses a floor. With neither stamina nor
	// diamonds he is told so and gets no offer.
	user.stamina = user.diamonds = 0;
	ASSERT_TRUE(player.Plays([&] { return !player.Dialog().empty(); }));
	EXPECT_THAT(player.Dialog(), testing::HasSubstr("more stamina than you have left"));
}

TEST_F(Road, SellsNoTurnsUnseen) {
	Somebody player(data.path, server->Address());
	// Sets the limit while the battle loads, before its rules read it. No move is made afterwards,
	// so the question has to name the full 7 turns.
	const Connection limit =
		EventHub::battleLoading.Connect([] { GameServer::Player().floor->turnLimit = 7; });
	ASSERT_TRUE(player.Plays([&] { return player.FreeBattle() != nullptr; })) << player.Dialog();
	BattleScene::Current()->battle->rules.DamageTeamDirect(-1e6f);
	ASSERT_TRUE(player.Until([&] { return !player.Dialog().empty(); }));
	EXPECT_THAT(player.Dialog(), testing::HasSubstr("with 7 turns left"));
}

TEST_F(Road, LeadsFromAVictoryToTheNextFloorAndToAFriend) {
	Somebody player(data.path, server->Address());
	ASSERT_TRUE(player.Plays([&] { return player.FreeBattle() != nullptr; })) << player.Dialog();
	const int floor = GameServer::Player().floor->id;
	bool hasAsked = false; // and waits for the answer
	player.ownWay = [&] {
		// True means that he has taken his own way in this step. Once he has asked, it stays true,
		// so he touches nothing more until the label has changed.
		return hasAsked = hasAsked || (player.Dialog().empty() && player.Tap("Add friend"));
	};
	const auto isAsked = [] {
		const ScreenBase* screen = ScreenManager::CurrentScreen();
		// There may be no screen for a moment between two of them, and then there are no labels
		// either.
		const auto labels = screen ? screen->Object().GetInTree<TextLabel>() : std::vector<TextLabel*>();
		// Exactly one: none would mean that the answer is still due, and two that the label is
		// there twice.
		return std::ranges::count(labels, "Asked", &TextLabel::Text) == 1;
	};
	ASSERT_TRUE(player.Plays(isAsked)) << player.Screen() << player.Dialog();
	player.ownWay = [&] { return player.Dialog().empty() && player.Tap("Next floor"); };
	ASSERT_TRUE(player.Plays([&] { return player.Screen() == ScreenId::SupportSelect; })) << player.Dialog();
	EXPECT_EQ(GameServer::Player().floor->id, floor + 1);
	ASSERT_TRUE(player.Reaches(ScreenId::SupportSelect));
	player.Run(1);
	// On the way to the next floor no second question about the friend may come up.
	EXPECT_EQ(player.Dialog(), "") << "a friend is asked once";

	ASSERT_TRUE(player.Tap(GameServer::Player().helpers.front()->name));
	player.Run(1);
	const std::string question = player.Dialog();
	for (const char* button : {"Details", "Close"}) {
		ASSERT_TRUE(player.Tap(button)) << question;
		player.Run(1);
	}
	// Looking at the details has to lead back to the same question, with the same words as before.
	EXPECT_EQ(player.Dialog(), question) << "he has seen the helper, and chooses now";
	ASSERT_TRUE(player.Tap("Back"));
	player.Run(1);
	player.Back();
	EXPECT_TRUE(player.Reaches(ScreenId::FloorSelect)) << player.Screen() << player.Dialog();
}

// A monster that he never had is seen in full before it stands among the others.
TEST_F(Road, OpensAChestThatIsTouched) {
	Somebody player(data.path, server->Address());
	ASSERT_TRUE(player.Plays([&] { return player.Screen() == ScreenId::AreaMap; })) << player.Dialog();
	PlayerState& state = GameServer::Player();
	// Notes what he owned before the result is filled in by hand. The screen compares with that,
	// and the monster 60 counts as one he never had.
	state.RememberBefore();
	const GameJSON::CardRecord unknown{.uid = 99, .monster = 60};
	state.floorResult = GameJSON::FloorClearData{
		.drops = {{.kind = GameJSON::DropKind::Amount, .amount = 70}, {GameJSON::DropKind::Card, unknown}}};
	ScreenManager::ChangeScreen(ScreenId::FloorResult);
	ASSERT_TRUE(player.Reaches(ScreenId::FloorResult));
	const auto chests = [] { return ScreenManager::CurrentScreen()->Object().GetInTree<KindIcon>(); };
	player.Run(0.9f);
	player.Tap(Vec2(320, 700));
	// A touch before the counting begins already speeds it up, and the check after 8 seconds makes
	// sure that the haste ends by itself.
	EXPECT_GT(ScreenManager::CurrentScreen()->Time().scale, 1); // already before it counts
	player.Run(8);
	EXPECT_EQ(ScreenManager::CurrentScreen()->Time().scale, 1);
	ASSERT_EQ(chests().size(), 2u);
	const Vec3 chest = chests().front()->Object().Position();
	// Positions in the world count y downwards as negative, touches as positive.
	player.Tap(Vec2(chest.x, -chest.y));
	player.Run(4);
	// The icon of the unknown monster stays until its picture has been closed: first two, then
	// one, then none.
	EXPECT_EQ(chests().size(), 1u);
	EXPECT_TRUE(player.Tap("Close"));
	player.Run(1);
	EXPECT_TRUE(chests().empty());
}

// Whoever still drums on what he found goes nowhere by it.
TEST_F(Road, OffersNoWayToAHandThatDrums) {
	Somebody player(data.path, server->Address());
	ASSERT_TRUE(player.Plays([&] { return player.Screen() == ScreenId::AreaMap; })) << player.Dialog();
	GameServer::Player().RememberBefore();
	// One place that matters on both screens, so that a touch too many on the first would hit
	// something on the second.
	const Vec2 way{530, 811}; // and the parcel on the map
	const auto drum = [&](int beats, float pause) {
		for (int i = 0; i < beats; ++i) {
			player.Tap(way);
			player.Run(pause);
		}
	};
	for (const float pause : {0.1f, 0.3f, 0.55f}) {
		GameServer::Player().floorResult = GameJSON::FloorClearData{};
		ScreenManager::ChangeScreen(ScreenId::FloorResult);
		ASSERT_TRUE(player.Reaches(ScreenId::FloorResult));
		while (ScreenManager::CurrentScreen()->Object().GetInTree<LabelButton>().empty()) drum(1, 0.3f);
		drum(3, 0.3f);
		ASSERT_TRUE(player.Reaches(ScreenId::FloorResult)) << player.Screen();
		player.Run(1);
		// After a second of rest the first beat counts and leads to the map. The four behind it
		// fall on the map while it appears and must open nothing, whatever the pause.
		drum(5, pause);
		player.Run(1);
		EXPECT_EQ(player.Screen(), ScreenId::AreaMap) << pause;
		EXPECT_EQ(player.Dialog(), "") << pause;
	}
	drum(1, 0.5f);
	// Shows that the place does react, or the empty dialogs above would prove nothing.
	EXPECT_NE(player.Dialog(), "") << "he may mean that now";
}

// In the lessons a touch anywhere leads on to the map, also one where its menu comes.
TEST_F(Road, OpensNoMenuToAHandThatDrums) {
	Somebody player(data.path, server->Address());
	ASSERT_TRUE(player.Plays([&] { return player.Screen() == ScreenId::AreaMap; })) << player.Dialog();
	GameServer::Player().RememberBefore();
	for (const float pause : {0.1f, 0.2f, 0.3f}) {
		// Set again for each round, because the lesson may move on when the map is reached.
		ProgressStep::Set(ProgressStep::growing);
		GameServer::Player().floorResult = GameJSON::FloorClearData{};
		ScreenManager::ChangeScreen(ScreenId::FloorResult);
		ASSERT_TRUE(player.Reaches(ScreenId::FloorResult));
		const auto touch = [&] {
			player.Tap(Vec2(480, 900));
			player.Run(pause);
			return player.Screen() == ScreenId::AreaMap;
		};
		// The condition itself touches the screen, so he goes on touching until the map is there.
		// Four more touches follow where its menu comes.
		ASSERT_TRUE(player.Until(touch));
		for (int i = 0; i < 4; ++i) touch();
		player.Run(1);
		EXPECT_EQ(player.Screen(), ScreenId::AreaMap) << pause;
	}
}

TEST_F(Road, TellsWhatEachNewLevelBrings) {
	Somebody player(data.path, server->Address());
	ASSERT_TRUE(player.Plays([&] { return player.Screen() == ScreenId::AreaMap; })) << player.Dialog();
	PlayerState& state = GameServer::Player();
	state.RememberBefore();
	// The list begins with level 1, so index 2 belongs to level 3. The result brings just what is
	// missing to it, and two levels are gained at once.
	const int third = GameServer::Catalogue().levelExperience[2];
	state.floorResult =
		GameJSON::FloorClearData{.result = {.exp = third - User().exp, .notice = true, .noticeValue = 3}};
	ScreenManager::ChangeScreen(ScreenId::FloorResult);
	ASSERT_TRUE(player.Reaches(ScreenId::FloorResult));
	// Level 2 and level 3 are told one after the other, each value one higher than before: 52 and
	// 53, 22 and 23, 32 and 33. The diamonds come last.
	for (const char* gains :
		{"Stamina up to 52, and full again\nTeams may cost up to 22\nRoom for 32 friends",
			"Stamina up to 53, and full again\nTeams may cost up to 23\nRoom for 33 friends",
			"3 diamonds for the whole stage"}) {
		EXPECT_TRUE(player.Plays([&] {
			const auto labels = ScreenManager::CurrentScreen()->Object().GetInTree<TextLabel>();
			return std::ranges::any_of(labels, [&](const auto* label) { return label->Text() == gains; });
		})) << gains;
	}
}

TEST_F(Road, MarksPlacesOnTheMapInOneWayEach) {
	server.settings.richCards = 30;
	// The settings are read when the server starts, so it has to start again before the player
	// logs in.
	server.Restart();
	Somebody player(data.path, server->Address());
	ASSERT_TRUE(player.Plays([&] { return player.Screen() == ScreenId::AreaMap; })) << player.Dialog();
	for (const AreaNode* node : ScreenManager::CurrentScreen()->Object().GetInTree<AreaNode>()) {
		// Each mark that shows adds 1, so a sum above 1 means that two of them lie on one place.
		const int marks =
			node->lock->IsEnabled() + node->newMark->IsEnabled() + node->clearedMark->IsEnabled();
		EXPECT_LE(marks, 1) << node->name->Text();
	}
	EXPECT_TRUE(player.Tap("area 0"));
	player.Run(1);
	EXPECT_EQ(player.Screen(), ScreenId::AreaMap) << "he reads about it first";
}

TEST(Newcomer, ReadsWhereTheWayBegins) {
	// With true the server treats him as a newcomer, who sees the map before he has a player
	// record. Code that asks for one here would find none.
	TestServer server(true);
	const TemporaryFolder data;
	Somebody player(data.path, server->Address());
	ASSERT_TRUE(player.Plays([&] { return player.Screen() == ScreenId::AreaMap; })) << player.Dialog();
	ASSERT_TRUE(player.Reaches(ScreenId::AreaMap));
	ASSERT_FALSE(GameServer::HasPlayer());
	EXPECT_TRUE(player.Tap("area 2"));
	player.Run(0.3f);
	// The cast to a reference throws if another screen is there, so the test fails instead of
	// reading from the wrong type.
	const auto& map = dynamic_cast<const AreaMapScreen&>(*ScreenManager::CurrentScreen());
	EXPECT_TRUE(map.plate->IsActive());
	EXPECT_THAT(map.plateText->Text(), testing::HasSubstr("The Salt Coast"));
}

// One bad line of the server's is no reason to lose the way.
TEST_F(Road, LeadsBackFromAStageWithoutFloors) {
	Somebody player(data.path, server->Address());
	ASSERT_TRUE(player.Plays([&] { return player.Screen() == ScreenId::FloorSelect; })) << player.Dialog();
	ASSERT_TRUE(player.Reaches(ScreenId::FloorSelect));
	GameServer::Player().stage->floors.clear();
	// The screen is changed to itself, so that it is built anew from the stage that has lost its
	// floors.
	ScreenManager::ChangeScreen(ScreenId::FloorSelect);
	player.Run(1);
	ASSERT_TRUE(player.Reaches(ScreenId::FloorSelect));
	player.Run(1);
	player.Back();
	EXPECT_TRUE(player.Reaches(ScreenId::FloorList));
}

TEST_F(Road, TellsOfTheFloorsOnlyWhereTheyAreSeen) {
	Somebody player(data.path, server->Address());
	const auto isTold = [] {
		// Searched from the root and not from the current screen, so that a hint which outlived
		// its screen would be found too.
		const auto labels = UiCamera::RootTransform()->GetInTree<TextLabel>();
		return std::ranges::any_of(
			labels, [](const auto* label) { return label->Text().starts_with("The bar below tells"); });
	};
	ASSERT_TRUE(player.Plays([&] { return player.IsHomeWithAVictory(); })) << player.Dialog();
	// Twice he leaves as soon as the hint appears. That doesn't count as read, so it has to come
	// again, and the list of floors must not show it.
	for (int visit = 0; visit < 2; ++visit) {
		ASSERT_TRUE(player.Plays([&] { return player.Screen() == ScreenId::FloorSelect; }));
		ASSERT_TRUE(player.Until(isTold)) << "not read to its end " << visit;
		player.Back();
		ASSERT_TRUE(player.Reaches(ScreenId::FloorList));
		EXPECT_FALSE(isTold());
	}
	for (const bool isNews : {true, false}) {
		ASSERT_TRUE(player.Plays([&] { return player.Screen() == ScreenId::FloorSelect; }));
		ASSERT_TRUE(player.Reaches(ScreenId::FloorSelect));
		// Now he stays for 1.7 seconds in all, which is long enough. In the second round the hint
		// stays away.
		player.Run(1.2f);
		EXPECT_EQ(isTold(), isNews);
		player.Run(0.5f);
		player.Back();
		ASSERT_TRUE(player.Reaches(ScreenId::FloorList));
	}
}

TEST_F(Road, WarnsTheWeakOfItsEndOnce) {
	Somebody player(data.path, server->Address());
	ASSERT_TRUE(player.Plays([&] { return player.Screen() == ScreenId::AreaMap; })) << player.Dialog();
	// The warning comes in the first round alone. The notice about the locked stage comes in both,
	// for it answers a touch.
	for (const bool isFirst : {true, false}) {
		GameServer::Player().SetArea(7);
		ScreenManager::ChangeScreen(ScreenId::FloorList);
		ASSERT_TRUE(player.Reaches(ScreenId::FloorList));
		player.Run(1);
		EXPECT_EQ(player.Dialog().find("level 50") != std::string::npos, isFirst) << player.Dialog();
		// In the second round there is no warning to close, and "OK" isn't looked for.
		if (isFirst) player.Tap("OK");
		player.Run(1);
		player.Tap("row/stage"); // they are seen from afar
		player.Run(1);
		EXPECT_NE(player.Dialog().find("Clear the stages before it"), std::string::npos) << player.Dialog();
		player.Tap("OK");
		player.Run(1);
		player.Back();
		ASSERT_TRUE(player.Reaches(ScreenId::AreaMap));
	}
}

TEST_F(Road, ShowsANoticeThatCameWhileABattleWasLoading) {
	Somebody player(data.path, server->Address());
	const Connection trouble = EventHub::battleLoading.Connect([] {
		// Shown at the moment when the screens make room for the battle, which is where a window
		// could be left without a camera.
		NoticeWindow::Show({"No network", "The messenger can't be reached.", "Fine"});
	});
	ASSERT_TRUE(player.Plays([] { return BattleScene::Current() != nullptr; })) << player.Dialog();
	player.Run(1);
	ASSERT_TRUE(NoticeWindow::Current());
	EXPECT_TRUE(UiCamera::GetCamera()->IsEnabled());
	EXPECT_TRUE(player.Tap("Fine"));
	player.Run(1);
	EXPECT_FALSE(NoticeWindow::Current());
	// In a battle the camera of the screens is off. It is on for the notice and has to go off
	// again with it, or it would stay over the battle.
	EXPECT_FALSE(UiCamera::GetCamera()->IsEnabled());
}

TEST_F(Road, TellsOfANewStageUnlessHeStandsThere) {
	constexpr int cleared = 11, opened = 12;
	Somebody player(data.path, server->Address());
	const auto isHome = [&] { return player.Screen() == ScreenId::AreaMap; };
	ASSERT_TRUE(player.Plays(isHome)) << player.Dialog();
	Json state = server.ReadPlayer();
	// These are the floors of stage 11 on the server, so 12 is open when the game reads the record
	// again.
	state["cleared_floors"]["ids"] = {101, 102, 103};
	server.WritePlayer(state);
	GameMain::RestartGame();
	// Right after the restart the old map may still be the current screen, and the condition below
	// would hold at once.
	player.Run(1);
	ASSERT_TRUE(player.Plays(isHome)) << player.Dialog();
	for (const int stage : {cleared, opened}) {
		// Forgets what he has been told, so that both rounds begin alike and differ only in the
		// stage where he stands.
		PrefsStore::SetString(fmt::format("told_stages_{}", GameServer::UserId()), "");
		GameServer::Player().SetArea(1);
		GameServer::Player().SetStage(stage);
		ASSERT_TRUE(GameServer::Player().stage);
		ScreenManager::ChangeScreen(ScreenId::FloorList);
		ASSERT_TRUE(player.Reaches(ScreenId::FloorList));
		player.Run(1);
		// Standing at the cleared stage he is told of the new one. Standing at the new one he
		// isn't, for he sees it.
		EXPECT_EQ(player.Dialog().starts_with("A new stage!"), stage == cleared) << player.Dialog();
		player.Tap("OK");
		player.Run(1);
		player.Back();
		ASSERT_TRUE(player.Reaches(ScreenId::AreaMap));
	}

	// "Next floor" has told him.
	PrefsStore::SetString(fmt::format("told_stages_{}", GameServer::UserId()), "");
	GameServer::Player().SetStage(cleared);
	// Going to the first floor of the new stage by this way counts as being told. Back at the old
	// stage, nothing may come up.
	NextFloor::GoTo(*GameServer::Catalogue().stages.at(opened)->floors.begin()->second);
	ASSERT_TRUE(player.Reaches(ScreenId::SupportSelect));
	GameServer::Player().SetStage(cleared);
	ScreenManager::ChangeScreen(ScreenId::FloorList);
	ASSERT_TRUE(player.Reaches(ScreenId::FloorList));
	player.Run(1);
	EXPECT_EQ(player.Dialog(), "");
}

TEST_F(Road, IsPaidForATowersWavesWhenTheTeamFalls) {
	Somebody player(data.path, server->Address());
	ASSERT_TRUE(player.Plays([&] { return player.Screen() == ScreenId::AreaMap; })) << player.Dialog();
	player.Run(1);
	Json state = server.ReadPlayer();
	for (int floor = 101; floor <= 111; ++floor) state["cleared_floors"]["ids"].push_back(floor);
	const OwnPlayerRecord& profile = *GameServer::Player().profile;
	// Brings him to one point below the next level. If a level takes 100 points and he has 30 of
	// them, 69 are added, so that the pay for a single wave is enough to rise.
	state["exp"] = profile.user.exp + profile.ExperienceForLevel() - profile.ExperienceIntoLevel() - 1;
	server.WritePlayer(state);
	GameMain::RestartGame();
	// Waits until the old map is gone, since the next condition would otherwise be met by it.
	ASSERT_TRUE(player.Until([&] { return player.Screen() != ScreenId::AreaMap; }));
	ASSERT_TRUE(player.Plays([&] { return player.Screen() == ScreenId::AreaMap; })) << player.Dialog();
	const auto isNews = [](const TextLabel* label) { return label->Text() == "Now open: Home Harbour!"; };
	EXPECT_TRUE(player.Until(
		[&] { return std::ranges::any_of(UiCamera::RootTransform()->GetInTree<TextLabel>(), isNews); }));
	const int coins = User().coins;

	const auto press = [&](std::initializer_list<const char*> buttons) {
		for (const char* button : buttons) {
			EXPECT_TRUE(player.Tap(button)) << button << player.Screen() << player.Dialog();
			player.Run(1);
		}
	};
	while (player.Screen() == ScreenId::AreaMap) press({"area 0"});
	ASSERT_TRUE(player.Plays([&] { return player.Screen() == ScreenId::FloorSelect; })) << player.Dialog();
	player.Run(1);
	press({"Two Hundred Steps"});
	// The second tower is still closed and names what has to be done first. The first one is open.
	EXPECT_THAT(player.Dialog(), testing::HasSubstr("before this one and"));
	press({"OK", "A Hundred Steps"});
	ASSERT_TRUE(player.Plays([&] { return player.FreeBattle() != nullptr; })) << player.Dialog();
	const auto isInSecondWave = [&] {
		// Waves count from 1, so being in the second means that one is finished. All numbers
		// further down rest on this one wave.
		return player.FreeBattle() && player.FreeBattle()->rules.waveIndex == 2;
	};
	ASSERT_TRUE(player.Plays(isInSecondWave));
	GameMain::RestartGame();
	ASSERT_TRUE(player.Plays([&] { return player.Dialog().starts_with("A battle is waiting"); }));
	EXPECT_THAT(player.Dialog(), testing::HasSubstr("paid for the finished waves"));
	// After a restart the question offers no way out, because he would lose the pay for the wave
	// he has finished.
	EXPECT_FALSE(player.Tap("Give up")) << "without them";
	ASSERT_TRUE(player.Plays(isInSecondWave));
	BattleScene::Current()->battle->rules.DamageTeamDirect(-1e6f);
	ASSERT_TRUE(player.Until([&] { return !player.Dialog().empty(); }));
	player.Run(0.5f);
	press({"Give up"});
	EXPECT_THAT(player.Dialog(), testing::HasSubstr("You keep what"));
	press({"Give up"});
	ASSERT_TRUE(player.Reaches(ScreenId::FloorResult)) << player.Screen() << player.Dialog();
	// One finished wave makes a score of 1, although the team fell in the second.
	EXPECT_EQ(DeviceGames::Instance().BestScore(GameServer::UserId(), ProgressCounters::TowerBoard), 1);
	player.Run(1);
	std::vector<std::string> read;
	for (const auto* label : ScreenManager::CurrentScreen()->Object().GetInTree<TextLabel>())
		read.push_back(label->Text());
	EXPECT_THAT(read, testing::IsSupersetOf({"1 of 10 waves", "Level 2!"}));
	EXPECT_GT(User().coins, coins);
	// The screen has to show the same amount by which the purse has grown since the map.
	EXPECT_THAT(read, testing::Contains("+" + Common::FormatNumber(User().coins - coins)));
	player.ownWay = [&] { return player.Dialog().empty() && player.Tap("Try again"); };
	ASSERT_TRUE(player.Plays([&] { return player.Screen() == ScreenId::TeamConfirm; })) << player.Screen();
}

TEST_F(Road, TellsFriendsOfARareFindOnly) {
	// Many cards are needed because the loop looks for a common one and for a rare one in his box.
	server.settings.richCards = 30;
	server.Restart();
	Somebody player(data.path, server->Address());
	const auto isHome = [&] { return player.Screen() == ScreenId::AreaMap; };
	ASSERT_TRUE(player.Plays(isHome)) << player.Dialog();
	PlayerState& state = GameServer::Player();
	// A second user asks the server, so what is checked is what friends see and not what the game
	// believes to have sent.
	RawClient other(server->Address(), "other");
	other.Login();
	// The common card comes first. After the rare one the text would be there already, and an
	// empty one could no longer be expected.
	for (const bool isRare : {false, true}) {
		const auto& cards = state.profile->cards.cards;
		const auto find = std::ranges::find_if(cards, [&](const auto& card) {
			return (card.second->rarity >= GameConstants::rarityToWarnAbout) == isRare;
		});
		ASSERT_NE(find, cards.end());
		const Card& card = *find->second;
		state.RememberBefore();
		// He owns the card already, so the kinds he had before are cleared to let it count as a
		// new find.
		state.before.ownedKinds.clear();
		const GameJSON::CardRecord record{.uid = card.uid, .monster = card.id};
		state.floorResult = GameJSON::FloorClearData{.drops = {{GameJSON::DropKind::Card, record}}};
		ScreenManager::ChangeScreen(ScreenId::FloorResult);
		ASSERT_TRUE(player.Reaches(ScreenId::FloorResult));
		ASSERT_TRUE(player.Plays(isHome)) << player.Dialog();
		// The message to the friends goes out on its own after the screen has changed, so the
		// search has to wait until the network is quiet.
		ASSERT_TRUE(player.Until([&] { return !player.engine.platform.http.IsBusy(); })); // it is told by now
		const auto seen = other.Ask(request::FriendSearch{{state.profile->userId}});
		EXPECT_EQ(seen.data->player->text, isRare ? fmt::format("monster_name_{}", card.id) : "");
	}
}

// A full card box bars the way to the floors. Whoever has nothing else to give can sell.
TEST_F(Road, LeadsOutOfAFullCardBox) {
	Somebody player(data.path, server->Address());
	ASSERT_TRUE(player.Plays([&] { return player.Screen() == ScreenId::AreaMap; })) << player.Dialog();
	Json state = server.ReadPlayer();
	// The box is made exactly as large as what he owns, and then three copies with numbers of
	// their own are put on top: with 5 cards, 8 lie in a box for 5.
	const std::size_t places = state["cards"].size();
	for (int uid = 100; uid < 103; ++uid) {
		Json spare = state["cards"][0];
		spare["uid"] = uid;
		state["cards"].push_back(spare);
	}
	state["box"] = places;
	server.WritePlayer(state);

	const auto press = [&](std::string_view button) {
		// Here the pause comes before the touch, since the steps in between wait for a dialog that
		// has only just opened.
		player.Run(1);
		EXPECT_TRUE(player.Tap(button)) << button << player.Screen() << player.Dialog();
	};
	GameMain::RestartGame();
	ASSERT_TRUE(player.Plays([&] { return player.Screen() == ScreenId::CardBoxFull; })) << player.Dialog();
	const int coins = User().coins, diamonds = User().diamonds;
	player.Run(1);
	player.Back();
	ASSERT_TRUE(player.Until([&] { return player.Dialog().starts_with("Monster box full"); }));
	press("OK");
	GameServer::Player().SetStage(11);
	// Skips the map, where the full box would already have stopped him, to show that the floors
	// themselves hold him back as well.
	ScreenManager::ChangeScreen(ScreenId::FloorSelect); // where a victory leads, past the map
	ASSERT_TRUE(player.Reaches(ScreenId::FloorSelect));
	press("row/floor");
	ASSERT_TRUE(player.Until([&] { return player.Dialog().starts_with("Monster box full"); }));
	press("OK");
	press("Sell monsters");
	press("ui/card_cell");
	press("Sell");
	press("Yes");
	// One card sold leaves two too many, so he comes back to the same screen and not to the
	// floors.
	ASSERT_TRUE(player.Reaches(ScreenId::CardBoxFull)) << player.Dialog();
	EXPECT_GT(User().coins, coins);
	EXPECT_EQ(GameServer::Player().profile->cards.Count(), int(places) + 2);

	press("A larger monster box");
	press("OK");
	press("Yes");
	ASSERT_TRUE(player.Reaches(ScreenId::FloorSelect)) << player.Dialog();
	// Five places more are enough for the two cards over, and now the way to the floors opens. In
	// the example above, 7 cards lie in a box for 10.
	EXPECT_EQ(User().box, int(places) + 5);
	EXPECT_EQ(User().diamonds, diamonds - GameServer::Player().prices.box);
}

TEST_F(Road, BeginsInTheSnowWhenItIsWinter) {
	// Days since the beginning of 1970 times the seconds of a day, which falls in the middle of
	// January.
	constexpr double january = 20'468.0 * 24 * 3600;
	server.clock.now = january;
	Somebody player(data.path, server->Address(), Display::Offscreen);
	ASSERT_TRUE(player.Reaches(ScreenId::TitleLogin));
	player.Run(1);
	player.Shoot("winter");
	ASSERT_FALSE(World::Get().particles.empty());
	// More than three flakes a second after the title has come: the snow doesn't begin with an
	// empty sky.
	EXPECT_GT(World::Get().particles.front()->Count(), 3u) << "it has snowed for a while";
}

// One picture of everything on the way, to look at. Each step leads where it says.
TEST_F(Road, LooksGoodAllTheWay) {
	Somebody player(data.path, server->Address(), Display::Offscreen);
	// Waits a second first, so that the picture shows the screen at rest and not on its way in.
	const auto shoot = [&player](const std::string& name) {
		player.Run(1);
		player.Shoot(name);
	};
	// Touches a button, demands that it leads to the screen and takes the picture. A failure
	// inside ends just this step, and the test goes on to the next.
	const auto leads = [&](std::string_view button, int screen, const char* name) {
		ASSERT_TRUE(player.Tap(button)) << button;
		ASSERT_TRUE(player.Reaches(screen)) << button << player.Screen() << player.Dialog();
		shoot(name);
	};
	player.Run(0.2f);
	// Taken without the usual second, because the very beginning is wanted here.
	player.Shoot("start");
	ASSERT_TRUE(player.Reaches(ScreenId::TitleLogin));
	shoot("title");
	player.Tap("Play");
	ASSERT_TRUE(player.Until([&] { return !player.Dialog().empty(); }));
	shoot("notice");
	leads("OK", ScreenId::AreaMap, "map");
	leads("menu 2", ScreenId::Team, "teams");
	player.Back();
	ASSERT_TRUE(player.Reaches(ScreenId::AreaMap));
	player.Back();
	shoot("quit");
	player.Tap("No");
	player.Run(1);
	// The finger stays down while the picture is taken, to show how the map looks under a touch.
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
	player.Back();
	ASSERT_TRUE(player.Reaches(150010));
	shoot("pause");
	player.Tap("Found so far");
	shoot("found");
	player.Tap("OK");
	player.Run(1);
	leads("My team", 150011, "battle_team");
	player.Back();
	ASSERT_TRUE(player.Reaches(150010));
	player.Tap("Give up");
	shoot("give_up");
	player.Tap("Give up");
	shoot("where_to");
	player.Tap("Map");
	ASSERT_TRUE(player.Reaches(ScreenId::AreaMap));
	// From the map he finds his way into the next battle and through it by himself, since the one
	// above was given up and brings no result.
	ASSERT_TRUE(player.Plays([&] { return player.FreeBattle() != nullptr; })) << player.Dialog();
	ASSERT_TRUE(player.Plays([&] { return player.Screen() == 10007; }));
	// A result has as many pictures as it takes steps. He closes what is open, takes the way to
	// the map if there is one, and else touches the middle to go on.
	for (int i = 0; player.Screen() == 10007; ++i) {
		shoot("result_" + std::to_string(i));
		if (!player.Tap("Close") && !player.Tap("Map")) player.Tap(Vec2(320, 700));
	}
	// One touch to read about the area, and the one in the next line to enter it.
	player.Tap("area 1");
	leads("area 1", 10002, "stages_later");
	leads("Pebble Shore", 10003, "floors_later");
}
