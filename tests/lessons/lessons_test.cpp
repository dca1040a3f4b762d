/*
 * Drives the guided lessons with a simulated player against a test server and checks the texts,
 * dialogs, progress and battle state that result. A typical test makes a player on a temporary
 * folder, lets Plays carry him on until a condition holds, then touches the screen or changes the
 * battle directly and looks again. Progress, preferences, the current scene and the pointer are
 * reached through static access, so a test has to bring the player to the right place before it
 * reads or sets them. The tests of boards and of text prefixes need no server and call the code
 * directly.
 */
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/member_place.h"
#include "game/core/event_hub.h"
#include "game/core/game_text.h"
#include "game/core/prefs_store.h"
#include "game/lessons/guided_move.h"
#include "game/lessons/narrator.h"
#include "game/lessons/tutorial_boards.h"
#include "game/net/game_server.h"
#include "game/net/progress_step.h"
#include "game/ui/framework/screen_id.h"
#include "game/ui/game_main.h"
#include "tests/battle/battle_play.h"
#include "tests/net/test_server.h"
#include "tests/road/somebody.h"
#include "tests/temporary_folder.h"

#include <gtest/gtest.h>

namespace {

// The framework builds a new fixture for each test, so no server or folder is shared between
// tests. Players are locals of the test bodies and are therefore gone before the folder and the
// server are destroyed.
class Lessons : public testing::Test {
protected:
	// Both the finger's work and what the player reads of it end up in pictures.
	std::unique_ptr<Somebody> Newcomer(const std::filesystem::path& files, Display display = Display::None) {
		auto player = std::make_unique<Somebody>(files, server->Address(), display);
		player->isNewcomer = true;
		player->tapSeconds = 0.2f;
		return player;
	}

	// Who comes has played before, but may be sent back to any lesson.
	void KnowPlayers() {
		// Tests call this before they create their player, because he is given the server's
		// address in his constructor and should get the one that holds after the restart.
		server.settings.newPlayers = false;
		server.Restart();
		server->faults.Add(
			{.kind = Fault::Lose, .path = "sync", .times = 1000}); // else it would know for good
	}

	TestServer server{true};
	TemporaryFolder data;
};

// Returns the first renderer whose label equals the whole text of the key, or null. A label that
// has the text among other words is not found. The renderer belongs to the world, so the pointer
// should not be kept while the game runs on.
const Renderer* FindText(std::string_view key) {
	std::string text = GameText::Get(key);
	// The prefix is cut off in place, because it is not part of what a label shows. The count it
	// returns is of no use here.
	Narrator::ReadCountPrefix(text);
	const auto& all = Engine::Get().world.renderers;
	const auto found = std::ranges::find_if(all, [&](const Renderer* renderer) {
		// Renderers without a label give null, which has to be ruled out before the text is
		// compared.
		const auto* label = renderer->Object().Get<TextLabel>();
		return label && label->Text() == text;
	});
	return found == all.end() ? nullptr : *found;
}

bool IsTold(std::string_view key) { return FindText(key) != nullptr; }

// Cells are numbered row by row, six to a row: 13 is column 1 in row 2. The division must stay one
// of integers, or the row would get a fraction.
Vec2 PlaceOf(int cell) { return BattleLayout::CellCentre(float(cell % 6), float(cell / 6)); }

// The finger goes from cell to cell and stays on the last one.
void Drag(Somebody& player, const std::vector<int>& way, float secondsForEach) {
	// The way needs at least one cell. The finger is not lifted at the end, so a caller can look
	// at the board in the middle of a move and has to call Release himself.
	player.Press(PlaceOf(way.front()));
	player.Run(0.1f);
	for (std::size_t i = 1; i < way.size(); ++i) {
		player.Drag(PlaceOf(way[i]));
		player.Run(secondsForEach);
	}
}

// Progress is compared as a number, so the battles + 1 that some tests set counts as over too.
bool AreLessonsOver() { return ProgressStep::Get() >= ProgressStep::battles; }

} // namespace

TEST(TutorialBoards, BurstSeveralGroupsAlongTheirWay) {
	// Expected groups by board index. The order has to match that of TutorialBoards().
	constexpr std::array groups{1, 2, 3, 3, 2, 3, 3, 3, 1, 4, 6, 5};
	for (std::size_t i = 0; i < groups.size(); ++i) {
		SCOPED_TRACE(i + 1);
		const TutorialBoard& lesson = TutorialBoards()[i];
		BattleSetup setup = TestFloor();
		for (const int kind : lesson.gems) setup.board.push_back({kind, 1});
		Play play(std::move(setup));
		ASSERT_TRUE(play.WaitForPlayer());
		PuzzleBoard& board = play.battle->board;
		// A group that was there from the start would be counted among those the way makes.
		EXPECT_TRUE(board.FindGroups().empty());
		int made = 0;
		// The groups are counted inside the event, on the board as the move leaves it, and not
		// after Drag has returned. If the event never came, made would stay 0 and the comparison
		// would fail.
		const Connection connection =
			play.battle->events.moveEnded.Connect([&] { made = int(board.FindGroups().size()); });
		play.Drag(lesson.path);
		EXPECT_EQ(made, groups[i]);
	}
	// Numbers without a board are skipped in the count: 8 has none, so 9 leads to index 2 and not
	// to 3.
	EXPECT_EQ(BoardForNumber(6), &TutorialBoards()[0]);
	EXPECT_EQ(BoardForNumber(9), &TutorialBoards()[2]);
	EXPECT_EQ(BoardForNumber(22), &TutorialBoards()[11]);
	for (const int none : {5, 8, 11, 14, 17, 20, 23}) EXPECT_FALSE(BoardForNumber(none)) << none;
}

TEST(TutorialBoards, LieStillUntilNearlyAnyMoveBurstsSomething) {
	int bursts = 0;
	for (int cell = 0; cell < 30; ++cell) {
		// Going only right and down tries each pair of neighbours once: 5 rows of 5 steps and 4
		// rows of 6 make the 49 of the message.
		for (const int next : {cell + 1, cell + 6}) {
			// Leaves out steps beyond the last cell and those from the end of a row to the start
			// of the next, such as 5 to 6. The step down from 0 to 6 stays, as it is not cell + 1.
			if (next >= 30 || (next == cell + 1 && next % 6 == 0)) continue;
			// A new battle for each step, so that no earlier move has changed the board or the
			// combo count.
			Play play(TestFloor());
			ASSERT_TRUE(play.WaitForPlayer());
			PuzzleBoard& board = play.battle->board;
			board.SetFixedBoard(fixedBoard);
			ASSERT_TRUE(board.FindGroups().empty());
			play.Run(1);
			play.Drag({cell, next});
			// Adds 1 for a move that burst anything, however many combos it had.
			bursts += board.comboCount > 0;
		}
	}
	EXPECT_GE(bursts, 36) << "of 49 with a single step";
}

// From the title on, by the hand alone.
TEST_F(Lessons, LeadWhoeverFollowsTheHandToTheirEnd) {
	const auto player = Newcomer(data.path, Display::Offscreen);
	// Names of the pictures already taken, so that a moment that lasts over many checks is shot
	// once.
	std::set<std::string> shot;
	int walks = 0;
	// Runs within the condition given to Plays, so these expectations are checked again and again
	// along the whole way and not just at its end.
	const auto shoot = [&] {
		EXPECT_EQ(player->Dialog().find("Sprite Market"), std::string::npos) << "news can wait";
		EXPECT_TRUE(
			player->Screen() != ScreenId::PowerUpResult || ProgressStep::Get() < ProgressStep::drawing)
			<< "the next lesson covers what he came for";
		const Battle* battle = player->FreeBattle();
		EXPECT_TRUE(!battle || battle->rules.waveIndex != 2 || battle->time.Time().scale == 1)
			<< "only the first move is seen slowly";
		const BattleScene* scene = BattleScene::Current();
		// Battles without enemies get a picture at each check. The counter keeps their names
		// apart.
		if (scene && scene->battle && scene->battle->rules.enemies.empty())
			player->Shoot(fmt::format("walk_{}_{}", ProgressStep::Get(), ++walks));
		// The wave index stands for the place in a battle, the screen's number elsewhere. Progress
		// 0 in wave 2 with a dialog open gives "lesson_0_2_dialog".
		const int place = scene && scene->battle ? scene->battle->rules.waveIndex : player->Screen();
		const std::string name = fmt::format(
			"lesson_{}_{}{}", ProgressStep::Get(), place, player->Dialog().empty() ? "" : "_dialog");
		// The name is entered only if there is a pointer or a dialog. Otherwise a moment with
		// nothing to show would use it up and the real picture would be missed.
		if ((!GuidePointer::current && player->Dialog().empty()) || !shot.insert(name).second) return;
		player->Run(0.5f);
		player->Shoot(name);
	};
	bool hasChosen = false; // food: all there is
	// Returns true where the test holds the player back or has acted for him, and false to leave
	// him to his usual way.
	player->ownWay = [&] {
		const Battle* battle = player->FreeBattle();
		if (battle && battle->rules.skillBlockCount > 0) return true; // the hand is still to come
		if (hasChosen || player->Screen() != ScreenId::CardPick || !GuidePointer::current) return false;
		for (const float x : {76.0f, 198.0f}) player->Tap(Vec2(x, 340));
		// Assigns and returns in one, so the two cards are tapped a single time and later calls
		// fall through to false.
		return hasChosen = true;
	};
	// Progress is read anew after each round, since it may rise by more than one. If it stops
	// rising, the message names the step and the screen where he is stuck.
	for (int step = 0; !AreLessonsOver(); step = ProgressStep::Get()) {
		ASSERT_TRUE(player->Plays([&] {
			shoot();
			return ProgressStep::Get() > step;
		})) << step
			<< " on " << player->Screen() << player->Dialog();
	}
	EXPECT_GT(GameServer::Player().profile->user.exp, 0);
}

TEST_F(Lessons, GoOnWhereTheGameWasKilled) {
	// Keeps the folders until the test ends, because the next player works on the files of the
	// last one.
	std::vector<std::unique_ptr<TemporaryFolder>> left;
	std::filesystem::path files = data.path;
	for (int step = 0; step < ProgressStep::battles;) {
		const auto player = Newcomer(files);
		// What the new player finds must be exactly the step at which the files were copied.
		EXPECT_EQ(ProgressStep::Get(), step);
		ASSERT_TRUE(player->Plays([&] { return ProgressStep::Get() > step; }))
			<< step << " on " << player->Screen() << player->Dialog();
		step = ProgressStep::Get();
		left.push_back(std::make_unique<TemporaryFolder>());
		// Copied while the player still exists, so the copy lacks whever an orderly end might yet
		// write. He is destroyed only at the end of the round.
		CopyKilled(files, left.back()->path);
		files = left.back()->path;
	}
}

// Killed while the first gems ever burst.
TEST_F(Lessons, LoseNoStrike) {
	TemporaryFolder left;
	{
		// The block ends the first player before the second begins, but the copy is taken inside
		// it, while the combo count is still above 0.
		const auto player = Newcomer(data.path);
		ASSERT_TRUE(player->Plays([] {
			const BattleScene* scene = BattleScene::Current();
			return scene && scene->battle && scene->battle->board.comboCount > 0;
		})) << player->Screen()
			<< player->Dialog();
		CopyKilled(data.path, left.path);
	}
	const auto player = Newcomer(left.path);
	ASSERT_TRUE(player->Plays([] { return BattleScene::Current() && BattleScene::Current()->battle; }));
	EXPECT_TRUE(player->Until([&] { return player->FreeBattle() != nullptr; }));
	EXPECT_EQ(BattleScene::Current()->battle->rules.waveIndex, 2);
}

TEST_F(Lessons, TakeAWrongMoveBackAndLetNobodyWait) {
	const auto player = Newcomer(data.path);
	ASSERT_TRUE(player->Plays([&] { return player->FreeBattle() && GuidePointer::current; }))
		<< player->Dialog();
	const Battle& battle = *player->FreeBattle();
	const int turn = battle.state.turnCount;
	// Compares kinds by cell and not the gems themselves, so two gems of the same kind may have
	// changed places.
	const auto isBack = [](const PuzzleGem* gem) { return gem->kind == TutorialBoards()[0].gems[gem->cell]; };
	std::vector<int> way = TutorialBoards()[0].path;
	// Takes the way by reference, so reversing it below changes the next attempt. A move that
	// fails must bring the board and the pointer back, tell the reason and cost no turn. A failed
	// ASSERT in here leaves the lambda, not the test.
	const auto fails = [&](float secondsForEach, const char* told) {
		Drag(*player, way, secondsForEach);
		player->Release(PlaceOf(way.back()));
		EXPECT_TRUE(player->Until([&] { return std::ranges::all_of(battle.board.gems, isBack); }));
		ASSERT_TRUE(player->Until([&] { return player->FreeBattle() && GuidePointer::current; }));
		EXPECT_TRUE(player->Until([&] { return IsTold(told); })) << told;
		EXPECT_EQ(battle.state.turnCount, turn);
	};
	// The right way, but with 1.5 seconds for each cell. The second attempt is quick enough and
	// starts from the wrong end, so the reason told differs.
	fails(1.5f, "lesson_late");
	std::ranges::reverse(way); // bursts something else
	fails(0.1f, "lesson_start");

	// Whoever wants no lesson leaves it, and is asked for his name at once.
	player->Back();
	ASSERT_TRUE(player->Reaches(ScreenId::Pause));
	EXPECT_TRUE(player->Until([&] { return player->Tap("pause_give_up") || player->Tap("Give up"); }));
	ASSERT_TRUE(player->Plays([&] { return player->Screen() == ScreenId::NameEntry; })) << player->Dialog();
}

TEST_F(Lessons, LetHimFightWhoFellsAWaveByASkill) {
	const auto player = Newcomer(data.path);
	const auto isFreeIn = [&](int wave) {
		return player->FreeBattle() && player->FreeBattle()->rules.waveIndex == wave;
	};
	ASSERT_TRUE(player->Plays([&] { return isFreeIn(2) && GuidePointer::current; })) << player->Dialog();
	// Taken once and used for both strikes, which relies on the battle staying the same object in
	// between.
	PlayerMonsterInstance& fire = *player->FreeBattle()->rules.members[1];
	for (int strike = 0; strike < 2; ++strike) { // an enemy each
		ASSERT_TRUE(player->Until([&] { return isFreeIn(2); }));
		fire.FillCharge();
		player->Run(1);
		player->Tap(MemberPlace(*player->FreeBattle(), fire));
		player->Run(0.5f);
		EXPECT_TRUE(player->Tap("Use")) << player->Dialog();
		player->Run(1);
	}
	// The last wave is reached without a guided move, so its text must come while no pointer does.
	ASSERT_TRUE(player->Until([&] { return isFreeIn(3) && IsTold("lesson_first_4"); }));
	EXPECT_FALSE(GuidePointer::current) << "the way through the last wave's board";
}

TEST_F(Lessons, LetAFallenTeamGetUp) {
	const auto player = Newcomer(data.path);
	ASSERT_TRUE(player->Plays([&] {
		return player->FreeBattle() && player->FreeBattle()->setup.lesson == Lesson::Later;
	})) << player->Dialog();
	// The reference is held across the defeat, so the last line proves that this same battle goes
	// on with full health and not a new one.
	Battle& battle = *BattleScene::Current()->battle;
	// Damage is given as a negative amount. Minus the present health takes exactly what is left.
	battle.rules.DamageTeamDirect(-battle.team.hp);
	player->Run(1);
	EXPECT_EQ(player->Dialog(), "") << "the hit is seen first";
	ASSERT_TRUE(player->Until([&] { return !player->Dialog().empty(); }));
	player->Run(0.5f);
	EXPECT_TRUE(player->Tap("OK"));
	EXPECT_TRUE(player->Until([&] { return player->FreeBattle() != nullptr; }));
	EXPECT_EQ(battle.team.hp, battle.team.maxHp);
}

TEST_F(Lessons, JudgeAMoveByItsForm) {
	const auto player = Newcomer(data.path);
	ASSERT_TRUE(player->Plays([&] { return player->FreeBattle() && GuidePointer::current; }));
	GuidedMove* move = nullptr;
	// Any renderer may sit below the object that has the move, so the search climbs from each one
	// through its parents. Once it is found, the inner loop no longer runs.
	for (const Renderer* renderer : Engine::Get().world.renderers)
		for (const GameObject* object = &renderer->Object(); object && !move; object = object->Parent())
			move = object->Get<GuidedMove>();
	ASSERT_TRUE(move);
	const PuzzleBoard& board = player->FreeBattle()->board;
	// Each row gives the form, the cells the finger visits, whether it still holds a gem
	// afterwards and the cell where that gem is. With staysInside, a finger from 4 to 2 leaves the
	// gem at 3, yet one that starts at 5 brings it to 2. With staysOnWay, the step to 9 ends the
	// drag.
	const struct {
		MoveForm form;
		std::vector<int> drag;
		bool staysDown;
		int end;
	} cases[] = {
		{{}, {4, 3, 2}, true, 2},
		{{.staysInside = true}, {4, 3, 2}, true, 3}, // between the way's ends there are two columns
		{{.staysInside = true}, {5, 4, 3, 2}, true, 2},
		{{.staysOnWay = true}, {4, 10, 9}, false, 9},
	};
	for (const auto& [form, drag, staysDown, end] : cases) {
		SCOPED_TRACE(testing::Message() << drag.size() << " to " << drag.back());
		// A copy, so the changed form does not reach the shared board that other tests read.
		TutorialBoard lesson = TutorialBoards()[0];
		lesson.form = form;
		move->Teach(lesson, 9);
		player->Run(1);
		Drag(*player, drag, 0.1f);
		EXPECT_EQ(board.IsDragging(), staysDown);
		EXPECT_EQ(board.DragCell(), end);
		player->Release(PlaceOf(drag.back()));
		// The next case can teach its form only when the player is free and the pointer has come
		// back.
		ASSERT_TRUE(player->Until([&] { return player->FreeBattle() && GuidePointer::current; }));
	}
}

TEST_F(Lessons, TellARuleWhileHePlaysOn) {
	KnowPlayers();
	Somebody player(data.path, server->Address(), Display::Offscreen);
	ASSERT_TRUE(player.Plays([&] { return player.Screen() == ScreenId::AreaMap; })) << player.Dialog();
	ProgressStep::Set(ProgressStep::battles + 1);
	// With 8 missing from the list of rules already told, it is the one left to tell.
	constexpr const char* allButTheEighth = "2,3,4,5,6,7,9,10,11,12,13,14";
	PrefsStore::SetString("lessons_told", allButTheEighth);
	ASSERT_TRUE(player.Plays([&] { return IsTold("lesson_8_text"); })) << player.Dialog();
	// The rule must appear as a text beside the game and not as a dialog, or the drag below could
	// not begin.
	EXPECT_EQ(player.Dialog(), "");
	player.Run(20);
	EXPECT_TRUE(IsTold("lesson_8_text")) << "he has looked away";
	Drag(player, {12, 13}, 0.1f);
	EXPECT_TRUE(BattleScene::Current()->battle->board.IsDragging());
	ASSERT_TRUE(IsTold("lesson_8_text"));
	player.Run(0.2f);
	// World heights grow upward and the layout's downward, hence the minus signs. The text's upper
	// edge has to lie below memberTop and its lower edge above boardTop.
	const Bounds text = FindText("lesson_8_text")->WorldBounds();
	EXPECT_LT(text.centre.y + text.size.y / 2, -BattleLayout::memberTop)
		<< "it covers what marks the enemies";
	EXPECT_GT(text.centre.y - text.size.y / 2, -BattleLayout::boardTop);
	player.Shoot("lesson_in_passing");
	player.Run(1);
	player.Release(PlaceOf(13));
	EXPECT_TRUE(player.Until([] { return !IsTold("lesson_8_text"); }));
}

TEST_F(Lessons, MakeWayForTheTeam) {
	KnowPlayers();
	Somebody player(data.path, server->Address());
	ASSERT_TRUE(player.Plays([&] { return player.Screen() == ScreenId::AreaMap; })) << player.Dialog();
	ProgressStep::Set(ProgressStep::battles + 1);
	// Stays connected for the whole test, so the battles of both rounds are loaded with the limit.
	const Connection limit =
		EventHub::battleLoading.Connect([] { GameServer::Player().floor->turnLimit = 30; });
	const auto isTold = [] { return IsTold("lesson_12_text"); };
	// The first round sends the text away with a tap, the second by playing on.
	for (const bool isTouched : {true, false}) {
		// Written again in each round, so that 12 is due once more after it has been told.
		PrefsStore::SetString("lessons_told", "2,3,4,5,6,7,8,9,10,11,13,14,15,16");
		ASSERT_TRUE(player.Plays(isTold)) << player.Dialog();
		const Vec2 text{320, Narrator::overTeam.top + 40};
		// A tap just as the text appears must not close it, while the same tap a second later
		// does.
		player.Tap(text);
		player.Run(0.1f);
		EXPECT_TRUE(isTold()) << "that was meant for the team";
		if (isTouched) {
			player.Run(1);
			player.Tap(text);
			player.Run(0.2f);
		} else {
			player.Run(1);
			// After this drag the text has stood for a little over 4 seconds and must remain. It
			// may go when the finger lifts some 3 seconds later.
			Drag(player, {12, 13}, 3);
			EXPECT_TRUE(isTold()) << "there was hardly time to read it";
			player.Run(3);
			player.Release(PlaceOf(13));
			player.Run(0.5f);
		}
		EXPECT_FALSE(isTold()) << isTouched;
		ASSERT_TRUE(player.Plays([&] { return player.IsHomeWithAVictory(); })) << player.Dialog();
	}
}

TEST_F(Lessons, TellAtOnceWhatCannotWait) {
	KnowPlayers();
	Somebody player(data.path, server->Address());
	ASSERT_TRUE(player.Plays([&] { return player.Screen() == ScreenId::AreaMap; })) << player.Dialog();
	ProgressStep::Set(ProgressStep::battles + 1);
	for (int move = 0; move < 2; ++move) {
		ASSERT_TRUE(player.Plays([&] { return player.FreeBattle() != nullptr; })) << player.Dialog();
		EXPECT_FALSE(IsTold("lesson_15_text"));
		EXPECT_TRUE(move == 0 || player.Until([] { return IsTold("lesson_6_text"); }))
			<< "they strike after this move; hearts are told of later";
		Battle& battle = *BattleScene::Current()->battle;
		// The enemies are set to 2 turns before the first move and to 1 before the second, so rule
		// 15 is due only after the second.
		for (EnemyInstance* enemy : battle.rules.enemies) enemy->stats.turnsToAttack = 2 - move;
		if (move == 0) battle.rules.DamageTeamDirect(-battle.team.hp / 2);
		// Kinds run from 1 to 5 along the cells, and a row has six, so each cell below is one kind
		// further. No three alike stand in line, not even after 0 and 1 are swapped.
		for (PuzzleGem* gem : battle.board.gems) gem->SetFace(gem->cell % 5 + 1, 1);
		Drag(player, {0, 1}, 0.1f);
		player.Release(PlaceOf(1));
		player.Run(1);
	}
	EXPECT_TRUE(player.Until([] { return IsTold("lesson_15_text"); }));

	// Nor does the first gem that shines wait for its turn among the rules.
	player.ownWay = [&] {
		if (const Battle* battle = player.FreeBattle()) battle->board.gems[0]->SetFace(1, 2);
		return false;
	};
	EXPECT_TRUE(player.Plays([] { return IsTold("lesson_9_text"); }));
}

TEST_F(Lessons, LeadToAPlaceThatHasBecomeFree) {
	KnowPlayers();
	Somebody player(data.path, server->Address());
	ASSERT_TRUE(player.Plays([&] { return player.Screen() == ScreenId::AreaMap; })) << player.Dialog();
	const GameJSON::CardRecord better{.uid = 99, .monster = 5};
	// Put straight into the profile in memory, so there is another card to choose for the team.
	GameServer::Player().profile->cards.cards[better.uid] = std::make_shared<Card>(better);
	ProgressStep::Set(ProgressStep::teaming);
	ASSERT_TRUE(
		player.Plays([&] { return player.Screen() == ScreenId::MemberPick && GuidePointer::current; }));
	constexpr float titleEnds = 170;
	EXPECT_GT(ScreenSpace::ScreenToDesign(GuidePointer::current->Tip()).y, titleEnds) << "there it leads out";
	// Tells whether the last place of the team is filled. The test empties it by hand, and the
	// lesson has to fill it again.
	const auto hasLast = [] { return bool(GameServer::Player().ActiveTeam().slots.back()); };
	EXPECT_TRUE(player.Tap("Take out"));
	EXPECT_TRUE(player.Tap("Yes"));
	EXPECT_TRUE(player.Until([&] { return !hasLast(); }));
	player.isNewcomer = true;
	ASSERT_TRUE(player.Plays([] { return ProgressStep::Get() >= ProgressStep::setting; })) << player.Dialog();
	EXPECT_TRUE(hasLast());

	// What he may change is covered only until he begins.
	ASSERT_TRUE(player.Plays([] { return IsTold("guide_options"); })) << player.Dialog();
	player.Tap(Vec2(410, 238)); // less music
	// After he has changed something the text must be gone, but the pointer stays.
	player.Run(4);
	EXPECT_TRUE(GuidePointer::current);
	EXPECT_FALSE(IsTold("guide_options"));
}

TEST_F(Lessons, LeadToSomebodyCheaperIfTheTeamCostsTooMuch) {
	KnowPlayers();
	Somebody player(data.path, server->Address());
	const auto isHome = [&] { return player.Screen() == ScreenId::AreaMap; };
	ASSERT_TRUE(player.Plays(isHome)) << player.Dialog();
	constexpr int dear = 15, cheap = 13; // the same monster before and after two evolutions
	// The stored state is edited and the game restarted, so that the player begins again with the
	// dear card in his last place and the cheap one at hand.
	Json state = server.ReadPlayer();
	Json& cards = state["cards"];
	cards.push_back(ToJson(GameJSON::CardRecord{.uid = 99, .monster = cheap, .level = 1}));
	for (Json& card : cards)
		if (card["uid"] == GameServer::Player().ActiveTeam().slots.back()->uid) card["monster"] = dear;
	server.WritePlayer(state);
	GameMain::RestartGame();
	player.Run(1);
	ASSERT_TRUE(player.Plays(isHome)) << player.Dialog();

	const auto isTooDear = [] {
		const PlayerState& me = GameServer::Player();
		return me.ActiveTeam().TotalCost() > me.profile->user.cost;
	};
	// Without a team above the limit the rest would prove nothing.
	ASSERT_TRUE(isTooDear());
	ProgressStep::Set(ProgressStep::teaming);
	player.isNewcomer = true;
	// Waited for before the progress, so the text has to come while he is still being led.
	EXPECT_TRUE(player.Plays([] { return IsTold("guide_cheaper"); })) << player.Dialog();
	EXPECT_TRUE(player.Plays([] { return ProgressStep::Get() >= ProgressStep::setting; })) << player.Dialog();
	EXPECT_FALSE(isTooDear());
}

TEST_F(Lessons, LetHimReadOfHisMonsters) {
	KnowPlayers();
	Somebody player(data.path, server->Address());
	ASSERT_TRUE(player.Plays([&] { return player.Screen() == ScreenId::AreaMap; })) << player.Dialog();
	ProgressStep::Set(ProgressStep::growing);
	player.Run(2);
	ASSERT_TRUE(player.Tap("menu 2"));
	player.Run(2);
	ASSERT_EQ(player.Screen(), ScreenId::Team);
	const Vec2 member(80, 300);
	// Held for a full second instead of tapped. That "Close" can be tapped afterwards shows that
	// something has opened.
	player.Press(member);
	player.Run(1);
	player.Release(member);
	player.Run(1);
	EXPECT_TRUE(player.Tap("Close"));
}

TEST(Narrator, KnowsHowLongATextIsRead) {
	// Digits before "~" become the count and are cut off. Without them the result is -1 and the
	// text stays whole, as it does for eleven digits, which are more than a 32-bit int can hold.
	for (auto [text, count, rest] : {std::tuple(std::string("12~Well done"), 12, "Well done"),
			 {"Well~done", -1, "Well~done"}, {"12345678901~x", -1, "12345678901~x"}, {"", -1, ""}}) {
		EXPECT_EQ(Narrator::ReadCountPrefix(text), count);
		EXPECT_EQ(text, rest);
	}
}

// A known player who is sent back to the first steps.
TEST_F(Lessons, LeadHomeFromADefeatInTheFirst) {
	const auto player = Newcomer(data.path, Display::Offscreen);
	ASSERT_TRUE(player->Plays([&] { return player->FreeBattle() != nullptr; })) << player->Dialog();
	// Far more than the team has, so it falls at once.
	BattleScene::Current()->battle->rules.DamageTeamDirect(-1e6f);
	player->Run(2.5f);
	player->Shoot("lesson_night");
	ASSERT_TRUE(player->Plays([&] { return player->Screen() == ScreenId::AreaMap; })) << player->Dialog();
	// Even a lost battle has to carry the progress on, or he would be led back into it.
	EXPECT_GE(ProgressStep::Get(), ProgressStep::homecoming);
}

TEST_F(Lessons, LayABoardUntilHeHasDoneWhatItShows) {
	KnowPlayers();
	Somebody player(data.path, server->Address());
	const auto isHome = [&] { return player.Screen() == ScreenId::AreaMap; };
	std::vector<std::vector<int>> boards;
	// Each round notes the board it is given and then reports its combos, so a report shows in the
	// next round: after 1 the same board returns, after 2 another one comes. The last report, 0,
	// is not looked at.
	for (const int combos : {1, 2, 0}) {
		ASSERT_TRUE(player.Plays(isHome)) << player.Dialog();
		ProgressStep::Set(ProgressStep::firstFloor);
		ASSERT_TRUE(player.Plays([&] { return player.FreeBattle() != nullptr; })) << player.Dialog();
		// The reference is good only until the next emplace_back, so it is not used beyond its
		// round.
		std::vector<int>& kinds = boards.emplace_back();
		for (const PuzzleGem* gem : player.FreeBattle()->board.gems) kinds.push_back(gem->kind);
		Battle& battle = *BattleScene::Current()->battle;
		battle.observer.ComboFinished(combos);
		battle.rules.Retreat(0);
	}
	EXPECT_TRUE(std::ranges::equal(boards[0], TutorialBoards()[2].gems));
	EXPECT_EQ(boards[1], boards[0]) << "he hasn't done it yet";
	EXPECT_NE(boards[2], boards[0]) << "he knows it, and lost";
}

TEST_F(Lessons, CostNothingAndCanBeLeft) {
	KnowPlayers();
	Somebody player(data.path, server->Address());
	const auto isHome = [&] { return player.Screen() == ScreenId::AreaMap; };
	ASSERT_TRUE(player.Plays(isHome)) << player.Dialog();
	EXPECT_EQ(ProgressStep::Get(), ProgressStep::finished) << "he has played before";
	EXPECT_FALSE(ProgressStep::IsActive());

	ProgressStep::Set(ProgressStep::firstFloor);
	PrefsStore::SetString("lessons_told", "2,3,4,5,6,7,8,9");
	ASSERT_TRUE(player.Plays([&] { return player.FreeBattle() != nullptr; })) << player.Dialog();
	EXPECT_FALSE(GuidePointer::current) << "a way that he has gone before";
	// After 19 seconds without a move there is still no help, after 21 there must be.
	player.Run(19);
	EXPECT_FALSE(IsTold("lesson_path_late"));
	player.Run(2);
	EXPECT_TRUE(GuidePointer::current && IsTold("lesson_path_late"));
	// Noted before the defeat, to show that getting up again costs no diamonds.
	const int diamonds = GameServer::Player().profile->user.diamonds;
	Battle& battle = *BattleScene::Current()->battle;
	battle.rules.DamageTeamDirect(-1e6f);
	ASSERT_TRUE(player.Plays([&] { return player.FreeBattle() && battle.team.hp > 0; })) << player.Dialog();
	EXPECT_EQ(battle.team.hp, battle.team.maxHp);
	EXPECT_EQ(GameServer::Player().profile->user.diamonds, diamonds);

	ASSERT_TRUE(player.Plays(isHome)) << player.Dialog();
	// Back home he is led again, which gives him something to skip.
	ASSERT_TRUE(player.Until([] { return bool(GuidePointer::current); }));
	player.tapSeconds = 0.3f;
	player.Run(1);
	EXPECT_TRUE(player.Tap("lesson_skip"));
	ASSERT_TRUE(player.Plays([] { return ProgressStep::Get() == ProgressStep::finished; }))
		<< player.Dialog();
	player.Run(1);
	EXPECT_FALSE(GuidePointer::current);
}
