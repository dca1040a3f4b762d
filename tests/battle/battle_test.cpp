/*
 * Plays whole battles on small floors and checks how they go on, end and resume. Most tests wait
 * for the player's turn, then drag gems or call the rules directly, and run the clock until
 * something happens. To interrupt a battle, a test copies the record and progress text that the
 * player was given into a fresh setup and starts a second battle from it. Seeds are fixed, so two
 * battles with the same moves can be compared by their outcome.
 */
#include "tests/battle/battle_play.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

using Walk = std::vector<int>;

// The moves tell where to go on: a battle resumed from this snapshot is given the walks from that
// index on.
struct Recorded {
	std::string record, progress;
	std::size_t moves; // made before
};

// Plays a floor to its end. Returns the moves, and every snapshot on the way.
std::pair<std::vector<Walk>, std::vector<Recorded>> PlayToEnd(Play& play, int tries) {
	std::vector<Walk> walks;
	std::vector<Recorded> records;
	// The seed and the number of tries settle the walks for a given battle. TwoBattlesDontMeet
	// uses the same seed to get the same moves.
	Random random(7);
	const auto end = [&] { return play.player.result || play.player.offer; };
	// The limit, about 285 seconds of the battle's clock, keeps a battle that hangs from blocking
	// the test. An offer ends the loop too, since nobody answers it here.
	for (int i = 0; i < 10000 && !end(); ++i) {
		if (play.IsMyTurn()) {
			walks.push_back(GoodWalk(play.battle->board, random, tries));
			play.Drag(walks.back());
		}
		play.Step();
		// Counted after the drag and the step, so a snapshot that came with a move has this move
		// among those made.
		const auto moves = walks.size();
		// Only a new record makes a new entry. The progress text is stored as it stands at that
		// moment.
		if (records.empty() || records.back().record != play.player.record) {
			records.push_back({play.player.record, play.player.progress, moves});
		}
	}
	return {walks, records};
}

// Six times the attack: 360 for an enemy of the first wave and 1080 for the last one, against a
// team of 1000 hit points.
BattleSetup LostFloor() {
	auto setup = TestFloor();
	for (auto& wave : setup.waves) {
		for (auto& unit : wave) unit.attack *= 6;
	}
	return setup;
}

} // namespace

TEST(Battle, TestFloorIsWon) {
	Play play(TestFloor());
	EXPECT_EQ(play.battle->rules.waveCount, 3);
	play.Run(0.1f);
	// The first wait is one turn shorter than the interval: 3 and 2 give 2 and 1.
	EXPECT_THAT((std::vector{play.battle->rules.enemies[0]->stats.turnsToAttack,
					play.battle->rules.enemies[1]->stats.turnsToAttack}),
		ElementsAre(2, 1));

	PlayToEnd(play, 200);
	ASSERT_TRUE(play.player.result);
	EXPECT_TRUE(play.player.result->cleared);
	EXPECT_EQ(play.player.result->waveIndex, 3);
	EXPECT_EQ(play.player.waveIndex, 3);
	// Six enemies with 10 coins each.
	EXPECT_EQ(play.player.result->coins, 60);
	EXPECT_EQ(play.player.result->tallies.enemiesDefeated, 6);
}

// Whatever the player does, a battle that is interrupted after it ends in the same way.
TEST(Battle, GoesOnFromEverySnapshot) {
	// One floor ends with a result and the other with an offer, so both ways to end are resumed.
	for (const auto& setup : {TestFloor(), LostFloor()}) {
		Play whole(setup);
		const auto [walks, records] = PlayToEnd(whole, 60);
		const auto expected = Outcome(whole);
		// Without enough snapshots the loop below would prove little.
		ASSERT_GT(records.size(), 4u);
		for (std::size_t i = 0; i < records.size(); ++i) {
			auto resumed = setup;
			resumed.battleRecord = records[i].record;
			resumed.progressText = records[i].progress;
			Play play(resumed);
			// The first walk that this snapshot doesn't contain yet. Starting one earlier would
			// make a move twice.
			auto next = walks.begin() + static_cast<std::ptrdiff_t>(records[i].moves);
			// WaitForPlayer is also content with an offer or a result, so IsMyTurn has to stop the
			// loop there.
			while (play.WaitForPlayer() && play.IsMyTurn() && next != walks.end()) {
				play.Drag(*next++);
				play.Step();
			}
			EXPECT_EQ(Outcome(play), expected) << "from snapshot " << i;
		}
	}
}

TEST(Battle, InterruptedMoveCountsAsMade) {
	Play play(TestFloor());
	ASSERT_TRUE(play.WaitForPlayer());
	play.battle->board.PickGem(0);
	// The gem is not released, so the snapshot below is taken in the middle of a move.
	play.battle->board.EnterCell(1, 0);

	auto setup = TestFloor();
	setup.battleRecord = play.player.record;
	setup.progressText = play.player.progress;
	Play resumed(setup);
	// Nobody drags in the resumed battle. If an action is pending, it comes from the interrupted
	// move.
	ASSERT_TRUE(resumed.RunUntil([&] { return resumed.battle->board.actionPending; }));
	ASSERT_TRUE(resumed.WaitForPlayer());
	EXPECT_EQ(resumed.battle->state.turnCount, 1);
	// The skill takes 5 turns, and the interrupted move has used up one.
	EXPECT_EQ(resumed.battle->rules.members[0]->stats.skillTurnsLeft, 4);
	// The second enemy has an interval of 2 and starts with 1 turn left, so it strikes at the end
	// of this turn.
	EXPECT_LT(resumed.battle->team.hp, 1000) << "one of the enemies acts in the first turn";
}

TEST(Battle, InterruptedWhileGemsBurstGoesOnWithThem) {
	Play play(TestFloor());
	ASSERT_TRUE(play.WaitForPlayer());
	Random random(7);
	// The clock doesn't advance between this drag and the copy of the record, so the snapshot has
	// the move but not yet its effect.
	play.Drag(GoodWalk(play.battle->board, random, 60));
	auto setup = TestFloor();
	setup.battleRecord = play.player.record;
	setup.progressText = play.player.progress;
	Play resumed(setup);
	for (Play* each : {&play, &resumed}) ASSERT_TRUE(each->WaitForPlayer());
	// A move that did no damage would make the comparison below worth little.
	EXPECT_GT(play.battle->state.tallies.damage, 0);
	EXPECT_EQ(Outcome(resumed), Outcome(play));
}

TEST(Battle, DamagedSnapshotStartsAnew) {
	Play play(TestFloor());
	ASSERT_TRUE(play.WaitForPlayer());
	// One turn is played, so that a resumed battle would stand at turn 1. Turn 0 below shows that
	// the record was not used.
	play.Drag({0, 1});
	ASSERT_TRUE(play.WaitForPlayer());
	const auto record = play.player.record;

	auto altered = record;
	// Swaps the middle character for a digit that it surely isn't: '1' becomes '2', and anything
	// else becomes '1'.
	altered[altered.size() / 2] = altered[altered.size() / 2] == '1' ? '2' : '1';
	for (const auto& text :
		{altered, record.substr(0, record.size() / 2), std::string("nonsense"), std::string("1")}) {
		auto setup = TestFloor();
		setup.battleRecord = text;
		Play resumed(setup);
		EXPECT_TRUE(resumed.WaitForPlayer());
		EXPECT_EQ(resumed.battle->state.turnCount, 0) << text.substr(0, 20);
		EXPECT_EQ(resumed.battle->team.hp, 1000);
	}

	auto otherTeam = TestFloor();
	// The record itself is undamaged here, but the second member now has element 4 instead of 2,
	// so it belongs to another team.
	otherTeam.team[1] = Member(4);
	otherTeam.battleRecord = record;
	EXPECT_FALSE(Play(otherTeam).battle->state.resumePending);
}

TEST(Battle, FallenTeamGoesOnForAPriceOrLeaves) {
	for (const bool pays : {true, false}) {
		Play play(LostFloor());
		// With a single try for each move the walks are just random, and the team falls soon.
		PlayToEnd(play, 1);
		ASSERT_TRUE(play.player.offer);
		EXPECT_EQ(*play.player.offer, ContinueOffer::Payable);
		EXPECT_FALSE(play.IsMyTurn());
		auto& rules = play.battle->rules;
		if (pays) {
			// The old offer has to go, or WaitForPlayer below would return before the battle has
			// gone on.
			play.player.offer.reset();
			// Paying takes two steps. This one only asks the player for the payment; the team gets
			// its hit points back in OnContinuePaid.
			rules.PayContinue();
			EXPECT_EQ(play.player.payments, 1);
			EXPECT_EQ(play.battle->team.hp, 0) << "not paid yet";
			rules.OnContinuePaid();
			ASSERT_TRUE(play.WaitForPlayer());
			EXPECT_TRUE(play.IsMyTurn());
			EXPECT_EQ(play.battle->team.hp, 1000);
			EXPECT_EQ(play.battle->state.tallies.continues, 1);
			EXPECT_TRUE(play.battle->board.FindGroups().empty());
		} else {
			// The number is handed through to the result as the next screen. The result is there
			// without a step of the clock.
			rules.Retreat(50010);
			ASSERT_TRUE(play.player.result);
			EXPECT_FALSE(play.player.result->cleared);
			EXPECT_EQ(play.player.result->nextScreen, 50010);
			// Time goes on after the player has left, and the battle has to bear it.
			play.Run(10);
		}
	}

	auto setup = LostFloor();
	// The offer still comes, but it says that nobody may pay.
	setup.continueForbidden = true;
	Play play(setup);
	PlayToEnd(play, 1);
	EXPECT_EQ(play.player.offer, ContinueOffer::Forbidden);
}

// The last enemy falls while the team is down: whoever pays goes on to the next wave.
TEST(Battle, WaveClearedByAFallenTeamCountsAfterContinue) {
	Play play(TestFloor());
	ASSERT_TRUE(play.WaitForPlayer());
	auto& rules = play.battle->rules;
	for (auto* enemy : rules.enemies) enemy->stats.hp = 1;
	// The team falls first, and then the wave is struck down, before the clock has moved at all.
	rules.ChangeTeamHp(-5000, true);
	rules.HitAllEnemies({.amount = 500});
	ASSERT_TRUE(play.RunUntil([&] { return play.player.offer.has_value(); }));
	EXPECT_TRUE(rules.continuePending);
	play.player.offer.reset();
	// The test stands in for the payment and reports it without having asked for it through
	// PayContinue.
	rules.OnContinuePaid();
	ASSERT_TRUE(play.WaitForPlayer());
	EXPECT_TRUE(play.IsMyTurn());
	// The next wave has come, with its three enemies, instead of the first one again.
	EXPECT_EQ(rules.waveIndex, 2);
	EXPECT_EQ(rules.enemies.size(), 3u);
}

TEST(Battle, WhatIsCollectedIsPaidOnce) {
	auto setup = TestFloor();
	setup.waves.resize(1);
	setup.waves[0][0].drop = {.kind = Drop::Amount, .amount = 500};
	Play play(setup);
	ASSERT_TRUE(play.WaitForPlayer());
	auto& rules = play.battle->rules;
	rules.ChangeTeamHp(-5000, true);
	rules.HitAllEnemies({.amount = 500});
	ASSERT_TRUE(play.RunUntil([&] { return play.player.offer && rules.continuePending; }));
	// 500 from the drop and 10 from each of the two enemies.
	EXPECT_EQ(rules.coinTotal, 520);
	rules.OnContinuePaid();
	play.Step();

	// Taken one step after the payment, when the coins are already counted. Both battles must
	// still end with 520 and not add them again.
	setup.battleRecord = play.player.record;
	Play resumed(setup);
	for (auto* battle : {&play, &resumed}) {
		ASSERT_TRUE(battle->RunUntil([&] { return battle->player.result.has_value(); }));
		EXPECT_EQ(battle->player.result->coins, 520);
		EXPECT_EQ(battle->player.result->tallies.wavesFinished, 1);
	}
}

// However early the game is ended after the team has fallen.
TEST(Battle, CountsTheWaveOfWhichNobodyIsLeft) {
	Play play(TestFloor());
	auto& rules = play.battle->rules;
	// The list of enemies is empty at first, so there is nobody to hit before this.
	ASSERT_TRUE(play.RunUntil([&] { return !rules.enemies.empty(); }));
	rules.HitAllEnemies({.amount = 500});
	ASSERT_TRUE(play.RunUntil([&] { return rules.enemies.front()->hasFallen; }));
	// Leaves as soon as the first enemy has fallen, without waiting for the turn to come back. The
	// wave must be in the tallies already.
	rules.Retreat(0);
	EXPECT_EQ(play.player.result->tallies.wavesFinished, 1);
}

TEST(Battle, TheTurnInWhichTheTeamFellIsSpent) {
	auto setup = LostFloor();
	// Each turn ends in a defeat: 2000 attack against 1000 hit points, from enemies that strike
	// every turn. The first drag spends one of the three turns.
	setup.turnLimit = 3;
	for (auto& unit : setup.waves[0]) {
		unit.attack = 2000;
		unit.attackInterval = 1;
		unit.actsAtOnce = true;
	}
	Play play(setup);
	ASSERT_TRUE(play.WaitForPlayer());
	play.Drag({0, 1});
	ASSERT_TRUE(play.RunUntil([&] { return play.battle->state.phase == Phase::TeamDown; }));
	setup.battleRecord = play.player.record;

	Play resumed(setup);
	// The battle that went on and the one resumed from the defeat must count the spent turn alike.
	for (auto* battle : {&play, &resumed}) {
		// Two turns are left. After the second nobody may buy a third.
		for (const auto expected : {ContinueOffer::Payable, ContinueOffer::Payable, ContinueOffer::TooLate}) {
			ASSERT_TRUE(battle->RunUntil([&] { return battle->player.offer.has_value(); }));
			// Takes the offer away while reading it, so that the next wait is for a new one.
			EXPECT_EQ(*std::exchange(battle->player.offer, std::nullopt), expected);
			if (expected == ContinueOffer::TooLate) break;
			battle->battle->rules.OnContinuePaid();
			ASSERT_TRUE(battle->WaitForPlayer());
			battle->Drag({0, 1});
		}
	}
}

TEST(Battle, EnemiesChangeFormHideAndLeaveDrops) {
	auto setup = TestFloor();
	auto second = Enemy(5, 700, 10, 0, 3);
	second.drop = {.kind = Drop::Card, .item = 4};
	setup.waves = {{Enemy(1, 100, 10, 0, 9), Enemy(1, 100, 10, 0, 9), Enemy(1, 100, 10, 0, 9)}};
	for (const int changing : {0, 1})
		setup.waves[0][changing].secondForm = std::make_shared<EnemyUnit>(second);
	// Either form may have it.
	auto bare = second;
	// The first enemy now has the card in its first form and none in its second. The second enemy
	// has it in its second form only. That makes the two drops counted at the end.
	std::swap(setup.waves[0][0].drop, bare.drop);
	setup.waves[0][0].secondForm = std::make_shared<EnemyUnit>(bare);
	Play play(setup);
	ASSERT_TRUE(play.WaitForPlayer());
	auto& rules = play.battle->rules;
	auto& hidden = *rules.enemies[2];
	// Falls in appearance only: at zero hit points this enemy hides and can come back.
	hidden.fakeDefeat = true;

	// Exactly the hit points of the three. Two of them change form and the third hides.
	rules.HitAllEnemies({.amount = 100});
	EXPECT_FALSE(play.IsMyTurn());
	ASSERT_TRUE(play.WaitForPlayer());
	play.Run(4);
	EXPECT_EQ(rules.enemies.size(), 3u);
	for (const int changed : {0, 1}) {
		EXPECT_TRUE(rules.enemies[changed]->inSecondForm);
		EXPECT_EQ(rules.enemies[changed]->stats.hp, 700);
		EXPECT_FALSE(rules.enemies[changed]->outOfPlay);
	}
	EXPECT_TRUE(hidden.isHidden);
	// Two first forms with 10 each. The hidden enemy has paid nothing yet.
	EXPECT_EQ(rules.coinTotal, 20) << "each form has its own coins";

	hidden.Revive(play.battle->TakeHold());
	play.Run(2);
	EXPECT_TRUE(hidden.IsActive());
	EXPECT_EQ(hidden.stats.hp, 100);

	hidden.fakeDefeat = false;
	rules.HitAllEnemies({.amount = 5000});
	ASSERT_TRUE(play.RunUntil([&] { return play.player.result.has_value(); }));
	EXPECT_TRUE(play.player.result->cleared);
	// Five times 10: two enemies with two forms each, and the one that was hidden.
	EXPECT_EQ(play.player.result->coins, 50);
	EXPECT_EQ(play.player.result->dropCount, 2);
}

TEST(Battle, ASecondFormMayFallBeforeItIsQuiteThere) {
	auto setup = TestFloor();
	setup.waves = {{Enemy(1, 100, 10, 0, 9)}};
	setup.waves[0][0].secondForm = std::make_shared<EnemyUnit>(Enemy(2, 100, 10, 0, 9));
	Play play(setup);
	ASSERT_TRUE(play.WaitForPlayer());
	auto& rules = play.battle->rules;
	rules.HitAllEnemies({.amount = 500});
	ASSERT_TRUE(play.RunUntil([&] { return rules.enemies[0]->inSecondForm; }));
	// Strikes as soon as the form has changed, without waiting until the player may move.
	rules.HitAllEnemies({.amount = 500});
	// Stops at a turn as well, so that a battle which goes on without enemies fails below instead
	// of running out of time.
	ASSERT_TRUE(play.RunUntil([&] { return play.IsMyTurn() || play.player.result; }));
	EXPECT_TRUE(play.player.result) << "there is nobody left to fight";
}

// Poison, counters and the like strike at any time.
TEST(Battle, EnemiesFallInEveryPartOfATurn) {
	for (const bool changesForm : {false, true}) {
		// The part says when the blow comes: as the enemies' phase starts, as an enemy acts, or as
		// the next turn starts.
		for (const int part : {0, 1, 2}) {
			auto setup = TestFloor();
			setup.waves.resize(1, {});
			// Too strong to fall to the drag, too weak to hurt the team, and with an interval of 1
			// it acts in the first turn.
			setup.waves[0] = {Enemy(1, 30000, 1, 0, 1)};
			if (changesForm)
				setup.waves[0][0].secondForm = std::make_shared<EnemyUnit>(Enemy(2, 20, 1, 0, 1));
			Play play(setup);
			ASSERT_TRUE(play.WaitForPlayer());
			auto& events = play.battle->events;
			auto& rules = play.battle->rules;
			const auto strike = [&] { rules.enemies[0]->TakeHit({.amount = 60000}); };
			// Declared outside the conditions, so that the handler outlives them and is still
			// there when the drag sets off the events.
			Connection connection;
			if (part == 0) connection = events.enemyPhaseStarted.Connect(strike);
			if (part == 1) connection = events.enemyActing.Connect([&](EnemyActing&) { strike(); });
			if (part == 2) connection = events.turnStarted.Connect(strike);
			play.Drag({0, 1});
			if (changesForm) {
				ASSERT_TRUE(play.RunUntil([&] { return rules.enemies[0]->inSecondForm; }));
				ASSERT_TRUE(play.WaitForPlayer());
				// Lets go of the handler, so that the second form is now struck directly, in the
				// player's turn.
				connection = {};
				strike();
			}
			ASSERT_TRUE(play.RunUntil([&] { return play.player.result.has_value(); })) << changesForm << part;
			EXPECT_TRUE(play.player.result->cleared);
		}
	}
}

TEST(Battle, RaisesTheEventsOfATurnInOrder) {
	Play play(TestFloor());
	ASSERT_TRUE(play.WaitForPlayer());
	auto& events = play.battle->events;
	std::string order;
	std::vector<Connection> connections;
	// Events that repeat in a row give one letter, as when several gems clear. The letter is
	// captured by value because it is gone once note returns, while order is shared by the
	// handlers.
	const auto note = [&](auto& signal, char letter) {
		connections.push_back(signal.Connect([&order, letter](auto&&...) {
			if (order.empty() || order.back() != letter) order += letter;
		}));
	};
	note(events.moveStarted, 'a');
	note(events.moveEnded, 'b');
	note(events.gemsCleared, 'c');
	note(events.clearingFinished, 'd');
	note(events.teamAttackStarting, 'e');
	note(events.teamAttackComputed, 'f');
	note(events.teamAttackComputedFourth, 'g');
	note(events.enemyDamageDealt, 'h');
	note(events.teamAttackFinished, 'i');
	note(events.enemyPhaseStarted, 'j');
	note(events.enemyActing, 'k');
	note(events.teamHpChanging, 'l');
	note(events.turnStarted, 'm');

	Random random(1);
	// Nobody falls to the attack, so both enemies are there for their phase.
	for (auto* enemy : play.battle->rules.enemies) enemy->stats.hp = 50000;
	// Without recovery the team doesn't heal, which would change its hit points before the enemies
	// act.
	for (const auto& member : play.battle->rules.members) member->stats.recovery = 0;
	// A move that clears nothing would skip the events of the attack, hence the many tries.
	play.Drag(GoodWalk(play.battle->board, random, 500));
	ASSERT_TRUE(play.WaitForPlayer());
	// Clearing may repeat, since falling gems can make new runs; the rest comes once and in this
	// order.
	EXPECT_THAT(order, testing::MatchesRegex("ab(cd)+efghijklm"))
		<< "the second enemy acts in the first turn";
}

TEST(Battle, RefusesWhatCantBePlayed) {
	// Spoils one thing in a floor that is otherwise fine. The reason has to appear in the text of
	// the error.
	struct Case {
		const char* reason;
		void (*spoil)(BattleSetup&);
	};
	// The leader is missing both when the team is empty and when just its first place is. NAN
	// needs a case of its own, since it compares as false with any limit.
	const std::vector<Case> cases{
		{"no leader", [](BattleSetup& setup) { setup.team.clear(); }},
		{"no leader", [](BattleSetup& setup) { setup.team[0].reset(); }},
		{"too large", [](BattleSetup& setup) { setup.team.push_back(Member(1)); }},
		{"no element", [](BattleSetup& setup) { setup.team[1]->element = 9; }},
		{"no hit points", [](BattleSetup& setup) { setup.team[1]->hp = 0; }},
		{"impossible", [](BattleSetup& setup) { setup.team[1]->attack = NAN; }},
		{"no enemies", [](BattleSetup& setup) { setup.waves.clear(); }},
		{"wave 2 has no enemies", [](BattleSetup& setup) { setup.waves[1].clear(); }},
		{"too many", [](BattleSetup& setup) { setup.waves[0].resize(9, setup.waves[0][0]); }},
		{"never waits", [](BattleSetup& setup) { setup.waves[0][0].attackInterval = 0; }},
		{"holes", [](BattleSetup& setup) { setup.board.resize(7); }},
		{"unknown gems", [](BattleSetup& setup) { setup.board.resize(30, {.kind = 8}); }},
	};
	for (const auto& [reason, spoil] : cases) {
		auto setup = TestFloor();
		spoil(setup);
		try {
			Play play(setup);
			// Reached only if the constructor didn't throw.
			ADD_FAILURE() << reason;
		} catch (const BattleError& error) {
			EXPECT_THAT(error.what(), HasSubstr(reason));
		}
	}
}

// Two battles advance in turns, step by step, beside a third that is played alone. Anything they
// shared, such as a random generator, would make their outcomes differ from its.
TEST(Battle, TwoBattlesDontMeet) {
	Play left(TestFloor()), right(TestFloor()), alone(TestFloor());
	Random leftWalks(7), rightWalks(7);
	const auto step = [](Play& play, Random& walks) {
		// The 30 tries and the seed 7 match the call of PlayToEnd below, so the three battles get
		// the same moves.
		if (!play.player.result && play.IsMyTurn()) play.Drag(GoodWalk(play.battle->board, walks, 30));
		play.Step();
	};
	// Waits for two results, so these moves have to win the floor. The battle that ends first is
	// still stepped, which must not change its outcome.
	while (!left.player.result || !right.player.result) {
		step(left, leftWalks);
		step(right, rightWalks);
	}
	PlayToEnd(alone, 30);
	EXPECT_EQ(Outcome(left), Outcome(alone));
	EXPECT_EQ(Outcome(right), Outcome(alone));
}
