#pragma once

#include "engine/signal.h"
#include "game/battle/rules/battle_setup.h"

class PlayerMonsterInstance;

// Turns until a skill is charged.
int ChargeTurns(const SkillRecord&);

// The numbers of one member in battle.
class StatTable {
public:
	StatTable(PlayerMonsterInstance& owner, const MemberCard&);

	float Attack() const { return attack; }
	// Whoever listens to attackChanging may change the new value before it counts.
	void SetAttack(float value);
	Signal<PlayerMonsterInstance&, float&> attackChanging;
	// As it was saved, past all who listen.
	void RestoreAttack(float value) { attack = value; }

	PlayerMonsterInstance& owner;
	int monsterId, level;
	int element;
	int type; // of monster, 1 to 8
	int leaderSkillId;
	float baseAttack, baseRecovery, baseHp;
	float hp, recovery;
	float recoveryFactor = 1, hpFactor = 1;
	int skillTurns;         // full charge of the active skill
	int skillTurnsLeft;     // 0: ready
	float attackTarget = 0; // what it has gathered for this turn's attack

private:
	float attack;
};
