#pragma once

#include "game/battle/rules/battle_rule.h"
#include "game/battle/rules/battle_signs.h"

// A special rule of one enemy.
class EnemyAttribute : public BattleRule {
public:
	using BattleRule::BattleRule;

	// When an attribute meets its enemy: its wave begins or is rebuilt from a snapshot, or the enemy stands
	// again, in its second form or after it had only hidden.
	enum class AttachReason { Start, Resume, Return };

	// None for 0, nor for an id outside the table, which also sets an error bit.
	static std::shared_ptr<EnemyAttribute> Create(Battle&, int id);
	static bool Exists(int id);

	virtual void Attach(EnemyInstance&, AttachReason) = 0;

	virtual void SaveState(WordWriter&) const {}
	// After Attach, and only if something was saved.
	virtual void LoadState(WordReader&) {}

	// Nothing for most.
	virtual EnemyDemand GetDemand() const { return {}; }
	virtual EnemyBonds GetBonds() const { return {}; }
	virtual EnemyTerms GetTerms() const { return {}; }
	// When its turn comes, as far as it is known before.
	virtual int CountAttacks() const { return 1; }
	// What the enemy fears, given what beats its element: none where the rule counts for more.
	virtual int GetWeakness(int beating) const { return beating; }
};
