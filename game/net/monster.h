#pragma once

#include "game/data/master.h"
#include "game/data/requests/floors.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

class Card;

// An active skill at some level.
struct NormalSkill : master::Skill {
	int level = 1;

	NormalSkill() = default;
	explicit NormalSkill(int id, int level = 1); // all numbers 0 when the tables lack it

	std::string Name() const;
	std::string Description() const;
	std::string GetDescription(int charge) const; // and how much it would do now; -1: doesn't depend on it
	std::string LevelText() const;
	int Cooldown() const; // turns
};

struct LeaderSkillRef {
	int id = 0;

	std::string Name() const;
	std::string Description() const;
};

struct TeamSkill : master::TeamSkill {
	// Set when it applies to a team: the monsters that meet its condition.
	std::vector<int> memberIds;
	int count = 0;

	std::string Name() const;
	std::string Description() const;
	bool Apply(const std::vector<std::shared_ptr<Card>>& cards); // false: too few meet the condition
};

// A kind of monster as the tables describe it.
class Monster : public master::Monster {
public:
	Monster() = default;
	explicit Monster(int id); // monster 1 when the tables lack it

	std::string Name() const;
	std::string RacialTypeText() const;
	LeaderSkillRef LeaderSkill() const { return {leaderSkillId}; }
	NormalSkill ActiveSkill() const { return NormalSkill(activeSkillId); }
};

// What an enemy leaves behind.
struct DropEntry {
	GameJSON::DropKind kind = GameJSON::DropKind::None;
	std::shared_ptr<Card> card;
	int amount = 0, count = 0;

	DropEntry() = default;
	explicit DropEntry(const GameJSON::DropRecord& record);
};

// An enemy: a monster at a level, with numbers of its own where the server sets some.
class LevelScaledUnit : public Monster {
public:
	int level = 1;
	int attribute = 0; // enemy attribute, 0 none
	int pays = 0;      // the coins of this monster; 0: its own
	GameJSON::UnitOverride over;
	std::shared_ptr<LevelScaledUnit> next; // takes its place when it is beaten
	std::optional<DropEntry> drop;

	LevelScaledUnit(int monster, int level) : Monster(monster), level(level) {}
	explicit LevelScaledUnit(const GameJSON::UnitRecord& record);

	int HitPoints() const { return over.hp >= 0 ? over.hp : enemyHp.At(level); }
	int Attack() const { return over.attack >= 0 ? over.attack : enemyAttack.At(level); }
	int Defence() const { return over.defence >= 0 ? over.defence : enemyDefence; }
	int AttackInterval() const { return over.turns >= 0 ? over.turns : attackInterval; }
	int Coins() const {
		return over.coins >= 0 ? over.coins : (pays != 0 ? Monster(pays).coins : coins).At(level);
	}
};

struct Wave {
	std::vector<LevelScaledUnit> units;
};
