/*
 * Checks leader skills by their numbers: what they do to attacks, hit points, healing, damage, the
 * time for a move and new gems, and how they behave while sealed. Most tests build a floor with
 * one leader, and sometimes a helper, wait for the player's turn and then raise battle events
 * directly; others play a whole turn. The attack reading goes through the same event as a real
 * attack, so it uses up skills that have charged. Seals are counted, and a skill works again after
 * as many resumes as suspends.
 */
#include "game/battle/rules/skill.h"
#include "tests/battle/battle_play.h"

#include <gtest/gtest.h>

namespace {

// Members of elements 1 to 5 and the same types, but the last one is of type 8. The first leads.
BattleSetup LeaderFloor(int leaderId, int helperId = 0) {
	// Each member brings 200 hit points, 20 recovery and an attack of 100, so the team has 1000
	// and 100 before its leader skill. A helper makes it 1200 hit points.
	BattleSetup setup;
	setup.team = {Member(1), Member(2), Member(3), Member(4), Member(5)};
	setup.team[0]->leaderSkillId = leaderId;
	setup.team[4]->type = 8;
	if (helperId > 0) {
		setup.helper = Member(1);
		setup.helper->leaderSkillId = helperId;
	}
	// With an interval of 99 the enemy stays passive, so hit points change by what the test itself
	// does.
	setup.waves = {{Enemy(2, 100000, 60, 0, 99)}};
	return setup;
}

class LeaderPlay : public Play {
public:
	explicit LeaderPlay(int leaderId, int helperId = 0) : Play(LeaderFloor(leaderId, helperId)) {
		RunUntil([this] { return IsMyTurn(); });
	}

	// What the members' attacks of 100 become, if gems of all elements but 3 were cleared.
	std::vector<float> Boosted() {
		auto& board = battle->board;
		// The index is the element; 3 is left out to show that a boost can't give an attack to
		// someone who has none, as 0 stays 0.
		board.attackingElements = {false, true, true, false, true, true, false};
		for (const auto& member : battle->rules.members)
			member->stats.attackTarget = board.attackingElements[member->stats.element] ? 100 : 0;
		// Leader skills change the targets in this event. It also counts as an attack for skills
		// that wait or charge, so a second call can return lower values.
		battle->events.RaiseTeamAttackComputed();
		std::vector<float> attacks;
		for (const auto& member : battle->rules.members) attacks.push_back(member->stats.attackTarget);
		return attacks;
	}
};

using Floats = std::vector<float>;

} // namespace

TEST(LeaderSkills, RaiseTheNumbersOfAGroup) {
	struct Case {
		int id;
		const char* what;
		Floats attacks;
		float maxHp = 1000, recovery = 100;
	};
	// For 41 the last member is of type 8 and not 5, so just the fourth is doubled. For 32 one
	// member goes from 200 to 500 hit points, which makes 1300. For 102 one recovery of 20 is
	// doubled, which makes 120.
	const Case cases[] = {
		{2, "element 1 attacks twice", {200, 100, 0, 100, 100}},
		{5, "element 3 doesn't attack", {100, 100, 0, 100, 100}},
		{41, "types 4 and 5 attack twice", {100, 100, 0, 200, 100}},
		{163, "type 8 attacks twice", {100, 100, 0, 100, 200}},
		{44, "all attack and recover half as much again", {150, 150, 0, 150, 150}, 1000, 150},
		{32, "type 1 has 2.5 times the hit points", {100, 100, 0, 100, 100}, 1300},
		{102, "element 1 recovers twice", {100, 100, 0, 100, 100}, 1000, 120},
		{93, "type 4 attacks, and recovers 120 more", {100, 100, 0, 150, 100}, 1000, 220},
		{159, "type 3 recovers", {100, 100, 0, 100, 100}, 1000, 110},
		{176, "element 1 attacks twice, recovers 1.5 times", {200, 100, 0, 100, 100}, 1000, 110},
		{241, "type 8 attacks 1.5 times, recovers twice", {100, 100, 0, 100, 150}, 1000, 120},
		{225, "type 8 has more of everything", {100, 100, 0, 100, 150}, 1100, 110},
		{286, "nothing", {100, 100, 0, 100, 100}},
	};
	for (const auto& [id, what, attacks, maxHp, recovery] : cases) {
		LeaderPlay play(id);
		auto& team = play.battle->team;
		EXPECT_EQ(play.Boosted(), attacks) << what;
		EXPECT_FLOAT_EQ(team.maxHp, maxHp) << what;
		// The team must start full, also when the skill has raised its maximum.
		EXPECT_FLOAT_EQ(team.hp, maxHp) << what;
		EXPECT_FLOAT_EQ(team.RecoveryTotal(), recovery) << what;
	}
}

TEST(LeaderSkills, DependOnTheTeamsHealth) {
	struct Case {
		int id;
		const char* what;
		std::array<float, 4> factors; // at full health, 0.5, 0.2 and 0.1 of it
	};
	// For 98 the factor is 1 + 5 * the missing share: 3.5 at half health and 5 at 0.2. For 380 it
	// is 1 + 1.5 * the cube of the share: 0.125 * 1.5 = 0.1875 at half health.
	const Case cases[] = {
		{46, "2.5 times at 0.3 or less", {1, 1, 2.5f, 2.5f}},
		{98, "up to 6 times for what is missing", {1, 3.5f, 5, 5.5f}},
		{380, "2.5 times with the cube of the health", {2.5f, 1.1875f, 1.012f, 1.0015f}},
		{222, "once, twice, 3 times", {1, 2, 3, 3}},
	};
	for (const auto& [id, what, factors] : cases) {
		LeaderPlay play(id);
		auto& team = play.battle->team;
		for (int i = 0; i < 4; ++i) {
			team.hp = team.maxHp * std::array{1.f, 0.5f, 0.2f, 0.1f}[i];
			EXPECT_FLOAT_EQ(play.Boosted()[0], 100 * factors[i]) << what << ", " << team.hp;
		}
	}
}

TEST(LeaderSkills, OnlyWhoClearedALargeGroupMissesTheGatedBoost) {
	LeaderPlay play(45);
	play.battle->rules.hitsAllByAttribute[1] = true;
	// Element 2 hits all as well, but its skill flag is set too, so it keeps the boost of 2.5;
	// element 1 has just the flag of a large group and stays at 100.
	play.battle->rules.hitsAllByAttribute[2] = play.battle->rules.hitsAllBySkill[2] = true;
	EXPECT_EQ(play.Boosted(), (Floats{100, 250, 0, 250, 250}));
}

// A hit of 100 by an enemy of element 2 that the team could answer.
TEST(LeaderSkills, SoftenHits) {
	struct Case {
		int id;
		float hpRatio, damage;
		int hitKind = OrdinaryTeamHit;
	};
	// For 43 the reduction is 0.6 times the cube of the health: 60 at full health, and at half
	// 0.125 * 60 = 7.5, so 92.5 come through. The kind of hit decides whether a leader's guard is
	// asked at all.
	const Case cases[] = {
		{13, 1, 70}, {11, 1, 100}, {13, 1, 100, PastLeaderGuards}, {13, 1, 70, PastSkillGuards}, // by element
		{43, 1, 40}, {43, 0.5f, 92.5f},                                                          // by health
		{213, 1, 70},     // by everybody
		{64, 0.05f, 100}, // not healthy enough
	};
	for (const auto& [id, hpRatio, damage, hitKind] : cases) {
		LeaderPlay play(id);
		auto& battle = *play.battle;
		battle.team.hp = battle.team.maxHp * hpRatio;
		TeamHitSetup hit{-100, battle.rules.enemies[0], 2, true, hitKind, false, false, true};
		EXPECT_FLOAT_EQ(-battle.events.RaiseTeamHit(hit), damage) << id;
	}
	LeaderPlay healthy(64);
	TeamHitSetup fatal{-5000, healthy.battle->rules.enemies[0], 2, true, 0, false, false, true};
	// From full health a hit of 5000 is cut to 999, which leaves the team 1 hit point.
	EXPECT_FLOAT_EQ(healthy.battle->events.RaiseTeamHit(fatal), -999);
}

TEST(LeaderSkills, WorkThroughWholeTurns) {
	struct Case {
		int id;
		const char* what;
		float damage, hurt; // to the enemy, to the team
	};
	// Three gems of element 1 by an attack of 100, against element 2 with an attack of 60.
	const Case cases[] = {
		{0, "nothing", 150, 60},
		{22, "3 times what element 1 beats", 300, 60},
		{186, "3 times with the own element", 300, 60},
		{52, "the owner's attack after the team's", 250, 60},
		{55, "the owner's recovery after the team's attack", 150, 40},
		{60, "three tenths healed again", 150, 42},
		{59, "twice the damage struck back with element 1", 330, 60},
		{80, "the same with whatever beats the enemy", 330, 60},
		{61, "the damage struck back at all", 240, 60},
		{65, "gems of element 1 heal half as much as hearts", 150, 10},
		{230, "hearts attack too", 225, 60},
		{226, "5 attacks as 4", 150, 60},
	};
	for (const auto& [id, what, damage, hurt] : cases) {
		auto setup = LeaderFloor(id);
		// Replaces the passive enemy by one that strikes in every turn, since several of these
		// skills answer a hit.
		setup.waves = {{Enemy(2, 100000, 60, 0, 1)}};
		setup.refillKinds = {3, 4, 5};
		Play play(setup);
		auto& battle = *play.battle;
		ASSERT_TRUE(play.RunUntil([&] { return play.IsMyTurn(); }));
		// Makes room for healing; these 200 are taken off again when the loss is compared.
		battle.rules.ChangeTeamHp(-200, true);
		const std::string gems = "112133445566223344556611334455";
		for (int cell = 0; cell < 30; ++cell) battle.board.gems[cell]->SetFace(gems[cell] - '0', 1);
		play.Drag({3, 2});
		ASSERT_TRUE(play.WaitForPlayer());
		EXPECT_FLOAT_EQ(100000 - battle.rules.enemies[0]->stats.hp, damage) << what;
		EXPECT_FLOAT_EQ(battle.team.maxHp - 200 - battle.team.hp, hurt) << what;
	}
}

TEST(LeaderSkills, ChangeMovesAndNewGems) {
	struct Case {
		int leader, helper;
		float moveTime, comboRate = 0.25f;
		std::string kinds = "123456";
		float maxHp = 1200;
	};
	// A kind's share of the list is its chance: for 216 three rounds of six and two more 2s make 5
	// of 20. With leader and helper alike there are four rounds and six more, so 10 of 30. The hit
	// points are given with a helper; without one, 200 less are expected.
	const Case cases[] = {
		{284, 275, 16},  // 5 + 3 seconds, doubled
		{275, 275, 10},  // doubled once
		{97, 0, 2.5f},   // half of the time
		{57, 201, 5, 1}, // more for each combo
		{216, 0, 5, 0.25f, "12345612345612345622"}, {216, 216, 5, 0.25f, "123456123456123456123456222222"},
		{215, 217, 5, 0.25f, "123456123456123456123456131313"},
		{1, 217, 5},                          // a helper's gems need such a leader
		{224, 224, 5, 0.25f, "123456", 1700}, // 500 more for type 5, once
	};
	for (const auto& [leader, helper, moveTime, comboRate, kinds, maxHp] : cases) {
		auto setup = LeaderFloor(leader, helper);
		setup.team[4]->type = 5;
		Play play(setup);
		ASSERT_TRUE(play.RunUntil([&] { return play.IsMyTurn(); }));
		auto& battle = *play.battle;
		const auto look = [&](const std::string& when) {
			std::string allowed;
			for (const int kind : battle.board.allowedKinds) allowed += char('0' + kind);
			EXPECT_FLOAT_EQ(battle.board.moveTime, moveTime) << leader << ' ' << helper << when;
			EXPECT_FLOAT_EQ(battle.board.comboRate, comboRate) << leader << ' ' << helper << when;
			EXPECT_EQ(allowed, kinds) << leader << ' ' << helper << when;
			EXPECT_FLOAT_EQ(battle.team.maxHp, helper > 0 ? maxHp : maxHp - 200)
				<< leader << ' ' << helper << when;
		};
		look(" at first");
		// A new turn sets the board up again, and the bonuses must not be added a second time.
		battle.board.BeginPlayerTurn();
		look(" in the next turn");
		// The time for the move isn't looked at here, because the running turn keeps it under a
		// seal.
		PassiveSkill2::Suspend(battle);
		EXPECT_EQ(battle.board.allowedKinds.size(), 6u);
		EXPECT_FLOAT_EQ(battle.board.comboRate, 0.25f);
		PassiveSkill2::Resume(battle);
		// The next turn is begun before looking again, so that the values are those of a full turn
		// after the seal.
		battle.board.BeginPlayerTurn();
		look(" after a seal");
	}
}

TEST(LeaderSkills, LetHealingFlyFromTheGemsOfTheirElement) {
	struct Eye : BattleObserver {
		void RecoveryCharged(float amount, int element, Vec2) override { seen = {amount, float(element)}; }
		Floats seen;
	} eye;
	Play play(LeaderFloor(65), &eye);
	ASSERT_TRUE(play.WaitForPlayer());
	// Element 2 isn't the skill's element, so nothing may be reported; three gems of element 1
	// then heal 50, half of the team's 100.
	play.battle->rules.ChargeFromMatch(3, 0, 2, {}, false, 1, 0);
	EXPECT_TRUE(eye.seen.empty());
	play.battle->rules.ChargeFromMatch(3, 0, 1, {}, false, 1, 0);
	EXPECT_EQ(eye.seen, (Floats{50, 1}));
}

TEST(LeaderSkills, RewardWaitingAndLargeGroups) {
	const auto clear = [](LeaderPlay& play, int element, int count) {
		GemsCleared cleared{count, 0, element, {}, {}, 1, 0};
		play.battle->events.gemsCleared.Raise(cleared);
	};
	// Four of the right element and six of another don't count. Five do, for one attack: the next
	// reading is back at 100.
	LeaderPlay large(259); // five of the owner's element: three times
	clear(large, 1, 4);
	clear(large, 2, 6);
	EXPECT_FLOAT_EQ(large.Boosted()[0], 100);
	clear(large, 1, 5);
	EXPECT_FLOAT_EQ(large.Boosted()[0], 300);
	EXPECT_FLOAT_EQ(large.Boosted()[0], 100);

	LeaderPlay charging(
		267, 267); // one step with each turn without an attack, up to four times, once for both
	// The members' targets are still 0, so each event is a turn without an attack. Five steps
	// would go beyond the limit of 4, and the two equal skills don't multiply.
	for (int turn = 0; turn < 5; ++turn) charging.battle->events.RaiseTeamAttackComputed();
	EXPECT_FLOAT_EQ(charging.Boosted()[0], 400);
	EXPECT_FLOAT_EQ(charging.Boosted()[0], 100);

	LeaderPlay waiting(271); // two more with each turn that clears only hearts
	auto& board = waiting.battle->board;
	for (int turn = 0; turn < 3; ++turn) {
		// Set again before each start, to mark the turn that has just ended as one that was played
		// and matched without attacking.
		board.turnPlayed = board.matched = true;
		waiting.battle->events.turnStarted.Raise();
	}
	// Three such turns give 3 * 2 = 6 times the attack; it is gone once the next turn has started.
	EXPECT_FLOAT_EQ(waiting.Boosted()[0], 600);
	waiting.battle->events.turnStarted.Raise();
	EXPECT_FLOAT_EQ(waiting.Boosted()[0], 100);

	LeaderPlay gems(47); // four cleared gems of element 1 bring an enhanced one
	// Nine gems bring two and leave one over, and with three more that makes the third. If the
	// rest were lost between turns, there would be two.
	clear(gems, 1, 9);
	gems.battle->events.clearingFinished.Raise();
	clear(gems, 1, 3);
	gems.battle->events.clearingFinished.Raise();
	EXPECT_EQ(gems.battle->board.enhancedQueue[1], 3);
}

TEST(LeaderSkills, ADrainHasItsLimit) {
	LeaderPlay play(294); // 0.08 of what type 4 deals, up to half of the team's hit points a turn
	auto& battle = *play.battle;
	battle.team.hp = 1;
	const auto strike = [&](int member, float amount) {
		battle.rules.enemies[0]->TakeHit({.amount = amount, .attacker = battle.rules.members[member].get()});
		return battle.team.hp;
	};
	// The first member isn't of type 4 and drains nothing. Then 0.08 * 1000 = 80 is added to 1.
	// The next strike would give 4000, but of the limit of 500 just 420 are left, so the team
	// stops at 501.
	EXPECT_FLOAT_EQ(strike(0, 1000), 1);
	EXPECT_FLOAT_EQ(strike(3, 1000), 81);
	EXPECT_FLOAT_EQ(strike(3, 50000), 501);
	EXPECT_FLOAT_EQ(strike(3, 1000), 501);
}

TEST(LeaderSkills, AreAttachedAgainWhenTheLastSealIsLifted) {
	LeaderPlay play(2, 32); // element 1 attacks twice; type 1 has 2.5 times the hit points
	auto& battle = *play.battle;
	// The leader and the helper are both of type 1, so each goes from 200 to 500 hit points: 1200
	// + 600 = 1800.
	EXPECT_FLOAT_EQ(battle.team.maxHp, 1800);

	PassiveSkill2::Suspend(battle);
	PassiveSkill2::Suspend(battle);
	// Two seals and one lifted: the skills must still be off, for the maximum and for the attacks.
	PassiveSkill2::Resume(battle);
	EXPECT_FLOAT_EQ(battle.team.maxHp, 1200);
	EXPECT_EQ(play.Boosted(), (Floats{100, 100, 0, 100, 100, 100}));

	PassiveSkill2::Resume(battle);
	EXPECT_FLOAT_EQ(battle.team.maxHp, 1800);
	// The higher maximum comes back, but the hit points cut off by the seal don't.
	EXPECT_FLOAT_EQ(battle.team.hp, 1200);
	EXPECT_EQ(play.Boosted(), (Floats{200, 100, 0, 100, 100, 200}));
}

// The running turn keeps the time that it has got, and doesn't get it twice.
TEST(LeaderSkills, ASealTakesTheirTimeFromTheNextTurnOn) {
	LeaderPlay play(284);
	auto& battle = *play.battle;
	const auto passTurn = [&] {
		play.Drag({0, 1});
		EXPECT_TRUE(play.WaitForPlayer());
		return battle.board.moveTime;
	};
	PassiveSkill2::Suspend(battle);
	EXPECT_EQ(battle.board.moveTime, 8);
	PassiveSkill2::Resume(battle);
	// Adding the 3 seconds again would give 11.
	EXPECT_EQ(battle.board.moveTime, 8);
	PassiveSkill2::Suspend(battle);
	EXPECT_EQ(passTurn(), 5);
	PassiveSkill2::Resume(battle);
	// This turn began sealed with 5 seconds, so it gets the missing 3 at once.
	EXPECT_EQ(battle.board.moveTime, 8);
	EXPECT_EQ(passTurn(), 8);
}

// Whatever has changed the time for a move while it lasted.
TEST(LeaderSkills, GiveAsMuchTimeAfterASealAsBefore) {
	struct Case {
		int leader, helper;
		float seconds;
	};
	// Doubling comes after adding whichever of the two leads: (5 + 3) * 2 = 16. Two halvings would
	// give 1.25, which is raised to the minimum of 1.5.
	for (const auto& [leader, helper, seconds] : {Case{275, 284, 16}, {97, 0, 2.5f}, {97, 97, 1.5f}}) {
		for (const float changed : {PuzzleBoard::limitedMoveTime, 10.f}) {
			LeaderPlay play(leader, helper);
			auto& battle = *play.battle;
			EXPECT_EQ(battle.board.moveTime, seconds);
			PassiveSkill2::Suspend(battle);
			// Stands for an effect that sets the time while the skills are off, once to the
			// limited time and once to 10 seconds.
			battle.board.moveTime = changed;
			PassiveSkill2::Resume(battle);
			// In the running turn just the minimum is sure; the exact time is expected from the
			// next turn on.
			EXPECT_GE(battle.board.moveTime, 1.5f);
			play.Drag({0, 1});
			EXPECT_TRUE(play.WaitForPlayer());
			EXPECT_EQ(battle.board.moveTime, seconds) << leader << " after " << changed;
		}
	}
}

TEST(LeaderSkills, ComeFromTheirIds) {
	LeaderPlay play(0);
	auto& battle = *play.battle;
	EXPECT_EQ(battle.rules.leaderSkill, nullptr);
	// In this range, 0 and the gap from 295 to 378 give no skill and also raise no error.
	for (int id = 0; id < 384; ++id)
		EXPECT_EQ(PassiveSkill2::Create(battle, id) == nullptr, id == 0 || (id >= 295 && id <= 378)) << id;
	EXPECT_EQ(battle.state.errorBits, 0u);
	for (const int id : {-1, 999, 1001}) {
		// Cleared for each id, so that every unknown id has to set the error bit by itself.
		battle.state.errorBits = 0;
		EXPECT_EQ(PassiveSkill2::Create(battle, id), nullptr);
		EXPECT_EQ(battle.state.errorBits, 0x40u);
	}
}
