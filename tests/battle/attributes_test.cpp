/*
 * Plays small, fixed battles to pin down how a turn limit ends a floor and what each enemy
 * attribute does. A test builds a setup, hands it to a play that runs up to the player's turn,
 * then rewrites the gems, raises events or strikes enemies directly and compares hit points, marks
 * or tallies. To test a resume, the record left by one play is put into the setup of a second. The
 * expected numbers rest on shared values: a team of 1000 hit points, and a first enemy of element
 * 2 that has 10000 and attacks for 60.
 */
#include "game/battle/rules/enemy_attribute.h"
#include "game/battle/rules/snapshot.h"
#include "tests/battle/battle_play.h"

#include <gtest/gtest.h>
#include <set>

namespace {

// The enemy strikes for 1 and has an interval of 99, so in these short floors the limit decides
// the outcome unless a test changes the enemy.
BattleSetup LimitFloor(int turnLimit, float enemyHp) {
	BattleSetup setup;
	setup.team = {Member(1)};
	setup.waves = {{Enemy(2, enemyHp, 1, 0, 99)}};
	setup.turnLimit = turnLimit;
	for (int cell = 0; cell < 30; ++cell) setup.board.push_back({cell % 2 ? 1 : 2, 1});
	return setup;
}

// A turn without any match.
void PassTurn(Play& play) {
	ASSERT_TRUE(play.RunUntil([&] { return play.IsMyTurn(); }));
	// With six cells in a row, the kinds 1 to 5 repeat along diagonals, so no three equal gems lie
	// side by side. Swapping cells 0 and 1 makes no match either: the first row becomes 2 1 3 4 5
	// 1 above or below 2 3 4 5 1 2.
	for (int cell = 0; cell < 30; ++cell) play.battle->board.gems[cell]->SetFace(cell % 5 + 1, 1);
	play.Drag({0, 1});
	ASSERT_TRUE(play.WaitForPlayer());
}

// Five members of five elements and types against two enemies of element 2; the first has the attribute and
// attacks in every turn.
BattleSetup RuleFloor(int attributeId) {
	BattleSetup setup;
	for (int element = 1; element <= 5; ++element) setup.team.push_back(Member(element));
	setup.waves = {{Enemy(2, 10000, 60, 0, 1), Enemy(2, 10000, 1, 0, 99)}};
	setup.waves[0][0].attributeId = attributeId;
	// New gems come in kinds 3 to 5, so none of the enemy's element or of element 1 falls in, and
	// the fixed seed keeps runs alike. The expected hit points depend on both.
	setup.refillKinds = {3, 4, 5};
	setup.seed = 5;
	return setup;
}

// A play that is ready for the first move once constructed, with whatever the enemies do as they
// appear already done. The results of the waits are dropped here, so a team that falls at once
// still leaves an object whose offer can be examined.
class RulePlay : public Play {
public:
	explicit RulePlay(BattleSetup setup) : Play(std::move(setup)) {
		RunUntil([this] { return battle->rules.waveActive && IsMyTurn(); });
		Run(2.1f);
		WaitForPlayer();
	}
	explicit RulePlay(int attributeId) : RulePlay(RuleFloor(attributeId)) {}

	// The index counts the enemies still in the list. When a fallen one has been taken out, the
	// next moves up, so call this again after a fall instead of keeping the reference. An enemy
	// that is merely hidden keeps its place.
	EnemyInstance& Foe(int index = 0) { return *battle->rules.enemies.at(index); }

	// As a skill would, and waits until it has fallen.
	void Fell(EnemyInstance& foe) {
		// A million is far above the hit points of any enemy here, but attributes may still cut
		// the hit to 1 or let the enemy endure, so falling is not guaranteed. The six seconds
		// leave time for what follows the hit.
		foe.TakeHit({.amount = 1e6f, .kind = skillHit});
		Run(6);
		WaitForPlayer();
	}

	// Clears three gems of element 1 and nothing else.
	void PlayTurn() {
		const std::string gems = "112143334455223344334455445522";
		// The first row is 1 1 2 1 4 3. Dragging cell 3 onto cell 2 makes it 1 1 1 2 4 3, the
		// single match on the board. If you change the string, check the columns too: another
		// match would alter the damage that many tests expect.
		for (int cell = 0; cell < 30; ++cell) battle->board.gems[cell]->SetFace(gems[cell] - '0', 1);
		Drag({3, 2});
		EXPECT_TRUE(WaitForPlayer());
	}
};

} // namespace

TEST(TurnLimit, EndsAnUnfinishedFloor) {
	Play play(LimitFloor(3, 1000));
	PassTurn(play);
	PassTurn(play);
	EXPECT_EQ(play.battle->state.phase, Phase::Running);

	// A resumed battle goes on counting.
	auto setup = LimitFloor(3, 1000);
	setup.battleRecord = play.player.record;
	Play resumed(setup);
	// Two turns were spent before the record was taken, so this one is the third of three. A count
	// that began anew would leave the battle running.
	PassTurn(resumed);
	EXPECT_TRUE(resumed.battle->state.limitReached);
	EXPECT_EQ(resumed.battle->state.phase, Phase::LimitReached);
	// Five members share 1000 hit points elsewhere, so this team of one has 200. Reaching the
	// limit takes all of them, and the tally must not exceed that.
	EXPECT_EQ(resumed.battle->state.tallies.hurt, 200) << "no more than it had";
	EXPECT_EQ(resumed.player.offer, ContinueOffer::TooLate);
}

TEST(TurnLimit, SellsNothingToATeamThatFellInTheLastTurn) {
	auto setup = LimitFloor(1, 1000);
	setup.waves[0][0].attack = 5000;
	setup.waves[0][0].attackInterval = 1;
	setup.waves[0][0].actsAtOnce = true;
	Play play(setup);
	PassTurn(play);
	EXPECT_EQ(play.player.offer, ContinueOffer::TooLate);

	// The record already holds the defeat. Loading it must lead to the same refusal, not to an
	// offer that the first play withheld.
	setup.battleRecord = play.player.record;
	Play resumed(setup);
	ASSERT_TRUE(resumed.WaitForPlayer());
	EXPECT_EQ(resumed.player.offer, ContinueOffer::TooLate);
}

TEST(TurnLimit, SparesAFloorThatIsClearedInTheLastTurn) {
	Play play(LimitFloor(1, 1));
	ASSERT_TRUE(play.RunUntil([&] { return play.IsMyTurn(); }));
	// Three gems of kind 1 lie in a row from the start, and the drag at the far end just finishes
	// the move. Their match fells the enemy of 1 hit point in the one turn allowed, so clearing
	// must be judged before the limit.
	for (int cell = 0; cell < 30; ++cell)
		play.battle->board.gems[cell]->SetFace(cell < 3 ? 1 : cell % 4 + 2, 1);
	play.Drag({29, 28});
	ASSERT_TRUE(play.RunUntil([&] { return play.player.result.has_value(); }));
	EXPECT_TRUE(play.player.result->cleared);
	EXPECT_FALSE(play.battle->state.limitReached);
}

TEST(EnemyAttributes, ComeFromTheirIds) {
	Play play(LimitFloor(0, 1));
	auto& battle = *play.battle;
	// Id 0 means no attribute and gives null without an error, and each id from 1 to 185 must
	// create one. An unknown id such as 99999 gives null too, but also sets an error bit.
	for (int id = 0; id < 186; ++id) EXPECT_EQ(EnemyAttribute::Create(battle, id) == nullptr, id == 0) << id;
	EXPECT_EQ(battle.state.errorBits, 0u);
	EXPECT_EQ(EnemyAttribute::Create(battle, 99999), nullptr);
	EXPECT_NE(battle.state.errorBits, 0u);
}

// What the enemy takes from a hit of 1000 by the member of an element.
TEST(EnemyAttributes, ChangeHits) {
	enum Gems { None, Enhanced };
	struct Case {
		int id, element, combos;
		Gems gems;
		float damage;
	};
	// Id 0 shows the plain result: element 1 beats element 2, so 1000 becomes 1500, while element
	// 2 leaves it at 1000. A refused hit still does 1. Other attributes take a share: 750 is half
	// of 1500 and 375 a quarter of it.
	const Case cases[] = {
		{0, 1, 1, None, 1500},
		{1, 2, 1, None, 1}, // only enhanced elements
		{1, 2, 1, Enhanced, 1000},
		{70, 1, 1, Enhanced, 1}, // only its own
		{70, 2, 1, Enhanced, 1000},
		{3, 1, 1, None, 1500}, // only what beats it
		{3, 2, 1, None, 1},
		{19, 1, 1, None, 1}, // both
		{19, 1, 1, Enhanced, 1500},
		{54, 2, 2, None, 1000}, // just so many combos
		{54, 2, 3, None, 1},
		{115, 2, 5, None, 1000}, // at least
		{115, 2, 3, None, 1},
		{174, 2, 4, None, 1000}, // at most
		{174, 2, 5, None, 1},
		{69, 2, 1, None, 1},   // while the team is healthy
		{25, 1, 1, None, 750}, // a type
		{25, 2, 1, None, 1000},
		{140, 1, 1, None, 1500},
		{140, 2, 1, None, 250},
		{136, 2, 1, None, 1000}, // an element
		{136, 1, 1, None, 375},
		{71, 1, 1, None, 1500}, // what doesn't beat it
		{71, 3, 1, None, 500},
		{128, 2, 1, Enhanced, 1},
		{129, 2, 1, Enhanced, 250},
		{129, 2, 1, None, 1000},
		{52, 2, 1, None, 1},
		{182, 2, 1, None, 1},
		{66, 2, 1, None, 1},
		{75, 2, 1, None, 1},
	};
	for (const auto& [id, element, combos, gems, damage] : cases) {
		RulePlay play(id);
		auto& board = play.battle->board;
		// The state of a turn is set by hand because ComputeHit is asked directly and no move is
		// made. The event comes after the combo count and the enhanced elements are in place, for
		// attributes that listen to cleared gems.
		board.actionPending = true;
		board.comboCount = combos;
		if (gems == Enhanced) {
			board.extraElements.fill(true);
			GemsCleared cleared{3, 1, element, {}, {}, 1, 0};
			play.battle->events.gemsCleared.Raise(cleared);
		}
		auto& member = *play.battle->rules.members[element - 1];
		const auto hit =
			play.Foe().ComputeHit({.amount = 1000, .element = element, .attacker = &member}, true);
		EXPECT_EQ(hit.real, damage) << id << " by element " << element;
	}
}

TEST(EnemyAttributes, TellNoWeaknessThatAnotherElementOutdoes) {
	for (int id = 1; id < 200; ++id) {
		if (!EnemyAttribute::Exists(id)) continue;
		RulePlay play(id);
		play.battle->board.extraElements.fill(true);
		const auto hitBy = [&](int element) {
			// The same member attacks with every element, so differences between the results come
			// from the element alone. An attribute that reports no weakness passes without
			// comparisons.
			auto& attacker = *play.battle->rules.members[0];
			return play.Foe().ComputeHit({.amount = 1000, .element = element, .attacker = &attacker}, true);
		};
		const int weakness = play.Foe().GetWeakness();
		for (int element = 1; weakness != Element::none && element <= 5; ++element)
			EXPECT_GE(hitBy(weakness).real, hitBy(element).real) << id << " by element " << element;
	}
	EXPECT_EQ(RulePlay(135).Foe().GetWeakness(), 1);
}

// What the team takes from its attack of 60, at so much of its hit points.
TEST(EnemyAttributes, ChangeAttacks) {
	struct Case {
		int id;
		float ratio, damage;
	};
	// The ratio is of the enemy's own hit points. For id 15 the attack of 60 grows by 1.5, 4 and
	// 10 as it weakens: 90, 240 and 600. For id 183 a fifth of 1000 is added, which makes 260.
	const Case cases[] = {
		{15, 1, 60},
		{15, 0.75f, 90},
		{15, 0.4f, 240},
		{15, 0.2f, 600},
		{16, 0.4f, 460},
		{16, 0.1f, 1200},
		{177, 0.6f, 90},
		{177, 0.2f, 120},
		{30, 1, 84},
		{35, 1, 700},
		{183, 1, 260}, // and a fifth of the team's hit points
		{184, 1, 90},
		{36, 1, 400},
	};
	for (const auto& [id, ratio, damage] : cases) {
		RulePlay play(id);
		auto& foe = play.Foe();
		foe.stats.hp = foe.stats.maxHp * ratio;
		// The event takes the loss as a negative amount and returns it as the listeners have
		// changed it, hence the sign in front.
		const float taken =
			-play.battle->events.RaiseTeamHit({-60, &foe, 2, true, OrdinaryTeamHit, false, false, true});
		EXPECT_NEAR(taken, damage, 0.01f) << id << " at " << ratio;
	}
}

// The team of 1000 hit points after one turn in which it strikes for 150.
TEST(EnemyAttributes, ActInTheirTurn) {
	struct Case {
		int id;
		float teamHp;
	};
	// Every value starts from 1000. One attack leaves 940; 15 % of 150 is 22.5, which with the 60
	// ends at 918 in whole points; the poisons take 75 and 500 beside the attack. Id 59 strikes
	// once on appearing and once in its turn, so 880 remain.
	const Case cases[] = {
		{0, 940}, {12, 880}, {60, 820}, // one, two and three attacks
		{17, 918},                      // and 15 % of what it was hit for
		{13, 865}, {43, 440},           // poison
		{59, 880},                      // also when it appears
		{113, 0},                       // leaves the team 1 then
		{84, 940},                      // heals every other turn
		{183, 740},                     // takes more than it strikes for
	};
	for (const auto& [id, teamHp] : cases) {
		RulePlay play(id);
		play.PlayTurn();
		EXPECT_EQ(play.battle->team.hp, teamHp) << id;
	}
}

TEST(EnemyAttributes, WarnOfAllTheirAttacks) {
	for (const int id : {0, 12, 60}) {
		RulePlay play(id);
		// Of 1000 hit points 180 are left, exactly three attacks of 60. A warning is due for id 60
		// alone, since one or two attacks leave the team standing.
		play.battle->rules.ChangeTeamHp(-820, true); // leaves what three attacks take
		EXPECT_EQ(play.Foe().danger != Danger::None, id == 60) << id;
		EXPECT_EQ(play.battle->team.hp, 180);
	}
	RulePlay poisoned(13);
	// The team has 130 left. The attack of 60 and the poison of 75 come to 135, so a warning that
	// ignored the poison would be missing here.
	poisoned.battle->rules.ChangeTeamHp(-870, true); // two attacks, or one and the poison
	EXPECT_EQ(poisoned.Foe().danger, Danger::ThisTurn);
}

TEST(EnemyAttributes, DoOtherThings) {
	struct Case {
		int id, turns;
		const char* what;
		bool (*happened)(Play&);
	};
	const auto areSkillsReady = [](Play& play) {
		return std::ranges::all_of(
			play.battle->rules.members, [](const auto& member) { return member->skillReady; });
	};
	const auto isTeamHealed = [](Play& play) { return play.battle->state.tallies.healed == 1000; };
	// The damage tally must be above zero, or an enemy that was not hit yet would count as healed.
	const auto isWhole = [](Play& play) {
		return play.battle->state.tallies.damage > 0 && play.battle->rules.enemies[0]->stats.hp == 10000;
	};
	const Case cases[] = {
		{81, 0, "heals the team", isTeamHealed},
		{84, 2, "heals the team", isTeamHealed},
		{87, 0, "skills are ready", areSkillsReady},
		{88, 3, "skills are ready", areSkillsReady},
		{48, 1, "heals", isWhole},
		{183, 1, "heals by what it takes", isWhole},
		{185, 1, "heals who is about to attack", isWhole},
		{3, 1, "changes its element instead of attacking",
			[](Play& play) {
				return play.battle->rules.enemies[0]->stats.element == 3 && play.battle->team.hp == 1000;
			}},
		{6, 1, "changes its element, and gems into it",
			[](Play& play) {
				return play.battle->rules.enemies[0]->stats.element == 4 &&
					   std::ranges::none_of(play.battle->board.gems,
						   [](const PuzzleGem* gem) { return gem->kind == 5 || gem->kind == 6; });
			}},
		{100, 1, "turns gems into its element",
			[](Play& play) {
				return std::ranges::none_of(
					play.battle->board.gems, [](const PuzzleGem* gem) { return gem->kind == 1; });
			}},
		{146, 0, "defends itself by the team's hit points",
			[](Play& play) {
				// This check changes the battle itself, which works because the case has 0 turns
				// and is evaluated once. Half the team's hit points leave half the defence: 40
				// becomes 20.
				play.battle->rules.ChangeTeamHp(-500, true);
				return play.battle->rules.enemies[0]->stats.defence == 20;
			}},
	};
	for (const auto& [id, turns, what, happened] : cases) {
		auto setup = RuleFloor(id);
		setup.waves[0][0].defence = 40;
		for (auto& member : setup.team) member->activeSkill.id = 21;
		RulePlay play(setup);
		// The effect must be absent before each turn and present after the last, so it may come
		// neither early nor late. With 0 turns it must have happened by the time the player can
		// move.
		for (int turn = 0; turn < turns; ++turn) {
			EXPECT_FALSE(happened(play)) << id << " too early";
			play.PlayTurn();
		}
		EXPECT_TRUE(happened(play)) << id << ' ' << what;
	}
}

TEST(EnemyAttributes, DefendThemselvesAnewAgainstARevivedTeam) {
	auto setup = RuleFloor(146);
	setup.waves[0][0].defence = 40;
	RulePlay play(setup);
	play.battle->rules.ChangeTeamHp(-5000, true);
	EXPECT_EQ(play.Foe().stats.defence, 0);
	// The continue can be paid once it has been offered. Defence follows the team's hit points
	// down to 0 and must return to 40 when the team is whole again.
	ASSERT_TRUE(play.RunUntil([&] { return play.player.offer.has_value(); }));
	play.battle->rules.OnContinuePaid();
	EXPECT_EQ(play.Foe().stats.defence, 40);
}

TEST(EnemyAttributes, ActAsTheyAppearOnceAFallenTeamIsUpAgain) {
	auto setup = RuleFloor(59);
	setup.waves[0][0].attack = 5000;
	setup.waves[0][1].attributeId = 59;
	// The first enemy strikes for 5000 as it appears, so the team has fallen before the
	// constructor returns.
	RulePlay play(setup);
	ASSERT_TRUE(play.player.offer.has_value());
	play.player.offer.reset();
	play.battle->rules.OnContinuePaid();
	ASSERT_TRUE(play.WaitForPlayer());
	// The second enemy still gets its strike of 1 after the revival. If the first repeated its
	// 5000, the team would be down again.
	EXPECT_EQ(play.battle->team.hp, play.battle->team.maxHp - 1);
}

TEST(EnemyAttributes, AreHeardOnlyWhereGemsChange) {
	struct Ear : BattleObserver {
		void PlaySound(std::string_view name) override { changes += name == "change"; }
		int changes = 0;
	};
	for (const int kind : {1, 2}) {
		Ear ear;
		Play play(RuleFloor(100), &ear); // turns gems of element 1 into its own
		ASSERT_TRUE(play.WaitForPlayer());
		// Kinds 3 to 5 run in diagonals, so neither the board nor the drag yields a match. Gem 0
		// alone differs: as kind 1 it is changed and heard once, as kind 2 it already has the
		// enemy's element and must stay silent.
		for (auto* gem : play.battle->board.gems) gem->SetFace((gem->cell + gem->cell / 6) % 3 + 3, 1);
		play.battle->board.gems[0]->SetFace(kind, 1);
		play.Drag({29, 28});
		ASSERT_TRUE(play.WaitForPlayer());
		EXPECT_EQ(ear.changes, kind == 1);
	}
}

TEST(EnemyAttributes, ActOnceAsTheyAppearAfterABreakBetweenTwoWaves) {
	auto setup = RuleFloor(59);
	setup.waves.insert(setup.waves.begin(), {Enemy(2, 1, 0, 0, 99)});
	RulePlay play(setup);
	play.Foe().TakeHit({.amount = 10, .kind = skillHit});
	ASSERT_TRUE(play.RunUntil([&] { return play.battle->rules.enemies.empty(); }));
	// The snapshot falls between the waves, when no enemy is left and the next has not appeared.
	play.battle->state.WriteSnapshotNow();

	setup.battleRecord = play.player.record;
	RulePlay resumed(setup);
	// Waves count from 1 here, so 2 is the wave with the attribute. One strike on appearing leaves
	// 940; a second would leave 880.
	EXPECT_EQ(resumed.battle->rules.waveIndex, 2);
	EXPECT_EQ(resumed.battle->team.hp, 940);
}

// What the first enemy gives to all five, the second takes from two.
TEST(EnemyAttributes, TakeTheChargeOfSomeSkills) {
	auto setup = RuleFloor(87);
	setup.waves[0][1].attributeId = 61;
	for (auto& member : setup.team) member->activeSkill.id = 21;
	RulePlay play(setup);
	// The order of the enemies matters: the five charges must be there before two are taken. The
	// other way round, all five skills would end up ready.
	EXPECT_EQ(std::ranges::count_if(
				  play.battle->rules.members, [](const auto& member) { return member->skillReady; }),
		3);
}

TEST(EnemyAttributes, HinderTheTeamUntilTheEnemyFalls) {
	struct Case {
		int id;
		const char* hindered;
	};
	// Seals on skills, on lasting effects and on leader skills, members bound, seconds for a move.
	const std::string free = "0 0 0 0 5";
	const Case cases[] = {
		{45, "1 0 0 0 5"}, {50, "0 1 0 0 5"}, {96, "0 0 1 0 5"}, {46, "0 0 0 2 5"}, {38, "0 0 0 0 2"}};
	for (const auto& [id, hindered] : cases) {
		const auto measure = [](Play& play) {
			const auto& battle = *play.battle;
			const auto bound = std::ranges::count_if(
				battle.rules.members, [](const auto& member) { return !member->canAct; });
			return std::to_string(battle.rules.skillBlockCount) + ' ' +
				   std::to_string(battle.skills.enemyStatusBlocks) + ' ' +
				   std::to_string(battle.skills.leaderSeals) + ' ' + std::to_string(bound) + ' ' +
				   std::to_string(int(battle.board.moveTime));
		};
		RulePlay play(id);
		EXPECT_EQ(measure(play), hindered) << id;

		auto setup = RuleFloor(id);
		setup.battleRecord = play.player.record;
		// The resumed battle must show the same numbers: a hindrance counted both from the record
		// and from the enemy would appear twice, one forgotten would be missing.
		RulePlay resumed(setup);
		EXPECT_EQ(measure(resumed), hindered) << id << " after a resume";

		play.Fell(play.Foe());
		play.PlayTurn();
		EXPECT_EQ(measure(play), free) << id;
	}
}

// Also when the leader's skill, which gives or takes time, is sealed and comes back. The next wave is free.
TEST(EnemyAttributes, LimitTheTimeForMovesWhateverOthersAdd) {
	// The usual time is 5 seconds, and these leader skills make it 8 or 2.5. The first enemy seals
	// that skill and the second limits the time to 2, which must hold before and after the seal is
	// gone.
	for (const auto& [leader, usual] : {std::pair{284, 8.f}, {97, 2.5f}}) {
		auto setup = RuleFloor(96);
		setup.waves[0][1].attributeId = 38;
		setup.waves.push_back({Enemy(2, 10000, 0, 0, 99)});
		setup.team[0]->leaderSkillId = leader;
		RulePlay play(setup);
		const auto& board = play.battle->board;
		EXPECT_EQ(board.moveTime, 2);
		play.Fell(play.Foe());
		EXPECT_EQ(play.battle->skills.leaderSeals, 0);
		EXPECT_EQ(board.moveTime, 2);
		play.PlayTurn();
		EXPECT_EQ(board.moveTime, 2);
		play.Fell(play.Foe());
		EXPECT_EQ(play.battle->rules.waveIndex, 2);
		EXPECT_EQ(board.moveTime, usual);
	}
}

// What the enemy drains belongs to no hit: thorns don't give it back.
TEST(EnemyAttributes, DrainBesideTheirHits) {
	auto setup = RuleFloor(183);
	setup.team[0]->activeSkill = {.id = 157, .baseTurns = 0};
	RulePlay play(setup);
	EXPECT_TRUE(play.battle->rules.members[0]->UseSkill());
	play.WaitForPlayer();
	play.PlayTurn();
	EXPECT_EQ(play.battle->team.hp, 740);
	// The second enemy is read because the first heals by what it drains. It loses 45, three
	// quarters of the strike of 60; had the drained 200 counted as well, it would lose 195.
	EXPECT_EQ(play.Foe(1).stats.hp, 9955);
}

TEST(EnemyAttributes, FeedOnGemsOfTheirElement) {
	constexpr int fire = 2, groups = 4;
	for (const auto& [id, healed, drained] : {std::tuple(6, 0.05f, 0.3f), std::tuple(20, 0.1f, 0.1f)}) {
		SCOPED_TRACE(id);
		// Two equal battles differ in the groups raised below, so the spared one supplies the
		// values to compare with. PlayTurn clears no gems of element 2 and thus adds no food.
		RulePlay spared(id), fed(id);
		for (int i = 0; i < groups; ++i) {
			GemsCleared food{3, 0, fire, {}, {}, 1, 0};
			fed.battle->events.gemsCleared.Raise(food);
		}
		spared.PlayTurn();
		fed.PlayTurn();
		const BattleTeam& team = fed.battle->team;
		const auto& foe = spared.Foe().stats;
		EXPECT_LT(foe.hp, foe.maxHp);
		// Each group gives back a share of what is missing, not of the maximum: at 150 missing,
		// four groups of 0.05 restore 30. The drain is one share of the team's maximum for all
		// four groups together.
		EXPECT_NEAR(fed.Foe().stats.hp, foe.hp + groups * healed * (foe.maxHp - foe.hp), 1);
		EXPECT_NEAR(team.hp, spared.battle->team.hp - drained * team.maxHp, 1);
	}
}

TEST(EnemyAttributes, FightInThreeStances) {
	struct Case {
		int stance;
		float attack, damage, teamHp; // for an attack of 60, of a hit of 1000, after its turn
	};
	for (const auto& [stance, attack, damage, teamHp] :
		{Case{1, 90, 1000, 910}, {2, 60, 500, 940}, {3, 48, 1000, 904}}) {
		RulePlay play(184);
		auto& foe = play.Foe();
		const std::vector words{1, 1, stance};
		WordReader reader(words);
		foe.stats.attribute->LoadState(reader);
		const float taken =
			play.battle->events.RaiseTeamHit({-60, &foe, 2, true, OrdinaryTeamHit, false, false, true});
		EXPECT_FLOAT_EQ(-taken, attack) << stance;
		EXPECT_EQ(foe.ComputeHit({.amount = 1000}, true).real, damage) << stance;
		EXPECT_EQ(foe.attributeMark, 203 + stance);
		play.PlayTurn();
		EXPECT_EQ(play.battle->team.hp, teamHp) << stance;
	}

	// It changes in the turn after its attack.
	auto setup = RuleFloor(184);
	setup.waves[0][0].attackInterval = 2;
	RulePlay play(setup);
	std::set<int> signs;
	// The set ignores order and repeats: within 40 turns each of the three marks must turn up, and
	// no other may.
	for (int turn = 0; turn < 40; ++turn) {
		signs.insert(play.Foe().attributeMark);
		play.PlayTurn();
	}
	EXPECT_EQ(signs, (std::set{204, 205, 206}));
}

TEST(EnemyAttributes, LetEnemiesComeBack) {
	// Stronger, but only once.
	RulePlay strong(112);
	strong.Fell(strong.Foe());
	// It returns with twice its 10000 hit points and twice its attack of 60. The mark then goes to
	// 0, and the next fall is final.
	EXPECT_EQ(strong.Foe().stats.hp, 20000);
	EXPECT_EQ(strong.Foe().stats.attack, 120);
	EXPECT_EQ(strong.Foe().attributeMark, 0) << "it promises no more";
	strong.Fell(strong.Foe());
	EXPECT_EQ(strong.battle->rules.enemies.size(), 1u);

	// Only in its second form, also if the battle is interrupted as it changes into that.
	auto changing = RuleFloor(112);
	changing.waves[0][0].secondForm = std::make_shared<EnemyUnit>(Enemy(2, 500, 0, 0, 99));
	RulePlay first(changing);
	// TakeHit is used instead of Fell, whose six seconds would run past the moment of the change.
	first.Foe().TakeHit({.amount = 1e6f, .kind = skillHit});
	ASSERT_TRUE(first.RunUntil([&] { return first.Foe().changingForm; }));
	first.battle->state.WriteSnapshotNow();
	changing.battleRecord = first.player.record;
	RulePlay second(changing);
	EXPECT_EQ(second.Foe().stats.hp, 500);
	second.Fell(second.Foe());
	// Twice the 500 of the second form: the first form's fall must not use up the return, not even
	// across the snapshot.
	EXPECT_EQ(second.Foe().stats.hp, 1000);

	// By its twin, as long as that stands.
	auto setup = RuleFloor(5);
	setup.waves[0][1].attributeId = 5;
	RulePlay twins(setup);
	twins.Fell(twins.Foe(1));
	EXPECT_TRUE(twins.Foe(1).isHidden);
	twins.PlayTurn();
	EXPECT_EQ(twins.Foe(1).stats.hp, 10000);
	// Bringing the twin back takes the place of the attack, so the team keeps its 1000.
	EXPECT_EQ(twins.battle->team.hp, 1000);
	twins.Fell(twins.Foe(1));
	twins.Fell(twins.Foe(0));
	EXPECT_TRUE(twins.battle->rules.enemies.empty());

	// By the one they protect.
	RulePlay guarded(4);
	// TakeHit returns the damage done: 1 while the other enemy stands, the full 1000 once that one
	// is down.
	EXPECT_EQ(guarded.Foe().TakeHit({.amount = 1000}), 1);
	guarded.Fell(guarded.Foe(1));
	guarded.PlayTurn();
	EXPECT_TRUE(guarded.Foe(1).IsActive());
	guarded.Fell(guarded.Foe(1));
	EXPECT_EQ(guarded.Foe().TakeHit({.amount = 1000}), 1000);
	guarded.Fell(guarded.Foe(0));
	EXPECT_TRUE(guarded.battle->rules.enemies.empty());
}

TEST(EnemyAttributes, TwoGuardsFallForGoodWhenNobodyIsLeftToBringThemBack) {
	for (const bool atOnce : {false, true}) {
		auto setup = RuleFloor(4);
		setup.waves[0][1].attributeId = 39; // the same, and something else
		RulePlay play(setup);
		auto &first = play.Foe(0), &second = play.Foe(1);
		for (auto* guard : {&first, &second}) guard->TakeHit({.amount = 10});
		// Each guard cuts hits on the other to 1, so with 1 hit point left even such a hit fells
		// it. The reward must be the same whether they fall together or one after the other.
		for (auto* guard : {&first, &second}) guard->stats.hp = 1;
		if (atOnce) {
			play.battle->rules.HitAllEnemies({.amount = 10});
		} else {
			play.Fell(first);
			EXPECT_TRUE(first.isHidden);
			second.TakeHit({.amount = 10});
		}
		ASSERT_TRUE(play.RunUntil([&] { return play.player.result.has_value(); })) << atOnce;
		EXPECT_TRUE(play.player.result->cleared);
		EXPECT_EQ(play.player.result->coins, 20);
	}
}

// Until the next turn, whatever else strikes it.
TEST(EnemyAttributes, AStrongEnemyEnduresAWholeTurn) {
	RulePlay play(93);
	play.Fell(play.Foe());
	EXPECT_EQ(play.Foe().stats.hp, 1);
	// The snapshot is taken while it endures, so the resumed battle has to know that as well: both
	// must keep it at 1 through this turn and let it fall in the following one.
	play.battle->state.WriteSnapshotNow();

	auto setup = RuleFloor(93);
	setup.battleRecord = play.player.record;
	RulePlay resumed(setup);
	for (auto* battle : {&play, &resumed}) {
		battle->battle->rules.PressEnemy(battle->Foe());
		battle->PlayTurn();
		EXPECT_EQ(battle->Foe().stats.hp, 1);
		battle->PlayTurn();
		EXPECT_TRUE(battle->Foe().hasFallen);
	}
}

TEST(EnemyAttributes, TellWhatTheyAskForAndWhoBelongsToWhom) {
	using State = EnemyDemand::State;
	struct Case {
		int id;
		std::array<State, 4> states; // after one group, two, three ...
	};
	const auto open = State::Open, met = State::Met, missed = State::Missed;
	// Id 54 wants exactly two combos, so the third misses it for good. Id 114 wants at least three
	// and stays met. Id 173 allows at most three, so it is met from the first and missed at the
	// fourth.
	for (const auto& [id, states] : {Case{54, {open, met, missed, missed}}, {114, {open, open, met, met}},
			 {173, {met, met, met, missed}}}) {
		RulePlay play(id);
		for (int i = 0; i < 4; ++i) {
			play.battle->board.comboCount = i + 1;
			EXPECT_EQ(play.Foe().stats.attribute->GetDemand().state, states[i]) << id << ' ' << i;
		}
	}

	RulePlay elements(76);
	GemsCleared cleared{3, 0, 4, {}, {}, 1, 0};
	elements.battle->events.gemsCleared.Raise(cleared);
	const auto demand = elements.Foe().stats.attribute->GetDemand();
	// A cleared element moves from the list of those still wanted to the list of those done; the
	// demand stays open while 5 is left.
	EXPECT_EQ(demand.elements, std::vector{5});
	EXPECT_EQ(demand.cleared, std::vector{4});
	EXPECT_EQ(demand.state, open);

	RulePlay guarded(39);
	EXPECT_EQ(
		guarded.Foe().stats.attribute->GetBonds().guards, std::vector<const EnemyInstance*>{&guarded.Foe(1)});
	guarded.Fell(guarded.Foe(1));
	EXPECT_TRUE(guarded.Foe().stats.attribute->GetBonds().guards.empty());

	RulePlay hungry(6);
	GemsCleared food{3, 0, 2, {}, {}, 1, 0};
	hungry.battle->events.gemsCleared.Raise(food);
	EXPECT_EQ(hungry.Foe().stats.attribute->GetBonds().food, 2);
	EXPECT_EQ(hungry.Foe().stats.attribute->GetBonds().eaten, 1);
}
