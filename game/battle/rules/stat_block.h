/*
 * Holds the changing numbers of one enemy beside a plain pointer to its unit, which must outlive
 * them.
 */
#pragma once

#include "game/battle/rules/battle_setup.h"

class BattleRandom;
class EnemyAttribute;

// The numbers of one enemy.
class StatBlock {
public:
	StatBlock() = default;
	StatBlock(const EnemyUnit&, int slot, BattleRandom&);

	// 0 to 1.
	float HpRatio() const { return hp > 0 ? hp / maxHp : 0; }

	const EnemyUnit* unit = nullptr;
	int slot = 0; // place in its wave
	float maxHp = 0, hp = 0;
	int element = 0, originalElement = 0;
	float attack = 0, defence = 0;
	// Keep this order: the constructor copies attackInterval into turnsToAttack.
	int attackInterval = 1, turnsToAttack = 1;
	bool hasSecondForm = false;
	std::shared_ptr<EnemyAttribute> attribute;
};
