#pragma once

#include "game/battle/rules/battle_rule.h"

class Status;

class SkillBase : public BattleRule {
public:
	using BattleRule::BattleRule;

	virtual void SaveState(WordWriter&) const {}
	virtual void LoadState(WordReader&) {}

	int id = 0;
};

// The skill that a member uses when it is charged.
class ActiveSkill : public SkillBase {
public:
	using SkillBase::SkillBase;

	// None for an id that names no skill. An id outside the table counts as 0 and sets an error bit.
	static std::shared_ptr<ActiveSkill> Create(Battle&, int id);
	static bool Exists(int id);
	// The monster that the skill calls in its user's place; 0: none.
	static int GetRelief(int id);

	virtual bool CanUse() const { return true; }
	// Why it can't. Most skills change gems.
	enum class Obstacle { NoGems, NoWounds, NoStrength, SameEffect, Other };
	virtual Obstacle GetObstacle() const { return Obstacle::NoGems; }
	// It can never be used.
	virtual bool IsLocked() const { return false; }
	// At once, and not only while it lasts.
	virtual bool DealsDamage() const { return false; }
	virtual bool StrikesOne() const { return false; } // whom the player may choose
	// Whatever takes time holds the battle by itself.
	virtual void Activate(PlayerMonsterInstance& user) = 0;

	// The lasting effect that the skill leaves; none for all others.
	virtual std::shared_ptr<Status> MakeStatus(PlayerMonsterInstance& /*user*/) const { return nullptr; }

	// Gems a charging skill would change now, -1 for all others.
	virtual int GetCharge() const { return -1; }
};

// What the whole team owes to some members fighting together.
class PartySkill : public SkillBase {
public:
	using SkillBase::SkillBase;

	// None for an id outside 1 to 30, which also sets an error bit.
	static std::shared_ptr<PartySkill> Create(Battle&, int id);
	static bool Exists(int id);

	virtual void Attach(int count, const std::vector<int>& cardIds) = 0;
	virtual void Detach() {}
};

// The skill of the leader and that of the helper.
class PassiveSkill2 : public SkillBase {
public:
	using SkillBase::SkillBase;

	// None for an id that names no skill, nor for one outside the table, which also sets an error bit.
	static std::shared_ptr<PassiveSkill2> Create(Battle&, int id);
	static bool Exists(int id);

	virtual void Attach(PlayerMonsterInstance& owner) = 0;
	virtual void Detach() = 0;

	// Both leader skills, in the order that they ask for.
	static void AttachBoth(Battle&);
	static void DetachBoth(Battle&);
	// Detaches them until every seal is lifted again.
	static void Suspend(Battle&);
	static void Resume(Battle&);

	// What the next attack is multiplied by for the turns spent waiting; 0 for nothing.
	virtual float GetWaitingFactor() const { return 0; }

	int attachOrder = 0; // the leader's skill goes first only if its number is greater than the helper's
	int stackGroup = 0;
};
