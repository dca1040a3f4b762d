#include "game/battle/rules/stat_table.h"

#include <algorithm>

int ChargeTurns(const SkillRecord& skill) {
	return std::max(skill.baseTurns - skill.level + 1, skill.minTurns);
}

StatTable::StatTable(const MemberCard& card)
	: monsterId(card.monsterId), level(card.level), element(card.element), type(card.type),
	  leaderSkillId(card.leaderSkillId), baseAttack(card.attack), baseRecovery(card.recovery),
	  baseHp(card.hp), hp(card.hp), recovery(card.recovery), attack(card.attack),
	  skillTurns(ChargeTurns(card.activeSkill)), skillTurnsLeft(skillTurns) {}
