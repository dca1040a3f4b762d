#pragma once

#include "game/battle/skills/battle_rule.h"

// A special rule of one enemy.
class EnemyAttribute : public BattleRule {
public:
	using BattleRule::BattleRule;

	// When an attribute meets its enemy: its wave begins, the wave is rebuilt from a snapshot, all skills
	// are made anew, or the enemy has taken its second form.
	enum class AttachReason { Start, Resume, Rebuild, FormChange };

	// None for 0, nor for an id outside the table, which also sets an error bit.
	static std::shared_ptr<EnemyAttribute> Create(Battle&, int id);

	virtual void Attach(EnemyInstance&, AttachReason) = 0;

	virtual void SaveState(WordWriter&) const {}
	// After Attach, and only if something was saved.
	virtual void LoadState(WordReader&) {}
	// Instead of Attach, for an enemy that had fallen before the snapshot.
	virtual void OnDefeatedAtResume() {}
};
