/*
 * Fills an enemy's battle numbers from its unit, starting at full hit points, and draws its first
 * countdown.
 */
#include "game/battle/rules/stat_block.h"

#include "game/battle/rules/battle_random.h"

#include <algorithm>

// Keeps the + 2 below from overflowing.
static constexpr int longestInterval = 1'000'000;

StatBlock::StatBlock(const EnemyUnit& unit, int slot, BattleRandom& random)
	: unit(&unit), slot(slot), maxHp(unit.maxHp), hp(unit.maxHp), element(unit.element),
	  originalElement(unit.element), attack(unit.attack), defence(unit.defence),
	  attackInterval(std::min(unit.attackInterval, longestInterval)), turnsToAttack(attackInterval),
	  hasSecondForm(unit.secondForm != nullptr) {
	if (unit.actsAtOnce) return;
	// An interval of 3 passes the bounds 2 and 5, so enemies don't all strike together.
	turnsToAttack =
		random.NextRandomInt((attackInterval + 1) / 2, attackInterval + 2, BattleRandom::Countdowns);
}
