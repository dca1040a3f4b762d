#pragma once

#include "game/battle/rules/battle_rule.h"

#include <string>

// A lasting effect of a skill. It works while it is attached, and wears off.
class Status : public BattleRule {
public:
	using BattleRule::BattleRule;

	// Once a turn. True: it has just ended by itself, drop it.
	virtual bool CountDown();
	virtual void End() { StopListening(); }
	// As the skill that made it, and what has changed since.
	void Save(WordWriter&) const;
	// The turns left, empty when there is no telling number.
	std::string GetCountText() const;

	int turns = 0;
	int iconId = 0;
	int kind = 0;    // a second effect of this kind is refused
	int skillId = 0; // the skill that made it, and who used that
	PlayerMonsterInstance* user = nullptr;

protected:
	static constexpr int endless = 9999999; // turns

	// None for words that no skill's status has written.
	static std::shared_ptr<Status> Restore(Battle&, WordReader&);
	// Beside the turns.
	virtual void SaveState(WordWriter&) const {}
	virtual void LoadState(WordReader&) {}

	bool restored = false; // its beginning is past: what that did to an enemy's numbers is done
};

// On the battle as a whole: an entry of one of the two panels.
class CountdownStatus : public Status {
public:
	using Status::Status;

	// None for an effect that its attribute brings back by itself. The caller attaches it.
	static std::shared_ptr<CountdownStatus> Restore(Battle&, WordReader&);

	virtual void Attach() = 0;
	// After the team's attack, before the enemies move; they wait for the longest time asked for.
	virtual void OnAttackEnd(float& /*wait*/) {}
	// What it takes from the team then.
	virtual float HarmEachTurn() const { return 0; }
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
	// Whether the skill gives it to this enemy.
	virtual bool Affects(const EnemyInstance&) const { return true; }
};
