#pragma once

#include "game/battle/rules/battle_setup.h"

// Turns until a skill is charged.
int ChargeTurns(const SkillRecord&);

// The numbers of one member in battle.
class StatTable {
public:
	explicit StatTable(const MemberCard&);

	int monsterId, level;
	int element;
	int type; // of monster, 1 to 8
	int leaderSkillId;
	float baseAttack, baseRecovery, baseHp;
	float hp, recovery;
	float attack; // before others lend it theirs
	float recoveryFactor = 1, hpFactor = 1;
	int skillTurns;         // full charge of the active skill
	int skillTurnsLeft;     // 0: ready
	float attackTarget = 0; // what it has gathered for this turn's attack
};
