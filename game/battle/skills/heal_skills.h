#pragma once

#include "game/battle/rules/battle.h"
#include "game/battle/rules/rule_table.h"
#include "game/battle/rules/skill.h"

class HealSkill : public ActiveSkill {
public:
	using ActiveSkill::ActiveSkill;
	// Not when nobody would see the difference.
	bool CanUse() const override { return int(battle.team.hp) != int(battle.team.maxHp); }
	Obstacle GetObstacle() const override { return Obstacle::NoWounds; }

protected:
	void Heal(float amount);

private:
	Coroutine HealLater(float amount);
};

// Heals a multiple of the user's recovery, or everything.
class TeamHealSkill : public HealSkill {
public:
	TeamHealSkill(Battle& battle, const Numbers& numbers) : HealSkill(battle), factor(numbers[0]) {}
	void Activate(PlayerMonsterInstance& user) override;

private:
	float factor;
};

// Heals a fixed amount.
class RecoverySkill : public HealSkill {
public:
	RecoverySkill(Battle& battle, const Numbers& numbers) : HealSkill(battle), amount(numbers[0]) {}
	void Activate(PlayerMonsterInstance&) override { Heal(amount); }

private:
	float amount;
};
