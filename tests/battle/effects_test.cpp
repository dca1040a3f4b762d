/*
 * Plays small battles on a fixed floor and checks what the lasting effects of active skills
 * change, how long they hold, and whether they come through a snapshot, a relief or the fall of
 * the team. The setup gives the skill to the fourth member, a play object drives the battle to the
 * player's move, and the tests then read the effects as one line of text or play whole turns and
 * compare hit points. Reading raises real battle events, so it can itself change the battle. A
 * resumed battle is built from the same setup plus the record of the earlier play.
 */
#include "game/battle/rules/active_skill_lasting.h"
#include "game/battle/rules/skill.h"
#include "game/battle/rules/status.h"
#include "game/battle/skills/match_condition.h"
#include "tests/battle/battle_play.h"

#include <fmt/format.h>
#include <gtest/gtest.h>
#include <sstream>

namespace {

// The fourth member, of element and type 4, has the skill. The first enemy attacks in every turn.
BattleSetup EffectFloor(int skillId) {
	BattleSetup setup;
	for (int element = 1; element <= 5; ++element) setup.team.push_back(Member(element));
	setup.team[3]->activeSkill = {.id = skillId};
	// The first enemy has element 2, attack 60 and defence 50. The second has element 3, no
	// defence and an interval of 9, so in the few turns of a test the team's losses come from the
	// first.
	setup.waves = {{Enemy(2, 100000, 60, 50, 1), Enemy(3, 50000, 60, 0, 9)}};
	// New gems are 3, 4 or 5, so cleared 1s aren't followed by more of them. The expected losses
	// count on a single attack per turn: 100 * 1.5 - 50 = 100 for the first enemy.
	setup.refillKinds = {3, 4, 5};
	return setup;
}

class EffectPlay : public Play {
public:
	// Uses no skill, so it also serves to resume from a record in which the effect is already
	// running. It waits for the end of the skill block as well as for the turn, because the tests
	// use skills right afterwards.
	explicit EffectPlay(BattleSetup setup) : Play(std::move(setup)) {
		RunUntil([this] { return battle->rules.skillBlockCount == 0 && IsMyTurn(); });
	}
	explicit EffectPlay(int skillId) : EffectPlay(EffectFloor(skillId)) {
		// Taken before the skill is used, so the team stands at 900 of 1000 when the effect
		// begins.
		battle->rules.ChangeTeamHp(-100, true);
		EXPECT_TRUE(battle->rules.members[3]->UseSkill()) << skillId;
		WaitForPlayer();
	}

	// The index counts the enemies still listed, so it can mean another enemy once one has fallen
	// and been removed.
	EnemyInstance& Foe(int index) { return *battle->rules.enemies[index]; }

	// Clears the first three gems that are alike.
	void Clear(const std::string& gems) {
		// Each digit is the kind of one cell, row by row with six to a row; the text needs at
		// least 30 of them.
		for (int cell = 0; cell < 30; ++cell) battle->board.gems[cell]->SetFace(gems[cell] - '0', 1);
		// Moves the gem in cell 3 to cell 2: a first row of 112133 becomes 111233.
		Drag({3, 2});
	}
	// Clears three gems of element 1, by the member whose attack is 100.
	void PlayTurn() {
		Clear("112133445566223344556611334455");
		EXPECT_TRUE(WaitForPlayer());
	}

	// What lasting effects can change: the members' attacks of 100 this turn, a hit of 100 on the team and
	// its healing, the kinds of new gems; then the first enemy's element and defence, and what it takes from
	// an attack of 1000.
	std::string Measure() {
		// This is more than a reading: it overwrites the board's attacking elements and combo
		// count and raises events that effects react to. A second call can therefore find another
		// state. The texts are compared exactly, so order, spaces and number format are part of
		// every expectation.
		std::ostringstream text;
		// The index is the element: 1 to 5 attack, while hearts, kind 6, don't.
		battle->board.attackingElements = {false, true, true, true, true, true, false};
		battle->board.comboCount = 5;
		// Three groups of different elements satisfy the skills that ask for enough elements, such
		// as 268.
		for (const int element : {1, 2, 3}) {
			GemsCleared cleared{3, 0, element, {}, {}, 1, 0};
			battle->events.gemsCleared.Raise(cleared);
		}
		// Attack() brings in what changes the attack itself; the event below lets other effects
		// change the target. Set after the event, the targets would overwrite those changes.
		for (const auto& member : battle->rules.members) member->stats.attackTarget = member->Attack();
		battle->events.RaiseTeamAttackComputed();
		// Each target is reset to 0 as it is read, so that no attack from the measurement is left
		// pending.
		for (const auto& member : battle->rules.members)
			text << std::exchange(member->stats.attackTarget, 0.f) << ' ';

		auto& foe = Foe(0);
		// The hit goes in and comes back as a negative number, so it is negated: a halved hit
		// returns -50 and is shown as 50.
		text << "| "
			 << -battle->events.RaiseTeamHit({-100, &foe, 2, true, OrdinaryTeamHit, false, false, true});
		text << ' ' << battle->team.RecoveryTotal() << " | ";
		for (const int kind : battle->board.allowedKinds) text << kind;
		auto& member = *battle->rules.members[0];
		// Element 1 beats element 2, so without effects the damage is 1000 * 1.5 - 50 = 1450.
		text << " | " << foe.stats.element << ' ' << foe.stats.defence << ' '
			 << battle->rules.ComputeDamage({.amount = 1000, .element = 1, .attacker = &member}, foe);
		return text.str();
	}
};

} // namespace

TEST(Effects, LastTheirTurnsSurviveASnapshotAndLeaveNothingBehind) {
	const std::string usual = "100 100 100 100 100 | 100 100 | 123456 | 2 50 1450";
	struct Case {
		// How many times the effect must still be measured, with one countdown after each, before
		// it is gone.
		int id, turns;
		const char* measured;
	};
	// For 33, three quarters of 50 is 37.5, of which 37 are taken; that leaves a defence of 13 and
	// damage of 1500 - 13 = 1487. For 123 the enemy becomes element 3, against which element 1
	// counts half: 500 - 50 = 450.
	const Case cases[] = {
		{31, 3, "100 100 100 100 100 | 50 100 | 123456 | 2 50 1450"},    // half the damage
		{296, 1, "100 100 100 100 100 | 90 100 | 123456 | 2 50 1450"},   // a tenth less for one of type 4
		{272, 1, "150 150 150 150 150 | 50 100 | 123456 | 2 50 1450"},   // more attack, less damage
		{154, 1, "100 100 100 2000 100 | 100 100 | 123456 | 2 50 1450"}, // the user alone
		{166, 3, "250 250 250 250 250 | 100 100 | 123456 | 2 50 1450"},  // everyone
		{187, 1, "100 100 100 100 100 | 100 100 | 123456 | 2 50 2200"},  // when the hit lands
		{268, 1, "200 200 200 200 200 | 100 100 | 123456 | 2 50 1450"},  // enough elements
		{333, 1, "100 200 100 100 100 | 100 100 | 123456 | 2 50 1450"},  // the same for type 2
		{302, 1, "100 100 100 100 150 | 100 100 | 123456 | 2 50 1450"},  // types 5 and 8
		{335, 1, "100 100 100 100 100 | 100 150 | 123456 | 2 50 1450"},  // healing, until a turn without it
		{235, 1, "100 100 100 600 100 | 95 100 | 123456 | 2 50 1450"},   // type 4
		{215, 2, "100 100 100 100 100 | 100 100 | 123454 | 2 50 1450"},  // 4 for 6
		{229, 6, "100 100 100 100 100 | 100 100 | 23456 | 2 50 1450"},   // no 1
		{33, 3, "100 100 100 100 100 | 100 100 | 123456 | 2 13 1487"},   // three quarters of the defence
		{123, 1, "100 100 100 100 100 | 100 100 | 123456 | 3 50 450"},   // element 3
		{173, 2, "100 100 100 100 100 | 100 100 | 123456 | 2 50 2950"},  // twice by what beats element 2
		{45, 3, "100 100 100 100 100 | 100 100 | 123456 | 3 50 450"},    // stone
		{70, 1, "100 100 100 100 100 | 100 100 | 123456 | 2 50 1750"},   // a fifth more by element 1
	};
	for (const auto& [id, turns, measured] : cases) {
		EffectPlay play(id);
		// Taken before Measure and FillCharge touch the battle, so the resumed one starts from the
		// state right after the skill.
		const auto record = play.player.record;
		EXPECT_EQ(play.Measure(), measured) << id;
		// With a full charge, a missing charge can't be what makes the skill unusable; the running
		// effect has to be.
		play.battle->rules.members[3]->FillCharge();
		EXPECT_FALSE(play.battle->rules.members[3]->CanUseSkill()) << id;

		auto setup = EffectFloor(id);
		setup.battleRecord = record;
		// This constructor doesn't use the skill again, so whatever is measured now must come from
		// the record.
		EffectPlay resumed(setup);
		for (int turn = 0; turn < turns; ++turn) {
			EXPECT_EQ(resumed.Measure(), measured) << id << " resumed, after turn " << turn;
			resumed.battle->rules.CountStatusesDown();
		}
		EXPECT_EQ(resumed.Measure(), usual) << id;
	}
}

TEST(Effects, WorkThroughWholeTurns) {
	// What each enemy loses in a turn, and the team.
	struct Case {
		int id;
		const char* what;
		// One text per turn, in order; a last entry of "100 0 60" shows that the effect has ended.
		std::vector<std::string> turns;
	};
	// For 47 the user's recovery of 20 hits both enemies: the first, with defence 50, loses the
	// minimum of 1, the second 20, and the team gets those 21 back, so 60 - 21 = 39. For 111 the
	// third turn adds three tenths of 300, which makes 190. For 265 the factor grows from 2 to 5:
	// 200 * 1.5 - 50 = 250, then 400, 550 and 700.
	const Case cases[] = {
		{86, "nothing", {"100 0 60"}},
		{247, "no damage to the team", {"100 0 0", "100 0 60"}},
		{48, "60 healed after each attack", {"100 0 0", "100 0 0"}},
		{113, "a fifth of the damage struck back", {"101 12 60", "101 12 60", "101 12 60", "100 0 60"}},
		{143, "1 attacks as 2, too", {"100 150 60", "100 0 60"}},
		{322, "1 heals half as much as hearts", {"100 0 10", "100 0 60"}},
		{110, "three tenths for the others", {"100 30 60", "100 30 60", "100 30 60", "100 0 60"}},
		{164, "all are hit", {"100 50 60", "100 50 60", "100 50 60", "100 0 60"}},
		{245, "twice the attack in the second turn", {"100 0 60", "250 0 60", "100 0 60"}},
		{269, "the first turn's attack again", {"100 0 60", "250 0 60", "100 0 60"}},
		{159, "three tenths less for a short combo",
			{"0 35 60", "0 35 60", "0 35 60", "0 35 60", "100 0 60"}},
		{46, "the user's attack after the team's", {"150 100 60", "150 100 60"}},
		{47, "the user's recovery taken from all", {"101 20 39", "101 20 39"}},
		{112, "ten times the user's attack", {"1100 1000 60", "1100 1000 60", "1100 1000 60", "100 0 60"}},
		{111, "three tenths of all damage at the end", {"100 0 60", "100 0 60", "190 0 60", "100 0 60"}},
		{265, "more with every short combo", {"250 0 60", "400 0 60", "550 0 60", "700 0 60", "700 0 60"}},
		{109, "the enemy strikes the other one", {"100 90 0", "100 90 0", "100 90 0", "100 0 60"}},
		{163, "three turns later", {"100 0 0", "100 0 0", "100 0 0", "100 0 60"}},
		{260, "four turns later, for element 2", {"100 0 0", "100 0 0", "100 0 0", "100 0 0", "100 0 60"}},
	};
	for (const auto& [id, what, turns] : cases) {
		// Built from the setup rather than from the id, because the other constructor expects the
		// skill to work, and 86 must refuse.
		EffectPlay play(EffectFloor(id));
		// Leaves room below the maximum, so that healing shows in the differences.
		play.battle->rules.ChangeTeamHp(-100, true);
		EXPECT_EQ(play.battle->rules.members[3]->UseSkill(), id != 86) << what;
		play.WaitForPlayer();
		for (const auto& expected : turns) {
			// Noted anew in each turn, so an entry holds the losses of that turn alone.
			const float first = play.Foe(0).stats.hp, second = play.Foe(1).stats.hp,
						team = play.battle->team.hp;
			play.PlayTurn();
			std::ostringstream lost;
			lost << first - play.Foe(0).stats.hp << ' ' << second - play.Foe(1).stats.hp << ' '
				 << team - play.battle->team.hp;
			EXPECT_EQ(lost.str(), expected) << what;
		}
	}
}

// Everybody may be relieved by one who is just as strong.
TEST(Effects, OutliveTheReliefOfOthersOnTheTeam) {
	const auto play = [](int skill, int leaderSkill) {
		auto setup = EffectFloor(skill);
		setup.team[1]->leaderSkillId = leaderSkill;
		// The element 2 member now leads with the given leader skill. The reliefs are copied after
		// this, so each has the same skills and values as the one it replaces.
		std::swap(setup.team[0], setup.team[1]);
		for (auto& member : setup.team) member->relief = std::make_shared<MemberCard>(*member);
		auto play = std::make_unique<EffectPlay>(setup);
		play->battle->rules.ChangeTeamHp(-100, true);
		// The result isn't checked, since this runs through every existing id and some skills
		// refuse here.
		play->battle->rules.members[3]->UseSkill();
		play->WaitForPlayer();
		return play;
	};
	const auto measure = [](EffectPlay& play) {
		const auto& team = play.battle->team;
		return fmt::format("{} of {}, {}", team.hp, team.maxHp, play.Measure());
	};
	// Cuts the text at its last bar and keeps the part about the first enemy.
	const auto onEnemies = [](const std::string& measured) { return measured.substr(measured.rfind('|')); };

	for (int id = 0; id < 436; ++id) {
		if (!ActiveSkill::Exists(id)) continue;
		// Three equal battles: one stays as it is, one loses a bystander, and one loses the user
		// of the skill.
		const auto whole = play(id, 0), relieved = play(id, 0), left = play(id, 0);
		// Skills that leave nothing on the team, the battle or the first enemy have no effect that
		// a relief could disturb.
		if (whole->battle->rules.teamEffects.empty() && whole->battle->skills.lasting.empty() &&
			whole->Foe(0).statuses.empty())
			continue;
		relieved->battle->rules.Relieve(*relieved->battle->rules.members[2]);
		// Measured once and kept, because measuring raises events and might give another text the
		// second time.
		const auto expected = measure(*whole);
		EXPECT_EQ(measure(*relieved), expected) << "skill " << id;

		left->battle->rules.Relieve(*left->battle->rules.members[3]);
		// Effects on the team and lasting skills go with their user, but statuses already on an
		// enemy stay and must keep working.
		EXPECT_TRUE(left->battle->rules.teamEffects.empty() && left->battle->skills.lasting.empty()) << id;
		EXPECT_EQ(left->Foe(0).statuses.size(), whole->Foe(0).statuses.size()) << id;
		if (whole->Foe(0).statuses.empty()) continue;
		EXPECT_EQ(onEnemies(left->Measure()), onEnemies(expected)) << "skill " << id << " of the relieved";
	}
	for (int id = 1; id < 384; ++id) {
		if (!PassiveSkill2::Exists(id)) continue;
		const auto whole = play(0, id), relieved = play(0, id), left = play(0, id);
		relieved->battle->rules.Relieve(*relieved->battle->rules.members[2]);
		// Here the leader is relieved. The relief's copy has the same leader skill, so the numbers
		// must not change.
		left->battle->rules.Relieve(*left->battle->rules.members[0]);
		const auto expected = measure(*whole);
		EXPECT_EQ(measure(*relieved), expected) << "leader skill " << id;
		EXPECT_EQ(measure(*left), expected) << "leader skill " << id << " of the next leader";
	}
}

TEST(Effects, CountDifferentElements) {
	struct Case {
		bool heartsCount, atLeast;
		std::vector<int> cleared;
		bool isMet;
	};
	// The condition asks for three elements. 1, 2, 2, 6 holds two without hearts, so it fails, and
	// a 4 makes it three. With hearts counted and exactly three wanted, 1, 2, 6 passes and 1, 2,
	// 6, 4 is one too many.
	const Case cases[] = {
		{false, true, {1, 2, 2, 6}, false},
		{false, true, {1, 2, 2, 6, 4}, true},
		{false, true, {1, 2, 3, 4}, true},
		{true, true, {1, 2, 6}, true},
		{true, false, {1, 2, 6}, true},
		{true, false, {1, 2, 6, 4}, false},
	};
	for (const auto& [heartsCount, atLeast, elements, isMet] : cases) {
		DistinctElementMatchCondition condition(3, heartsCount, atLeast);
		for (const int element : elements) condition.Count({3, 0, element, {}, {}, 1, 0});
		EXPECT_EQ(condition.IsMet(), isMet) << elements.size();
		condition.Reset();
		EXPECT_FALSE(condition.IsMet());
	}
}

// What the hearts have healed stays in sight until regeneration has joined it.
TEST(Effects, RegenerationJoinsTheHealingOfTheTurn) {
	struct Eye : BattleObserver {
		void TurnRecoveryChanged(float total) override { seen.push_back(total); }
		std::vector<float> seen;
	};
	// Three hearts heal 100. Skill 48 adds 60, so the total goes to 160 before it is cleared; 31
	// heals nothing, so it goes from 100 straight to 0.
	for (const auto& [id, last] : {std::pair(48, std::vector{100.f, 160.f, 0.f}), {31, {100.f, 0.f}}}) {
		Eye eye;
		Play play(EffectFloor(id), &eye);
		ASSERT_TRUE(
			play.RunUntil([&] { return play.battle->rules.skillBlockCount == 0 && play.IsMyTurn(); }));
		// Leaves the team at 100 of 1000, so neither healing reaches the maximum.
		play.battle->rules.ChangeTeamHp(-900, true);
		ASSERT_TRUE(play.battle->rules.members[3]->UseSkill());
		ASSERT_TRUE(play.WaitForPlayer());
		const std::string gems = "662633445511223344551122334455";
		for (int cell = 0; cell < 30; ++cell) play.battle->board.gems[cell]->SetFace(gems[cell] - '0', 1);
		play.Drag({3, 2});
		ASSERT_TRUE(play.WaitForPlayer());
		// Drops repeats that follow each other, so the test depends on the sequence of totals and
		// not on how often one is reported.
		eye.seen.erase(std::ranges::unique(eye.seen).begin(), eye.seen.end());
		EXPECT_EQ(eye.seen, last) << id;
	}
}

// One blow each, however many others were struck: it is never worth less than 1.
TEST(Effects, AnAttackOnAllIsSpreadOnce) {
	auto setup = EffectFloor(110);
	setup.team[0]->attack = 1;
	setup.waves = {{Enemy(4, 1000, 0, 0, 9), Enemy(4, 1000, 0, 0, 9), Enemy(4, 1000, 0, 0, 9)}};
	EffectPlay play(setup);
	ASSERT_TRUE(play.battle->rules.members[3]->UseSkill());
	ASSERT_TRUE(play.WaitForPlayer());
	// The first five gems are already alike, so swapping two of them changes nothing and all five
	// are cleared. That hits each enemy for 1.5; three tenths of it is 0.45, which is raised to 1,
	// hence the loss of 2.5.
	play.Clear("111116445566223344556633445522");
	ASSERT_TRUE(play.WaitForPlayer());
	for (int i = 0; i < 3; ++i) EXPECT_FLOAT_EQ(play.Foe(i).stats.hp, 1000 - 1.5f - 1) << i;
}

TEST(Effects, AFrozenEnemyWaitsUntilItIsHit) {
	EffectPlay play(162);
	const int countdown = play.Foe(1).stats.turnsToAttack;
	const float hp = play.battle->team.hp;
	play.PlayTurn();
	EXPECT_LT(play.battle->team.hp, hp); // the first enemy was woken by the attack
	// Together with the turn above, the second enemy's countdown stands still for five turns, as
	// nothing hits it; the sixth turn counts again.
	for (int turn = 1; turn < 5; ++turn) play.PlayTurn();
	EXPECT_EQ(play.Foe(1).stats.turnsToAttack, countdown);
	play.PlayTurn();
	EXPECT_EQ(play.Foe(1).stats.turnsToAttack, countdown - 1);
}

TEST(Effects, WhoFallsBeforeItsTurnDoesntAct) {
	EffectPlay play(109); // enemies strike each other
	auto& rules = play.battle->rules;
	play.Foe(1).TakeHit({.amount = 1e6f});
	ASSERT_TRUE(play.RunUntil([&] { return rules.enemies.size() == 1; }));
	play.Drag({0, 1});
	// Stops between the moment when the enemy is lined up to act and its action, so that it falls
	// while it is still in that list. The battle must then end instead of waiting for it.
	ASSERT_TRUE(play.RunUntil([&] { return !rules.actingEnemies.empty(); }));
	play.Foe(0).TakeHit({.amount = 1e6f});
	EXPECT_TRUE(play.RunUntil([&] { return play.player.result.has_value(); }));
}

// The defence follows the team's hit points; three quarters of what it was once are gone.
TEST(Effects, ABrokenDefenceSurvivesASnapshot) {
	auto setup = EffectFloor(33);
	setup.waves[0][0].attributeId = 146;
	EffectPlay play(setup);
	EXPECT_TRUE(play.battle->rules.members[3]->UseSkill());
	play.WaitForPlayer();
	// Half of the hit points halve the defence from 50 to 25. The 37 were taken when it was 50 and
	// stay fixed, so it ends at -12 and isn't stopped at 0.
	play.battle->rules.ChangeTeamHp(-500, true);
	// The loss was made directly and not by a turn, so the snapshot is written here to get it into
	// the record.
	play.battle->state.WriteSnapshotNow();
	EXPECT_FLOAT_EQ(play.Foe(0).stats.defence, 25 - 37);

	setup.battleRecord = play.player.record;
	EXPECT_FLOAT_EQ(EffectPlay(setup).Foe(0).stats.defence, 25 - 37);
}

// An enemy that was delayed has acted, and the leader has waited, also when the battle goes on from there.
TEST(Effects, SurviveASnapshotOfTheTeamsFall) {
	auto setup = EffectFloor(163);
	setup.team[0]->leaderSkillId = 271;
	setup.waves[0][0].attack = 5000;
	EffectPlay play(setup);
	EXPECT_TRUE(play.battle->rules.members[3]->UseSkill());
	play.WaitForPlayer();
	// The enemy is held back for these three turns; in the fourth it strikes for 5000, far more
	// than the team has.
	for (int turn = 0; turn < 3; ++turn) play.PlayTurn();
	play.Clear("662633445511223344551166334455"); // only hearts
	ASSERT_TRUE(play.RunUntil([&] { return play.battle->state.phase == Phase::TeamDown; }));
	setup.battleRecord = play.player.record;
	// A plain Play, because the constructor of EffectPlay waits for the player's move, while this
	// battle resumes with the team down.
	Play resumed(setup);
	for (auto* each : {static_cast<Play*>(&play), &resumed}) {
		ASSERT_TRUE(each->RunUntil([&] { return each->player.offer.has_value(); }));
		each->battle->rules.OnContinuePaid();
		EXPECT_TRUE(each->battle->rules.enemies[0]->statuses.empty());
		// One turn of hearts alone gives the factor 2, and it must be counted exactly once on both
		// paths.
		EXPECT_EQ(each->battle->rules.leaderSkill->GetWaitingFactor(), 2);
	}
}

TEST(Effects, AHealthyTeamSurvivesAFatalHit) {
	EffectPlay play(258);
	play.Foe(0).stats.attack = 5000;
	// A hit of 5000 on a team at 900 leaves it at 1 instead of 0.
	play.PlayTurn();
	EXPECT_FLOAT_EQ(play.battle->team.hp, 1);
}

TEST(Effects, TellWhetherAnEnemyStillEndangersTheTeam) {
	auto setup = EffectFloor(31);
	setup.waves[0][0].attack = 1500;
	EffectPlay play(setup);
	// 1500 is more than the team's 1000 hit points; halved by the skill it is 750, which the team
	// survives.
	EXPECT_EQ(play.Foe(0).danger, Danger::ThisTurn);
	EXPECT_TRUE(play.battle->rules.members[3]->UseSkill());
	play.WaitForPlayer();
	EXPECT_EQ(play.Foe(0).danger, Danger::None);
}

TEST(Effects, WarnOfAllWhoStrikeTogether) {
	// With an interval of 1 both strike together for 1200 against 1000 hit points, so both are
	// marked. With 9 the first strikes alone for 600, and neither is.
	for (const int turnsOfOther : {1, 9}) {
		auto setup = EffectFloor(31);
		for (EnemyUnit& enemy : setup.waves[0]) {
			enemy.attack = 600; // two are too much
			enemy.actsAtOnce = true;
		}
		setup.waves[0][1].attackInterval = turnsOfOther;
		EffectPlay play(setup);
		const Danger danger = turnsOfOther == 1 ? Danger::ThisTurn : Danger::None;
		EXPECT_EQ(play.Foe(0).danger, danger);
		EXPECT_EQ(play.Foe(1).danger, danger);
	}
}

TEST(Effects, ExcludeOthersOfTheirKind) {
	struct Case {
		int running, other;
		bool usable;
	};
	for (const auto& [running, other, usable] :
		{Case{229, 230, false}, {235, 240, false}, {229, 235, true}, {433, 229, true}, {433, 235, false}}) {
		// The first skill is really running; the second is created beside it and asked whether it
		// could be used.
		EffectPlay play(running);
		const auto skill = ActiveSkill::Create(*play.battle, other);
		EXPECT_EQ(skill->CanUse(), usable) << other << " beside " << running;
	}
}

TEST(LastingSkills, ReplaceEachOtherAndEndWithTheTeam) {
	const std::string usual = "100 100 100 100 100 | 100 100 | 123456 | 2 50 1450";
	struct Case {
		int id;
		const char* measured;
	};
	// In each case the same skill is used by two members, and the numbers are those of one use, so
	// the second replaces the first. In 310 three members are of type 4: the later user shows 0
	// while it waits, and the other two keep a quarter.
	const Case cases[] = {
		{137, "130 130 130 130 130 | 100 0 | 123456 | 2 50 1450"},   // healing becomes attack
		{193, "100 100 100 100 100 | 100 100 | 123452 | 2 50 1450"}, // 2 for 6
		{138, "150 150 150 150 150 | 150 100 | 12345 | 2 50 1450"},  // more damage both ways
		{271, "75 75 75 75 75 | 75 125 | 123456 | 2 50 1450"},       // less
		{310, "100 100 25 0 25 | 100 100 | 123456 | 2 50 1450"},     // types 4 lend theirs to one that waits
	};
	for (const auto& [id, measured] : cases) {
		auto setup = EffectFloor(id);
		setup.team[0]->activeSkill = {.id = id};
		if (id == 310) setup.team[2]->type = setup.team[4]->type = 4;
		EffectPlay play(setup);
		auto& members = play.battle->rules.members;
		EXPECT_TRUE(members[0]->UseSkill());
		play.WaitForPlayer();
		EXPECT_TRUE(members[3]->UseSkill());
		play.WaitForPlayer();
		EXPECT_EQ(play.Measure(), measured) << id;

		setup.battleRecord = play.player.record;
		EffectPlay resumed(setup);
		EXPECT_EQ(resumed.Measure(), measured) << id << " resumed";
		ActiveSkillLasting::EndAll(*resumed.battle);
		EXPECT_EQ(resumed.Measure(), usual) << id;
	}
}

// Whatever changes the new gems beside it, a frenzy leaves no hearts.
TEST(LastingSkills, AFrenzyLeavesNoHearts) {
	auto setup = EffectFloor(138);
	setup.team[0]->activeSkill = {.id = 229};
	EffectPlay play(setup);
	// Skill 229 removes the 1s and 138 the hearts. Both must hold together, which leaves 2 to 5.
	for (const int user : {0, 3}) {
		EXPECT_TRUE(play.battle->rules.members[user]->UseSkill());
		play.WaitForPlayer();
	}
	EXPECT_EQ(play.battle->board.allowedKinds, (std::vector{2, 3, 4, 5}));
}

// Who gathers the attacks of type 4 without being of it gives up its own.
TEST(LastingSkills, AGathererOfAnotherTypeStrikesWithTheOthersAttacksAlone) {
	auto setup = EffectFloor(0);
	setup.team[0]->activeSkill = {.id = 297};
	setup.team[1]->type = 4;
	EffectPlay play(setup);
	EXPECT_TRUE(play.battle->rules.members[0]->UseSkill());
	play.WaitForPlayer();
	// Two members of type 4 lend 100 each. The gatherer's own 100 isn't added, so it has 200 and
	// not 300.
	EXPECT_EQ(play.battle->rules.members[0]->Attack(), 200);
	EXPECT_EQ(play.battle->rules.members[1]->Attack(), 0);
}

// Of two skills that borrow the attack of type 4, the later one gets what the earlier has left.
TEST(LastingSkills, ShareAttacksInTheirOrder) {
	struct Case {
		int first, second; // the lenders keep a quarter for member 1, half for member 2
		const char* attacks;
	};
	// In the first case member 1 gets 100 + 100 + 100 = 300 and leaves 25 to each lender; then
	// member 2 gets 25 + 300 + 25 = 350 and leaves 150 and 12.5. The other way round, member 2 has
	// 300 and leaves 50 each, so member 1 gets 50 + 300 + 50 = 400.
	for (const auto& [first, second, attacks] : {Case{1, 2, "150 350 12.5 "}, Case{2, 1, "400 75 12.5 "}}) {
		auto setup = EffectFloor(0);
		setup.team[1]->activeSkill = {.id = 310};
		setup.team[2]->activeSkill = {.id = 303};
		for (const int lender : {1, 2, 3}) setup.team[lender]->type = 4;
		const auto measure = [](const Play& play) {
			std::ostringstream text;
			for (const int member : {1, 2, 3}) text << play.battle->rules.members[member]->Attack() << ' ';
			return text.str();
		};
		EffectPlay play(setup);
		for (const int user : {first, second}) {
			EXPECT_TRUE(play.battle->rules.members[user]->UseSkill());
			play.WaitForPlayer();
		}
		EXPECT_EQ(measure(play), attacks);

		setup.battleRecord = play.player.record;
		EffectPlay resumed(setup);
		EXPECT_EQ(measure(resumed), attacks) << "resumed";
		ActiveSkillLasting::EndAll(*resumed.battle);
		resumed.battle->rules.ClearStatusPanels();
		EXPECT_EQ(measure(resumed), "100 100 100 ");
	}
}

TEST(LastingSkills, AComboGateLetsOnlyLongCombosThrough) {
	EffectPlay play(140);
	EXPECT_FLOAT_EQ(play.battle->board.comboRate, 0.6f);
	const float hp = play.Foe(0).stats.hp;
	// This clears a single group, too short a combo for the gate, so the enemy loses nothing.
	play.PlayTurn();
	EXPECT_FLOAT_EQ(play.Foe(0).stats.hp, hp);
	EXPECT_EQ(play.battle->rules.healBlockCount, 0);
	// The usual numbers are back after one turn, so nothing of the gate is left behind.
	EXPECT_EQ(play.Measure(), "100 100 100 100 100 | 100 100 | 123456 | 2 50 1450");
}
