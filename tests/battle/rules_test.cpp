/*
 * Single rules of a battle are checked with numbers small enough to work out by hand: element
 * advantage, charging and damage, choice of targets, hit points, holds, combined skills and
 * resuming. Most tests start from Duel, change a few fields, run the battle briefly and then call
 * its rules directly instead of playing gems. Tests about resuming put a player's record into the
 * same setup and build a second battle from it. Small observers count what a view would be told.
 */
#include "game/battle/rules/rule_table.h"
#include "platform/log.h"
#include "tests/battle/battle_play.h"

#include <gmock/gmock.h>

namespace {

// Member A: element 1, attack 100. B: element 2, attack 200. Recovery 50. One enemy of element 2.
BattleSetup Duel() {
	BattleSetup setup;
	setup.team = {Member(1, 100, 500, 20), Member(2, 200, 500, 30)};
	setup.waves = {{Enemy(2, 1000, 300, 50, 99)}};
	return setup;
}

Hit AttackOf(const PlayerMonsterInstance& member) {
	// Takes the charged attack, so it makes sense only after the charging calls.
	return {.amount = member.stats.attackTarget, .element = member.stats.element};
}

} // namespace

TEST(BattleRules, ElementsBeatEachOther) {
	struct Case {
		int attacker, defender;
		float damage;
	};
	// 1 beats 2, 2 beats 3 and 3 beats 1, while 4 and 5 beat each other. An advantage gives half
	// as much again, and only 2 on 1 is listed here with half the damage.
	for (const auto& [attacker, defender, damage] :
		std::vector<Case>{{1, 2, 150}, {2, 1, 50}, {2, 3, 150}, {3, 1, 150}, {4, 5, 150}, {5, 4, 150},
			{1, 4, 100}, {0, 3, 100}, {1, 1, 100}, {6, 6, 100}, {0, 0, 100}}) {
		EXPECT_EQ(Element::ApplyAdvantage(100, attacker, defender), damage) << attacker << " on " << defender;
	}
	EXPECT_EQ(Element::GetBeatingElement(1), 3);
	EXPECT_EQ(Element::GetBeatenElement(6), 6);
	// An element outside the known ones gives 0, whereas 6 is its own counterpart.
	EXPECT_EQ(Element::GetBeatenElement(7), 0);
	EXPECT_EQ(Element::GetBeatingElement(-1), 0);
}

// From cleared gems to what the enemy and the team lose.
TEST(BattleRules, TurnAddsUp) {
	Play play(Duel());
	ASSERT_TRUE(play.WaitForPlayer());
	auto& rules = play.battle->rules;
	auto& a = *rules.members[0];
	auto& b = *rules.members[1];
	auto& enemy = *rules.enemies[0];

	rules.ChargeFromMatch(4, 1, 1, {}, false, 1, 0);
	rules.ChargeFromMatch(3, 0, 2, {}, false, 1, 0);
	rules.ChargeFromMatch(3, 0, 6, {}, false, 1, 0);
	EXPECT_FLOAT_EQ(a.stats.attackTarget, 140);
	EXPECT_FLOAT_EQ(b.stats.attackTarget, 200);
	EXPECT_FLOAT_EQ(rules.turnRecovery, 50);

	// Two bonus steps make one and a half times of everything charged: 140 becomes 210, 200
	// becomes 300 and recovery 50 becomes 75.
	play.battle->board.bonusSteps = 2;
	rules.FinishCombo();
	EXPECT_FLOAT_EQ(a.stats.attackTarget, 210);
	EXPECT_FLOAT_EQ(b.stats.attackTarget, 300);
	EXPECT_FLOAT_EQ(rules.turnRecovery, 75);

	// Shown is 210 - 50 = 160, before the advantage. Real is 210 * 1.5 - 50 = 265, so the defence
	// comes off after the factor.
	const auto damage = enemy.ComputeHit(AttackOf(a), true);
	EXPECT_FLOAT_EQ(damage.shown, 160);
	EXPECT_FLOAT_EQ(damage.real, 265);
	EXPECT_FLOAT_EQ(enemy.TakeHit(AttackOf(a)), 265);
	// The same element has no advantage: 300 - 50 = 250, which leaves 1000 - 265 - 250 = 485.
	EXPECT_FLOAT_EQ(enemy.TakeHit(AttackOf(b)), 250);
	EXPECT_FLOAT_EQ(enemy.stats.hp, 485);

	// Listeners may change the damage before the team loses it: 300 * 0.7 = 210.
	const auto guard =
		play.battle->events.teamHitIncoming.Connect([](TeamHitIncoming& hit) { hit.damage *= 0.7f; });
	const float before = play.battle->team.hp;
	rules.HitTeam(-enemy.stats.attack, &enemy, 2, true);
	EXPECT_FLOAT_EQ(before - play.battle->team.hp, 210);

	// A level above the first saves one turn: 10 - 2 = 8. Level 9 would come to 2 and is held at
	// the minimum of 5.
	EXPECT_EQ(ChargeTurns({.level = 3, .baseTurns = 10, .minTurns = 5}), 8);
	EXPECT_EQ(ChargeTurns({.level = 9, .baseTurns = 10, .minTurns = 5}), 5);
}

TEST(BattleRules, WeakHitsCostOneOrNothing) {
	Play play(Duel());
	play.Run(0.1f);
	auto& enemy = *play.battle->rules.enemies[0];
	// 30 is less than the defence of 50, so the hit costs one point unless zero is allowed. The
	// third hit skips both the defence and the advantage, which would have made it 45.
	EXPECT_EQ(enemy.TakeHit({.amount = 30}), 1);
	EXPECT_EQ(enemy.TakeHit({.amount = 30, .allowZero = true}), 0);
	EXPECT_EQ(
		enemy.TakeHit({.amount = 30, .element = 1, .subtractDefence = false, .ignoreAttribute = true}), 30);
	enemy.diesInOneHit = true;
	const float hp = enemy.stats.hp;
	// The hit takes one point more than is left, so the enemy ends at -1 and counts as defeated.
	EXPECT_EQ(enemy.TakeHit({.amount = 1}), hp + 1);
	EXPECT_TRUE(enemy.defeatPending);
	enemy.Heal(100);
	EXPECT_LT(enemy.stats.hp, 0) << "the fallen can't be healed";
}

TEST(BattleRules, AttackersShareTheEnemies) {
	BattleSetup setup = Duel();
	setup.waves = {{Enemy(4, 1000, 1, 0, 9), Enemy(4, 100, 1, 0, 9), Enemy(4, 400, 1, 0, 9)}};
	Play play(setup);
	play.Run(0.1f);
	auto& rules = play.battle->rules;
	const Hit hit{.amount = 120};
	// 120 is enough only for the enemy with 100. Of the others, 120 is 30 percent of 400 but 12
	// percent of 1000, so the third is next.
	EXPECT_EQ(rules.DamageBestTarget(hit), rules.enemies[1]) << "whom it ends";
	EXPECT_EQ(rules.DamageBestTarget(hit), rules.enemies[2]) << "who loses the larger share";
	rules.AddLock(*rules.enemies[1]);
	EXPECT_EQ(rules.DamageTarget(hit), rules.enemies[2]) << "the picked one is spoken for";
	// With nothing shown as left on anyone, the choice falls back to the last enemy instead of to
	// none.
	for (auto* enemy : rules.enemies) enemy->shownHitPoints = 0;
	EXPECT_EQ(rules.DamageBestTarget(hit), rules.enemies[2]) << "the last one, when all are";
	// When the real hit points are gone too there is no target, and such a hit must not leave the
	// battle busy.
	for (auto* enemy : rules.enemies) enemy->stats.hp = 0;
	EXPECT_EQ(rules.DamageBestTarget(hit), nullptr);
	EXPECT_EQ(rules.HitTarget(hit), 0);
	EXPECT_EQ(rules.busyCount, 0);
	rules.enemies[0]->stats.hp = 50;
	// Writing the snapshot sets the shown hit points back to the real ones.
	play.battle->state.WriteSnapshotNow();
	EXPECT_EQ(rules.enemies[0]->shownHitPoints, 50) << "nobody stays spoken for after the action";
}

TEST(BattleRules, PickedEnemyIsStruckUntilItFalls) {
	BattleSetup setup = Duel();
	setup.waves = {{Enemy(4, 1000, 1, 0, 9), Enemy(4, 100, 1, 0, 9)}};
	Play play(setup);
	play.Run(0.1f);
	auto& rules = play.battle->rules;
	auto& first = *rules.enemies[0];
	auto& second = *rules.enemies[1];
	rules.PressEnemy(first);
	// Pressing another enemy moves the mark, pressing the marked one takes it away.
	rules.PressEnemy(second);
	EXPECT_EQ(rules.targetEnemy, &second);
	rules.PressEnemy(second);
	EXPECT_EQ(rules.targetEnemy, nullptr);
	rules.PressEnemy(second);
	second.TakeHit({.amount = 500});
	EXPECT_EQ(rules.targetEnemy, nullptr);
	rules.PressEnemy(second);
	EXPECT_EQ(rules.targetEnemy, nullptr) << "it has fallen";
}

TEST(BattleRules, TeamHitPointsStayInRange) {
	Play play(Duel());
	play.Run(0.1f);
	auto& rules = play.battle->rules;
	auto& team = play.battle->team;
	EXPECT_EQ(team.maxHp, 1000);
	rules.ChangeTeamHp(50, false);
	EXPECT_EQ(team.hp, 1000);
	// 0.4 would be left, which is raised to 1, so a fraction never shows as a living team with
	// nothing.
	rules.ChangeTeamHp(-999.6f, false);
	EXPECT_EQ(team.hp, 1) << "alive is at least one point";
	// 500 * 2 + 500 = 1500. The higher maximum doesn't heal: the team keeps its one point.
	rules.members[0]->stats.hpFactor = 2;
	team.RefreshHp();
	EXPECT_EQ(team.maxHp, 1500);
	EXPECT_EQ(team.hp, 1);
	team.dodgeChance = 1;
	rules.HitTeam(-100, nullptr, 1, false);
	EXPECT_EQ(team.hp, 1);
	// Dodging applies to HitTeam only, so this loss counts even with a chance of 1.
	rules.ChangeTeamHp(-1, false);
	rules.ChangeTeamHp(500, false);
	EXPECT_EQ(team.hp, 0) << "healing doesn't bring it back";
}

TEST(BattleHold, GivesBackWhatItTookOnce) {
	Play play(TestFloor());
	ASSERT_TRUE(play.WaitForPlayer());
	auto& battle = *play.battle;

	// A full hold raises both the stage's lock count and the rules' busy count, and giving it back
	// lowers both. A second release must do nothing, or the counts would fall below zero.
	auto hold = battle.TakeHold();
	EXPECT_EQ(battle.stage.lockCount, 1);
	battle.board.actionPending = true;
	hold.Release();
	hold.Release();
	EXPECT_EQ(battle.stage.lockCount, 0);
	EXPECT_EQ(battle.rules.busyCount, 0);

	{
		const auto turnHold = battle.TakeHold();
		EXPECT_EQ(battle.rules.busyCount, 1);
	}
	EXPECT_EQ(battle.rules.busyCount, 0);

	// The reset clears the count while the old hold still exists. Its later release must not take
	// away the lock of the recent one.
	auto old = battle.TakeInputHold();
	battle.stage.ResetInputLock();
	const auto recent = battle.TakeInputHold();
	old.Release();
	EXPECT_EQ(battle.stage.lockCount, 1) << "what was reset is gone already";
}

TEST(BattleRules, CombinedSkillTakesTheForemostReadyMembers) {
	BattleSetup setup = Duel();
	setup.team = {Member(1), Member(2), Member(2), Member(3)};
	setup.combineSkills = {{.skillId = 5, .monsterIds = {11, 12}}, {.skillId = 6, .monsterIds = {11, 99}}};
	Play play(setup);
	auto& rules = play.battle->rules;
	auto& asking = *rules.members[0];
	EXPECT_FALSE(asking.ChooseCombineSkill()) << "nobody is ready";
	// Only the partner is charged here: the one who asks needs no full charge of its own. Once
	// both partners are ready, the one further ahead in the team is taken.
	rules.members[2]->FillCharge();
	ASSERT_TRUE(asking.ChooseCombineSkill());
	EXPECT_THAT(asking.combineMembers, testing::ElementsAre(&asking, rules.members[2].get()));
	rules.members[1]->FillCharge();
	ASSERT_TRUE(asking.ChooseCombineSkill());
	EXPECT_THAT(asking.combineMembers, testing::ElementsAre(&asking, rules.members[1].get()));
	EXPECT_FALSE(rules.members[3]->ChooseCombineSkill());
}

TEST(BattleRules, WhatAnEnemyLeavesSurvivesAResume) {
	BattleSetup setup = Duel();
	// The second enemy keeps the wave going after the first has fallen, so what it left is still
	// lying there when the record is taken.
	setup.waves[0].push_back(Enemy(4, 1000, 1, 0, 99));
	auto& unit = setup.waves[0][0];
	unit.coins = 130;
	unit.drop = {.kind = Drop::Card};
	Play play(setup);
	ASSERT_TRUE(play.WaitForPlayer());
	play.battle->rules.HitTarget({.amount = 5000, .element = 1});
	play.Run(4);

	setup.battleRecord = play.player.record;
	Play resumed(setup);
	resumed.Run(1);
	for (const auto* battle : {play.battle.get(), resumed.battle.get()}) {
		EXPECT_EQ(battle->rules.coinTotal, 130);
		ASSERT_EQ(battle->rules.fieldObjects.size(), 1u);
		EXPECT_EQ(battle->rules.fieldObjects[0].drop.kind, Drop::Card);
	}
}

TEST(BattleRules, LossesAreSeenAndHitsThatComeToNothingAreNot) {
	struct Eye : BattleObserver {
		void TeamHit(float damage, const EnemyInstance*, int) override { losses.push_back(damage); }
		std::vector<float> losses;
	} eye;
	auto setup = TestFloor();
	setup.waves[0][0].attributeId = 113; // leaves the team one hit point
	Play play(setup, &eye);
	ASSERT_TRUE(play.RunUntil([&] { return play.battle->team.hp == 1; }));
	// A hit of nothing must not be reported, so the only loss seen is the one from 1000 to 1.
	play.battle->rules.HitTeam(0, nullptr, 0, false);
	EXPECT_EQ(eye.losses, std::vector{-999.f});
}

// Its last enemy had just fallen: the next wave stands there at once.
TEST(BattleRules, AFinishedWaveNeedsNoWalkAfterAResume) {
	struct Eye : BattleObserver {
		void WaveAdvancing(bool, float) override { ++walks; }
		int walks = 0;
	} eye;
	auto setup = TestFloor();
	setup.waves[0][0].drop = {Drop::Card, 28, 1};
	Play play(setup);
	ASSERT_TRUE(play.WaitForPlayer());
	play.battle->rules.HitAllEnemies({.amount = 1e6f});
	const auto& enemies = play.battle->rules.enemies;
	ASSERT_TRUE(play.RunUntil([&] { return std::ranges::all_of(enemies, &EnemyInstance::hasFallen); }));
	// Long enough for the fall to be recorded, but the next wave isn't there yet.
	play.Run(0.2f);

	setup.battleRecord = play.player.record;
	Play resumed(setup, &eye);
	// What the fallen enemy left counts as found only when the battle moves on to the next wave,
	// not at the resume itself.
	EXPECT_TRUE(resumed.battle->rules.found.empty());
	ASSERT_TRUE(resumed.RunUntil([&] { return resumed.player.waveIndex == 2; }));
	EXPECT_EQ(eye.walks, 0);
	ASSERT_EQ(resumed.battle->rules.found.size(), 1u);
	EXPECT_EQ(resumed.battle->rules.found[0].item, 28);

	// This record is from after the move, so the card is there as soon as the battle is built, and
	// only once.
	setup.battleRecord = resumed.player.record;
	EXPECT_EQ(Play(setup).battle->rules.found.size(), 1u) << "told from the snapshot";
}

TEST(BattleRules, RowsThatAreTooShortAreErrors) {
	const Numbers row{3, 0.5f};
	EXPECT_EQ(row[1], 0.5f);
	EXPECT_THROW(row[2], std::out_of_range);
}

TEST(BattleRules, UnknownIdsAreNamedOnce) {
	std::vector<std::string> lines;
	SetLogListener([&](std::string_view line) { lines.emplace_back(line); });
	Play(Duel()).Run(0.1f);
	EXPECT_TRUE(lines.empty());

	auto setup = Duel();
	setup.team[0]->leaderSkillId = 9999;
	setup.team[1]->activeSkill.id = 400;
	setup.partySkills.push_back({.id = 31});
	setup.waves[0][0].attributeId = 999;
	Play(setup).Run(0.1f);
	// The listener refers to the local lines, so it has to be removed before they go out of scope.
	SetLogListener({});
	// All four unknown ids are gathered into one line, in the order leader skill, skill, party
	// skill, attribute.
	ASSERT_EQ(lines.size(), 1u);
	EXPECT_THAT(lines[0], testing::EndsWith("leader skill 9999 of monster 11, skill 400 of monster 12, "
											"party skill 31, attribute 999 of monster 102"));
}
