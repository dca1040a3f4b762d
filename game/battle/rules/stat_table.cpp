/*
 * Turns a member's card into its starting numbers in battle, with the active skill uncharged.
 */
#include "game/battle/rules/stat_table.h"

#include <algorithm>
#include <cstdint>

int ChargeTurns(const SkillRecord& skill) {
	// Base 10 at level 4 gives 7 turns; at level 8 a minimum of 5 replaces 3. 64 bits prevent
	// overflow.
	const std::int64_t turns = std::int64_t{skill.baseTurns} - skill.level + 1;
	return static_cast<int>(std::max<std::int64_t>(turns, skill.minTurns));
}

StatTable::StatTable(const MemberCard& card)
	: monsterId(card.monsterId), level(card.level), element(card.element), type(card.type),
	  leaderSkillId(card.leaderSkillId), baseAttack(card.attack), baseRecovery(card.recovery),
	  baseHp(card.hp), hp(card.hp), recovery(card.recovery), attack(card.attack),
	  skillTurns(ChargeTurns(card.activeSkill)), skillTurnsLeft(skillTurns) {}
