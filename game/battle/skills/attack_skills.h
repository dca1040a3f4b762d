#pragma once

#include "game/battle/rules/battle.h"
#include "game/battle/rules/rule_table.h"
#include "game/battle/rules/skill.h"

// Strikes one enemy or all of them, with a multiple of the user's attack or with a fixed amount.
class StrikeSkill : public ActiveSkill {
public:
	enum class Targets { One, All };
	enum class Force { OfUser, Fixed };

	StrikeSkill(Battle& battle, const Numbers& n, Targets targets, Force force)
		: ActiveSkill(battle), targets(targets), force(force), amount(n[0]), subtractDefence(n[1]),
		  ignoreAttribute(n.size() > 2 && n[2]) {}
	bool DealsDamage() const override { return true; }
	bool StrikesOne() const override { return targets == Targets::One; }
	void Activate(PlayerMonsterInstance& user) override;

private:
	Targets targets;
	Force force;
	float amount;
	bool subtractDefence, ignoreAttribute;
};

// Strikes again and again, each time the enemy that suffers most.
class AnimatedSkill : public ActiveSkill {
public:
	AnimatedSkill(Battle& battle, const Numbers& numbers) : ActiveSkill(battle), hitCount(int(numbers[0])) {}
	bool DealsDamage() const override { return true; }
	void Activate(PlayerMonsterInstance& user) override;

private:
	Coroutine Strike(PlayerMonsterInstance& user);

	int hitCount;
};

// Pays with the team's hit points and strikes every enemy.
class ThresholdSkill : public ActiveSkill {
public:
	ThresholdSkill(Battle& battle, const Numbers& numbers)
		: ActiveSkill(battle), costRatio(numbers[0]), factor(numbers[1]), measure(Measure(int(numbers[2]))),
		  subtractDefence(numbers[3]), ignoreAttribute(numbers[4]) {}
	bool CanUse() const override;
	Obstacle GetObstacle() const override { return Obstacle::NoStrength; }
	bool DealsDamage() const override { return true; }
	void Activate(PlayerMonsterInstance& user) override;

private:
	enum class Measure { TeamHp, CasterAttack, EnemyHp }; // what is left of it; the damage is a multiple
	Coroutine Strike(PlayerMonsterInstance& user);
	void FixDamage(EnemyHit&);

	float costRatio; // below 0: costs nothing
	float factor;
	Measure measure;
	bool subtractDefence, ignoreAttribute;
};

// Takes a share of every enemy's hit points, whatever its defence.
class PulseStrikeSkill : public ActiveSkill {
public:
	PulseStrikeSkill(Battle& battle, const Numbers& numbers) : ActiveSkill(battle), share(numbers[0]) {}
	bool DealsDamage() const override { return true; }
	void Activate(PlayerMonsterInstance& user) override;

private:
	float share;
};

// Strikes one enemy after the other, the harder the healthier the team is.
class HealthRatioStrikeSkill : public ActiveSkill {
public:
	HealthRatioStrikeSkill(Battle& battle, const Numbers& numbers)
		: ActiveSkill(battle), most(numbers[0]), element(int(numbers[1])) {}
	bool DealsDamage() const override { return true; }
	void Activate(PlayerMonsterInstance& user) override;

private:
	float most;
	int element;
};
