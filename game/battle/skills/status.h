#pragma once

#include "game/battle/skills/battle_rule.h"

#include <string>

// A lasting effect that wears off.
class Status : public BattleRule {
public:
	using BattleRule::BattleRule;

	// Once a turn. True: it has just ended by itself, drop it.
	virtual bool CountDown();
	virtual void End() {}
	// The first number tells the kind, so that Restore can build it again.
	virtual void Save(WordWriter&) const = 0;
	// The turns left, empty when there is no telling number.
	std::string GetCountText() const;

	int turns = 0;
	int iconId = 0;
	int skillId = 0; // the skill that made it
	int kind = 0;    // a second effect of this kind is refused
};

// On the battle as a whole: an entry of one of the two panels.
class CountdownStatus : public Status {
public:
	using Status::Status;

	// Throws for words that no such status has written. The caller attaches it.
	static std::shared_ptr<CountdownStatus> Restore(Battle&, WordReader&);

	virtual void Attach() = 0;
	// After the team's attack, before the enemies move; they wait for the longest time asked for.
	virtual void OnAttackEnd(float& /*wait*/) {}
};

// On one enemy.
class EnemyStatus : public Status {
public:
	using Status::Status;

	static std::shared_ptr<EnemyStatus> Restore(Battle&, WordReader&);

	virtual void Attach(EnemyInstance&) = 0;
	// After it is shown, and again when something else has changed the enemy's looks.
	virtual void Reapply(EnemyInstance&) {}
	virtual void OnAttackEnd(EnemyInstance&, float& /*wait*/) {}
	virtual std::shared_ptr<EnemyStatus> Clone() const = 0;
};
