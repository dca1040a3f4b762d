#pragma once

#include "game/battle/rules/battle_rule.h"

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

	// What the player must do in a move to hurt the enemy; nothing at all for most.
	struct Demand {
		int combos = 0;
		std::vector<int> elements; // to be cleared still
		std::vector<int> cells;    // of the board
	};
	virtual Demand GetDemand() const { return {}; }
};
