#include "platform/platform.h"
#include "server/world.h"
#include "tests/battle/battle_play.h"

#include <gtest/gtest.h>

namespace {

const GameWorld& World() {
	static const GameWorld world(ResourceFolder() / "data");
	return world;
}

struct Fighter {
	int monster, level;
};

MemberCard ToMember(Fighter fighter) {
	const master::Monster& monster = World().monsters.at(fighter.monster);
	MemberCard card = Member(monster.element, monster.StatAt(monster.attack, fighter.level),
		monster.StatAt(monster.hp, fighter.level), monster.StatAt(monster.recovery, fighter.level));
	card.monsterId = monster.id;
	card.type = monster.racialType;
	card.leaderSkillId = monster.leaderSkillId;
	const master::Skill& skill = World().skills.at(monster.activeSkillId);
	card.activeSkill = {skill.id, 1, skill.baseCooldown, skill.minCooldown};
	return card;
}

EnemyUnit ToEnemy(const GameJSON::UnitRecord& unit) {
	const master::Monster& monster = World().monsters.at(unit.monster);
	const GameJSON::UnitOverride over = unit.over.value_or(GameJSON::UnitOverride());
	const auto either = [](int own, int usual) { return own >= 0 ? own : usual; };
	EnemyUnit enemy = Enemy(monster.element, either(over.hp, monster.enemyHp.At(unit.level)),
		either(over.attack, monster.enemyAttack.At(unit.level)), either(over.defence, monster.enemyDefence),
		either(over.turns, monster.attackInterval));
	enemy.attributeId = unit.attribute;
	return enemy;
}

// Victories out of ten, by somebody who looks at so many moves before he makes the best of them.
int CountVictories(int floor, const std::vector<Fighter>& team, int movesSeen) {
	int victories = 0;
	for (int seed = 1; seed <= 10; ++seed) {
		BattleSetup setup;
		setup.seed = seed;
		for (const Fighter fighter : team) setup.team.push_back(ToMember(fighter));
		setup.helper = setup.team.front();
		setup.turnLimit = World().floors.at(floor).turnLimit;
		for (const WavePlan& wave : World().waves.at(floor)) {
			auto& units = setup.waves.emplace_back();
			for (const EnemyPlan& enemy : wave) units.push_back(ToEnemy(enemy.unit));
		}

		Play play(std::move(setup));
		Random random(seed);
		for (int turns = 0; turns < 100 && !play.player.result && !play.player.offer;) {
			if (play.IsMyTurn()) {
				++turns;
				for (const auto& member : play.battle->rules.members)
					if (play.IsMyTurn()) member->UseSkill();
				play.WaitForPlayer();
				if (play.IsMyTurn()) play.Drag(GoodWalk(play.battle->board, random, movesSeen));
			}
			play.Step();
		}
		victories += play.player.result && play.player.result->cleared;
	}
	return victories;
}

} // namespace

TEST(Data, WelcomesBeginnersAndAsksForMoreLater) {
	const std::vector<Fighter> beginner{{1, 5}, {4, 1}, {7, 1}, {10, 1}, {13, 1}};
	const std::vector<Fighter> advanced{{2, 25}, {5, 22}, {8, 22}, {11, 22}, {14, 22}};
	const std::vector<Fighter> strong{{3, 30}, {6, 25}, {8, 38}, {11, 38}, {14, 38}};
	constexpr int careless = 3, attentive = 40;

	for (const int floor : {101, 102, 103}) EXPECT_EQ(CountVictories(floor, beginner, careless), 10) << floor;
	EXPECT_GE(CountVictories(110, beginner, attentive), 8);
	EXPECT_LE(CountVictories(210, beginner, attentive), 1) << "from here on monsters must have grown";
	EXPECT_GE(CountVictories(210, advanced, attentive), 6);
	EXPECT_LE(CountVictories(310, advanced, attentive), 4);
	EXPECT_GE(CountVictories(310, strong, attentive), 7);
}
