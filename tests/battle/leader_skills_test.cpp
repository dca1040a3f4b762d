#include "game/battle/skills/skill.h"
#include "tests/battle/battle_play.h"

#include <gtest/gtest.h>

namespace {

// Members of elements 1 to 5 and the same types, but the last one is of type 8. The first leads.
BattleSetup LeaderFloor(int leaderId, int helperId = 0) {
	BattleSetup setup;
	setup.team = {Member(1), Member(2), Member(3), Member(4), Member(5)};
	setup.team[0]->leaderSkillId = leaderId;
	setup.team[4]->type = 8;
	if (helperId > 0) {
		setup.helper = Member(1);
		setup.helper->leaderSkillId = helperId;
	}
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
		board.attackingElements = {false, true, true, false, true, true, false};
		for (const auto& member : battle->rules.members)
			member->stats.attackTarget = board.attackingElements[member->stats.element] ? 100 : 0;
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
		EXPECT_FLOAT_EQ(team.hp, maxHp) << what;
		EXPECT_FLOAT_EQ(team.RecoveryTotal(), recovery) << what;
	}
}

TEST(LeaderSkills, OnlyWhoClearedALargeGroupMissesTheGatedBoost) {
	LeaderPlay play(45);
	play.battle->rules.hitsAllByAttribute[1] = true;
	play.battle->rules.hitsAllByAttribute[2] = play.battle->rules.hitsAllBySkill[2] = true;
	EXPECT_EQ(play.Boosted(), (Floats{100, 250, 0, 250, 250}));
}

TEST(LeaderSkills, AreAttachedAgainWhenTheLastSealIsLifted) {
	LeaderPlay play(2, 32); // element 1 attacks twice; type 1 has 2.5 times the hit points
	auto& battle = *play.battle;
	EXPECT_FLOAT_EQ(battle.team.maxHp, 1800);

	PassiveSkill2::Suspend(battle);
	PassiveSkill2::Suspend(battle);
	PassiveSkill2::Resume(battle);
	EXPECT_FLOAT_EQ(battle.team.maxHp, 1200);
	EXPECT_EQ(play.Boosted(), (Floats{100, 100, 0, 100, 100, 100}));

	PassiveSkill2::Resume(battle);
	EXPECT_FLOAT_EQ(battle.team.maxHp, 1800);
	EXPECT_FLOAT_EQ(battle.team.hp, 1200);
	EXPECT_EQ(play.Boosted(), (Floats{200, 100, 0, 100, 100, 200}));
}

TEST(LeaderSkills, ComeFromTheirIds) {
	LeaderPlay play(0);
	auto& battle = *play.battle;
	EXPECT_EQ(battle.rules.leaderSkill, nullptr);
	for (int id = 0; id < 384; ++id)
		EXPECT_EQ(PassiveSkill2::Create(battle, id) == nullptr, id == 0 || (id >= 295 && id <= 378)) << id;
	EXPECT_EQ(battle.state.errorBits, 0u);
	for (const int id : {-1, 384, 1001}) {
		battle.state.errorBits = 0;
		EXPECT_EQ(PassiveSkill2::Create(battle, id), nullptr);
		EXPECT_EQ(battle.state.errorBits, 0x40u);
	}
}
