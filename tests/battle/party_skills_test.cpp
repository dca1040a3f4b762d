/*
 * Small battles with one party skill show what that skill does to attack, hit points, recovery,
 * dodging, gems and charges. PartyFloor builds the setup, a Play turns it into a running battle,
 * and the tests read the results from the battle's members, team, board and enemies. Some tests
 * raise an event or change the team's hit points themselves, so that a skill acts without a whole
 * turn being played.
 */
#include "game/battle/rules/skill.h"
#include "tests/battle/battle_play.h"

#include <gtest/gtest.h>

namespace {

// Members of elements 1 and 2 take part.
BattleSetup PartyFloor(int id, int count) {
	BattleSetup setup;
	for (int element = 1; element <= 4; ++element) setup.team.push_back(Member(element));
	// Ids 11 and 12 are the members of elements 1 and 2. Nobody in the team has 99, so it must not
	// disturb the skill.
	setup.partySkills = {{id, count, {11, 12, 99}}};
	setup.waves = {{Enemy(2, 100000, 60, 0, 99)}};
	return setup;
}

} // namespace

TEST(PartySkills, RaiseNumbersByHowManyTakePart) {
	struct Case {
		int id, count;
		const char* what;
		// These defaults are the values without a skill, so a row gives only what changes, and a
		// count that is too low or too high must leave them all as they are.
		float attack = 100, maxHp = 800, recovery = 80, dodge = 0;
	};
	const Case cases[] = {
		{2, 3, "attack", 130},
		{2, 6, "more attack for six, as for five", 150},
		{2, 1, "too few"},
		{2, 7, "too many"},
		{3, 4, "hit points", 100, 960},
		{1, 5, "recovery", 100, 800, 100},
		{6, 2, "ten times the attack", 1000},
		{13, 2, "attack and recovery", 300, 800, 120},
		{15, 2, "dodging", 100, 800, 80, 0.05f},
		{9, 5, "dodging by number", 100, 800, 80, 0.15f},
	};
	for (const auto& [id, count, what, attack, maxHp, recovery, dodge] : cases) {
		Play play(PartyFloor(id, count));
		ASSERT_TRUE(play.RunUntil([&] { return play.IsMyTurn(); }));
		const auto& battle = *play.battle;
		EXPECT_FLOAT_EQ(battle.rules.members[0]->Attack(), attack) << what;
		EXPECT_FLOAT_EQ(battle.rules.members[1]->Attack(), attack) << what;
		EXPECT_FLOAT_EQ(battle.rules.members[2]->Attack(), 100) << what;
		EXPECT_FLOAT_EQ(battle.team.maxHp, maxHp) << what;
		EXPECT_FLOAT_EQ(battle.team.hp, maxHp) << what;
		EXPECT_FLOAT_EQ(battle.team.RecoveryTotal(), recovery) << what;
		EXPECT_FLOAT_EQ(battle.team.dodgeChance, dodge) << what;
	}
}

TEST(PartySkills, ReachEveryMemberOfAKind) {
	auto setup = PartyFloor(6, 2);
	// With the id given twice and the third member renamed to it, the first and third both go from
	// 100 to 1000.
	setup.partySkills[0].monsterIds = {11, 11};
	setup.team[2]->monsterId = 11;
	Play play(setup);
	for (const int member : {0, 2}) EXPECT_FLOAT_EQ(play.battle->rules.members[member]->Attack(), 1000);
}

TEST(PartySkills, ActInBattle) {
	Play combo(PartyFloor(7, 2)); // twice the attack from eight combos on
	auto& battle = *combo.battle;
	for (const int combos : {7, 8}) {
		battle.board.comboCount = combos;
		// The event multiplies this value in place, so it is set anew for both rounds: seven
		// combos leave 100, eight make it 200.
		battle.rules.members[0]->stats.attackTarget = 100;
		battle.events.RaiseTeamAttackComputed();
		EXPECT_FLOAT_EQ(battle.rules.members[0]->stats.attackTarget, combos == 8 ? 200 : 100);
	}

	Play lucky(PartyFloor(30, 2)); // charged by a turn when luck renews a skill
	lucky.battle->skills.skillRenewed.Raise();
	EXPECT_EQ(lucky.battle->rules.members[1]->stats.skillTurnsLeft, 4);
	EXPECT_EQ(lucky.battle->rules.members[2]->stats.skillTurnsLeft, 5);

	Play gems(PartyFloor(19, 2)); // others four times, the leader's element five times
	// Five other kinds four times and the leader's five times make 5 * 4 + 5 = 25 entries.
	EXPECT_EQ(gems.battle->board.allowedKinds.size(), 25u);
	EXPECT_EQ(std::ranges::count(gems.battle->board.allowedKinds, 1), 5);

	// Twice what a heal has too much, past the defence or not.
	for (const auto& [id, damage] : {std::pair(26, 100.f), std::pair(27, 60.f)}) {
		Play heal(PartyFloor(id, 2));
		ASSERT_TRUE(heal.RunUntil([&] { return heal.IsMyTurn(); }));
		heal.battle->rules.enemies[0]->stats.defence = 40;
		// The team goes from 800 to 700, and healing 150 has 50 too much, which makes 100 damage,
		// or 60 after a defence of 40. The four heals of 50 that follow come within the same
		// second and add nothing. After the pause one more heal of 50 does the same damage again.
		heal.battle->rules.ChangeTeamHp(-100, true);
		// Once a second at most.
		for (int heals = 0; heals < 5; ++heals) {
			heal.battle->rules.ChangeTeamHp(heals == 0 ? 150 : 50, true);
			heal.Run(0.1f);
		}
		heal.Run(2);
		EXPECT_FLOAT_EQ(heal.battle->rules.enemies[0]->stats.hp, 100000 - damage) << id;
		heal.battle->rules.ChangeTeamHp(50, true);
		heal.Run(2);
		EXPECT_FLOAT_EQ(heal.battle->rules.enemies[0]->stats.hp, 100000 - 2 * damage) << id;
		EXPECT_TRUE(heal.IsMyTurn());
	}
}

TEST(PartySkills, ComeFromTheirIds) {
	Play play(PartyFloor(1, 2));
	auto& battle = *play.battle;
	for (int id = 1; id <= 30; ++id) EXPECT_NE(PartySkill::Create(battle, id), nullptr) << id;
	EXPECT_EQ(battle.state.errorBits, 0u);
	for (const int id : {0, -1, 31}) {
		// Cleared for every id, or the bit left by the one before would let the next pass.
		battle.state.errorBits = 0;
		EXPECT_EQ(PartySkill::Create(battle, id), nullptr);
		EXPECT_EQ(battle.state.errorBits, 0x20u);
	}
}
