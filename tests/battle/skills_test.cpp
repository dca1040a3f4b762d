/*
 * Plays whole battles to prove what active skills do to enemies, gems, the team and the next move.
 * SkillFloor gives the skill under test to the first member, and SkillPlay runs the battle until
 * that member may act. A test then lays out the board or changes the hit points, uses the skill
 * and compares the state left behind with figures worked out beforehand. Where an effect has to
 * outlive a restart, the battle's record goes into the setup of a second Play, which is checked as
 * well.
 */
#include "game/battle/rules/skill.h"
#include "tests/battle/battle_play.h"

#include <gtest/gtest.h>

namespace {

// A member of element 1 with this skill, ready at once, before enemies that stand it.
BattleSetup SkillFloor(int skillId) {
	BattleSetup setup;
	setup.team = {Member(1), Member(2), Member(3), Member(4), Member(5)};
	setup.team[0]->activeSkill = {.id = skillId};
	// An attack of element 1 counts 1.5 times on the first enemy and half on the second, less 50
	// for defence, so a strike of 300 costs them 400 and 100. Their hit points are high enough
	// that both survive one use unless a test lowers them.
	setup.waves = {{Enemy(2, 100000, 60, 50, 99), Enemy(3, 50000, 60, 50, 99)}};
	return setup;
}

class SkillPlay : public Play {
public:
	explicit SkillPlay(int skillId) : Play(SkillFloor(skillId)) {
		RunUntil([this] { return battle->rules.skillBlockCount == 0 && IsMyTurn(); });
	}

	PlayerMonsterInstance& User() { return *battle->rules.members[0]; }
	// The index counts the enemies still in the fight: once the first has fallen, Foe(0) is the
	// one that stood second.
	EnemyInstance& Foe(int index) { return *battle->rules.enemies[index]; }

	// Uses the skill and waits until the player may go on. False when it can't be used.
	bool Use() {
		if (!User().UseSkill()) return false;
		EXPECT_TRUE(WaitForPlayer());
		// Lets what the skill has started run out before the counters are read. One that is not
		// back at zero means that something was locked and not released.
		Run(2);
		EXPECT_EQ(battle->stage.lockCount, 0);
		EXPECT_EQ(battle->rules.busyCount, 0);
		return true;
	}

	// One digit for each gem; a letter stands for an enhanced one, a for 1.
	void SetGems(const std::string& faces) {
		for (int cell = 0; cell < 30; ++cell) {
			// A short pattern repeats over the 30 cells, so "123456" fills each row of six alike
			// and gives five gems of each kind.
			const char face = faces[cell % faces.size()];
			const bool enhanced = face >= 'a';
			battle->board.gems[cell]->SetFace(enhanced ? face - 'a' + 1 : face - '0', enhanced ? 2 : 1);
		}
	}
	std::string Gems(int count) const {
		std::string faces;
		for (int cell = 0; cell < count; ++cell) {
			const auto& gem = *battle->board.gems[cell];
			// The reverse of SetGems: kind 3 at level 2 gives 'a' − 1 + 3, which is 'c', and at
			// any other level '3'.
			faces += char(gem.kind + (gem.level == 2 ? 'a' - 1 : '0'));
		}
		return faces;
	}
};

} // namespace

TEST(ActiveSkills, StrikeByTheirNumbers) {
	struct Case {
		int id;
		const char* what;
		float first, second; // damage
		float teamHp = 1000;
	};
	// With an attack of 100, skill 21 does 500 × 1.5 − 50 = 700, while skill 38 leaves the defence
	// out and does 750 and 250. Five hits lose the defence five times: 5 × (150 − 50) = 500. Skill
	// 119 pays 500 of 1000 and splits three times that, 1500, between two enemies.
	const Case cases[] = {
		{1, "3 times the attack on all, with element and defence", 400, 100},
		{38, "5 times on all past the defence", 750, 250},
		{21, "5 times on whom it hurts most", 700, 0},
		{37, "15 times on one past the defence", 2250, 0},
		{184, "10000 on all without element and defence", 10000, 10000},
		{202, "30000 on all", 44950, 14950},
		{309, "500 on one without element and defence", 0, 500},
		{88, "five hits", 500, 0},
		{119, "half of the hit points paid, three times the price", 750, 750, 500},
		{188, "half paid, 125 times the attack", 12450, 12450, 500},
		{190, "half paid, three tenths of what each has", 30000, 15000, 500},
		{429, "the same for nothing", 30000, 15000},
		{247, "twice the team's hit points as element 1", 2950, 950},
		{435, "500 on one after the other as element 1", 700, 200},
	};
	for (const auto& [id, what, first, second, teamHp] : cases) {
		SkillPlay play(id);
		ASSERT_TRUE(play.Use()) << what;
		EXPECT_FLOAT_EQ(100000 - play.Foe(0).stats.hp, first) << what;
		EXPECT_FLOAT_EQ(50000 - play.Foe(1).stats.hp, second) << what;
		EXPECT_FLOAT_EQ(play.battle->team.hp, teamHp) << what;
	}
}

TEST(ActiveSkills, AVolleyGoesOnWithTheNextEnemy) {
	SkillPlay play(89); // 15 hits of 100
	// Real and shown hit points are lowered together so that they agree when the volley starts.
	// Three hits of 100 use up the 250.
	play.Foe(0).stats.hp = play.Foe(0).shownHitPoints = 250;
	play.User().AddAttack(1);
	ASSERT_TRUE(play.Use());
	EXPECT_EQ(play.User().stats.attackTarget, 100) << "what a free move has charged waits for the attack";
	EXPECT_EQ(play.battle->rules.enemies.size(), 1u);
	// The other 12 of the 15 hits go to the second enemy. Half of 100 less a defence of 50 is
	// nothing, yet each hit still costs 1, hence 12.
	EXPECT_FLOAT_EQ(play.Foe(0).stats.hp, 50000 - 12);
}

TEST(ActiveSkills, ChangeGems) {
	struct Case {
		int id;
		const char *before, *after, *useless;
	};
	// For skill 203 the order of its steps matters: 123645 becomes 123145 and then 126145. The
	// other way round, the 3 would turn to 6 and go on to 1.
	const Case cases[] = {
		{50, "1b2345", "1a1345", "134566"},  // 2 to 1, an enhanced one stays so
		{126, "1b2345", "1ff345", "134566"}, // 2 to enhanced 6
		{65, "126345", "111345", "134555"},  // 2 and 6 to 1
		{75, "1a2345", "aa2345", "a23456"},  // 1 enhanced
		{210, "1a2345", "aabcde", "abcdef"}, // all enhanced
		{181, "123456", "555456", "456456"}, // 1, 2 and 3 to 5
		{203, "123645", "126145", "124545"}, // 6 to 1, then 3 to 6
		{286, "123645", "aa3a45", "a3a45a"}, // 1 enhanced, 2 and 6 to enhanced 1
	};
	for (const auto& [id, before, after, useless] : cases) {
		SkillPlay play(id);
		// On this board the skill has nothing to change and must be refused. The same battle then
		// uses it on the other board, so a refusal may not cost the charge.
		play.SetGems(useless);
		EXPECT_FALSE(play.Use()) << id;
		play.SetGems(before);
		EXPECT_TRUE(play.Use()) << id;
		EXPECT_EQ(play.Gems(6), after) << id;
	}
}

// The upper rows leave with the turn.
TEST(ActiveSkills, ChangeOnlyTheLowerThirtyGems) {
	for (const int id : {50, 65, 75, 210, 312}) {
		SkillPlay play(id);
		auto& board = play.battle->board;
		// Eight rows make 48 cells counted from the top. The lower thirty begin at cell 18, so the
		// first 18 must keep their pattern.
		board.ExtendToEightRows();
		for (auto* gem : board.gems) gem->SetFace(1 + gem->cell % 6, 1);
		ASSERT_TRUE(play.Use()) << id;
		EXPECT_EQ(play.Gems(18), "123456123456123456") << id;
	}
}

// From its first use on, after any skill of its member.
TEST(ActiveSkills, MayRenewWhateverTheirMemberUses) {
	auto setup = SkillFloor(328);
	setup.combineSkills = {{.skillId = 21, .monsterIds = {11, 12}}};
	Play play(setup);
	ASSERT_TRUE(play.RunUntil([&] { return play.battle->rules.skillBlockCount == 0 && play.IsMyTurn(); }));
	auto& user = *play.battle->rules.members[0];
	const int& draws = play.battle->skills.renewalDraws;
	const auto use = [&](SkillChoice choice) {
		for (const auto& member : play.battle->rules.members) member->FillCharge();
		EXPECT_TRUE(user.ChooseCombineSkill() && user.UseSkill(choice));
		EXPECT_TRUE(play.WaitForPlayer());
		play.Run(1.5f);
		return draws;
	};
	// A combined skill draws nothing as long as the member has not used its own; from then on
	// either of them adds three.
	EXPECT_EQ(use(SkillChoice::Combined), 0);
	EXPECT_EQ(use(SkillChoice::Own), 3);
	EXPECT_EQ(use(SkillChoice::Combined), 6);

	setup.battleRecord = play.player.record;
	Play resumed(setup);
	ASSERT_TRUE(resumed.WaitForPlayer());
	// Raised by hand to show that the record has kept both the count of 6 and the renewal itself:
	// 6 + 3 = 9.
	resumed.battle->rules.members[0]->skillDone.Raise();
	EXPECT_EQ(resumed.battle->skills.renewalDraws, 9);
}

TEST(ActiveSkills, BreakGemsForDamage) {
	struct Case {
		int id;
		const char* gems;
		float damage; // to the enemy of element 2
		const char* kept;
	};
	const Case cases[] = {
		{80, "33c455455554444554455455455445", 475, "455455"},  // 3.5 × 100 × 1.5 − 50
		{104, "33c455455554444554455455455445", 475, "455455"}, // the same, but no 3 comes again
		{98, "11111111111111111111111111113c", 325, "1111111"}, // all but 1 broken
	};
	for (const auto& [id, gems, damage, kept] : cases) {
		SkillPlay play(id);
		play.SetGems(gems);
		ASSERT_TRUE(play.Use()) << id;
		EXPECT_FLOAT_EQ(100000 - play.Foe(0).stats.hp, damage) << id;
		EXPECT_NE(play.Gems(30).find(kept), std::string::npos) << id;
		// Skill 80 may bring a 3 back by chance, so only 104 is held to having none.
		if (id == 104) {
			EXPECT_EQ(play.Gems(30).find_first_of("3c"), std::string::npos);
		}
	}
}

TEST(ActiveSkills, Heal) {
	struct Case {
		int id;
		float healed;
	};
	for (const auto& [id, healed] : {Case{34, 100}, {182, 500}, {36, 900}}) {
		SkillPlay play(id);
		EXPECT_FALSE(play.Use()) << "a healthy team";
		// Leaves 100 of 1000, so the 900 of skill 36 is exactly what is missing.
		play.battle->rules.ChangeTeamHp(-900, true);
		EXPECT_TRUE(play.Use());
		EXPECT_FLOAT_EQ(play.battle->team.hp, 100 + healed) << id;
	}
}

TEST(ActiveSkills, ChangeTheNextMove) {
	// Rows of six without a match. Dragging cell 3 onto cell 2 turns the top row from 112133 into
	// 111233, which makes one.
	const std::string calm = "112133445566223344556611334455";
	const auto move = [&](SkillPlay& play) {
		play.SetGems(calm);
		play.Drag({3, 2});
		EXPECT_TRUE(play.WaitForPlayer());
	};

	SkillPlay free(87);
	ASSERT_TRUE(free.Use());
	move(free);
	EXPECT_EQ(free.battle->state.turnCount, 0);
	move(free);
	EXPECT_EQ(free.battle->state.turnCount, 1);

	SkillPlay slow(39);
	ASSERT_TRUE(slow.Use());
	EXPECT_FLOAT_EQ(slow.battle->board.moveTime, 6);
	slow.SetGems(calm);
	slow.Drag({3, 2});
	slow.Run(1);
	EXPECT_TRUE(slow.IsMyTurn()) << "another gem may be picked";
	EXPECT_TRUE(slow.RunUntil([&] { return slow.battle->state.turnCount == 1; }));

	// More rows, of which a snapshot keeps the lower ones.
	SkillPlay tall(248);
	ASSERT_TRUE(tall.Use());
	EXPECT_EQ(tall.battle->board.rowCount, 8);
	auto setup = SkillFloor(248);
	setup.battleRecord = tall.player.record;
	Play resumed(setup);
	ASSERT_TRUE(resumed.WaitForPlayer());
	EXPECT_EQ(resumed.battle->board.rowCount, 8);
	EXPECT_FLOAT_EQ(resumed.battle->board.moveTime, 9);
	int rowsInAttack = 0;
	// Read inside the event, since after the turn nobody could tell when the rows had left. A
	// count still at 0 would mean that no attack was computed.
	const auto look = resumed.battle->events.teamAttackComputed.Connect(
		[&] { rowsInAttack = resumed.battle->board.rowCount; });
	resumed.Drag({30, 31});
	ASSERT_TRUE(resumed.WaitForPlayer());
	EXPECT_EQ(rowsInAttack, 5) << "they belong to the move";
	EXPECT_FLOAT_EQ(resumed.battle->board.moveTime, 5);
}

TEST(ActiveSkills, TellWhatTheyMakeOfTheNextMove) {
	struct Case {
		int id;
		ArmedMove move;
	};
	const std::array<float, 7> usual{1, 1, 1, 1, 1, 1, 1}, hearts{1, 1, 1, 1, 1, 1, 1.5f};
	for (const auto& [id, move] : {Case{0, {5, false, false, usual}}, {39, {6, true, false, usual}},
			 {87, {5, false, true, usual}}, {320, {5, false, false, hearts}}}) {
		SkillPlay play(id);
		// The answer is ignored because skill 0 cannot be used; that row shows the move with
		// nothing armed.
		play.Use();
		const auto armed = play.battle->board.GetArmedMove();
		EXPECT_EQ(armed.IsArmed(), id != 0) << id;
		EXPECT_EQ(armed.seconds, move.seconds) << id;
		EXPECT_EQ(armed.mayPause, move.mayPause) << id;
		EXPECT_EQ(armed.isFree, move.isFree) << id;
		EXPECT_EQ(armed.worths, move.worths) << id;
	}
}

// A member without a skill has nothing to be ready with, but may do one together with others.
TEST(ActiveSkills, MakeTheirMemberReady) {
	struct Ear : BattleObserver {
		void PlaySound(std::string_view name) override { sounds += name == "ready"; }
		int sounds = 0;
	} ear;
	auto setup = SkillFloor(0);
	setup.team[1]->activeSkill = {.id = 21, .baseTurns = 1};
	setup.team[2]->activeSkill = {.id = 21, .baseTurns = 2};
	setup.combineSkills = {{.skillId = 21, .monsterIds = {11, 14}}};
	setup.team[3]->activeSkill = {};
	Play play(setup, &ear);
	const auto& members = play.battle->rules.members;
	ASSERT_TRUE(play.RunUntil([&] { return play.battle->rules.skillBlockCount == 0 && play.IsMyTurn(); }));
	EXPECT_FALSE(members[0]->skillReady);
	for (int turn = 0; turn < 2; ++turn) {
		play.Drag({0, 1});
		ASSERT_TRUE(play.WaitForPlayer());
	}
	EXPECT_FALSE(members[0]->skillReady);
	EXPECT_TRUE(members[1]->skillReady && members[2]->skillReady);
	EXPECT_EQ(ear.sounds, 1) << "only the first is heard";

	ASSERT_TRUE(members[0]->ChooseCombineSkill());
	EXPECT_TRUE(members[0]->UseSkill(SkillChoice::Combined));
}

TEST(ActiveSkills, FloodTheBoardInOrder) {
	// Hearts go first, then what element 1 beats, then the others.
	SkillPlay play(274);
	play.SetGems("123456");
	ASSERT_TRUE(play.Use());
	const auto gems = play.Gems(30);
	// The board starts with five of each kind. Five hearts and five of kind 2 turn first, then
	// five of the rest: 5 + 15 = 20.
	EXPECT_EQ(std::ranges::count(gems, '1'), 20);
	EXPECT_EQ(gems.find_first_of("62"), gems.npos);

	// This kind gains a gem a turn.
	SkillPlay charging(223);
	// Set directly instead of playing three turns: 1 + 3 gives the 4 gems expected. Use then
	// brings the charge back to 1.
	charging.battle->state.turnCount = 3;
	charging.SetGems("234566");
	ASSERT_TRUE(charging.Use());
	EXPECT_EQ(std::ranges::count(charging.Gems(30), '1'), 4);
	EXPECT_EQ(charging.User().activeSkill->GetCharge(), 1);
}

TEST(ActiveSkills, ComeFromTheirIds) {
	SkillPlay play(0);
	auto& battle = *play.battle;
	for (int id = 0; id < 436; ++id) {
		const auto skill = ActiveSkill::Create(battle, id);
		// An id in this gap gives null without an error, whereas one out of range gives skill 0
		// and sets an error bit.
		EXPECT_EQ(skill == nullptr, id >= 337 && id <= 428) << id;
		if (skill) {
			EXPECT_EQ(skill->id, id);
		}
	}
	EXPECT_EQ(battle.state.errorBits, 0u);
	EXPECT_FALSE(play.User().CanUseSkill());

	for (const int id : {-1, 99999}) {
		battle.state.errorBits = 0;
		EXPECT_EQ(ActiveSkill::Create(battle, id)->id, 0);
		EXPECT_EQ(battle.state.errorBits, 0x80u);
	}
}

TEST(ActiveSkills, CallAnotherInTheUsersPlaceForGood) {
	BattleSetup setup = TestFloor();
	auto& card = *setup.team[0];
	card.activeSkill = {.id = 436};
	card.relief = std::make_shared<MemberCard>(Member(4, 500, 1000));
	Play play(setup);
	ASSERT_TRUE(play.RunUntil([&] { return play.IsMyTurn() && play.battle->rules.skillBlockCount == 0; }));
	ASSERT_TRUE(play.battle->rules.members[0]->UseSkill());
	ASSERT_TRUE(play.WaitForPlayer());

	// Run on the live battle and on the resumed one, so the exchange has to be in the record.
	const auto check = [](const Battle& battle) {
		const auto& member = *battle.rules.members[0];
		EXPECT_EQ(member.stats.element, 4);
		EXPECT_EQ(member.Attack(), 500);
		EXPECT_EQ(member.stats.skillTurnsLeft, 0) << "it comes charged";
		EXPECT_EQ(battle.rules.leaderMember, &member);
		EXPECT_FALSE(battle.team.hasAttribute[1]);
		// The four who stay bring 800 and the newcomer 1000.
		EXPECT_EQ(battle.team.maxHp, 1800);
		EXPECT_EQ(battle.team.hp, 1000) << "nobody is healed by it";
	};
	check(*play.battle);
	setup.battleRecord = play.player.record;
	Play resumed(setup);
	ASSERT_TRUE(resumed.WaitForPlayer());
	check(*resumed.battle);

	// The reference leads to the card that the setup points to, so the setup loses its relief too.
	card.relief.reset();
	EXPECT_THROW(Play{setup}, BattleError) << "it would call nobody";
}
