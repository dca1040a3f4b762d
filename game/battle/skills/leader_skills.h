#pragma once

#include "game/battle/rules/battle.h"
#include "game/battle/rules/rule_table.h"
#include "game/battle/rules/skill.h"

// The kinds of leader skills: here what they build on, and those that only raise numbers of members.

class LeaderSkill : public PassiveSkill2 {
public:
	using PassiveSkill2::PassiveSkill2;
	void Attach(PlayerMonsterInstance& member) override {
		owner = &member;
		Begin();
	}
	void Detach() override;

protected:
	virtual void Begin() = 0;

	// Multiplies attacks of this turn and shows by whom.
	void Boost(float factor, const Choice& isChosen = {});
	void Announce();
	void ShowAura(bool on);
	// While the team has no more than this share of its hit points.
	void ShowAuraUpTo(float hpRatio);
	// Whether it is the first of its stack group. The second of two equal skills does less.
	bool Claim();
	// Softens a hit on the team and shows by whom.
	void Soften(TeamHitIncoming&, float factor);

	PlayerMonsterInstance* owner = nullptr;

private:
	void OnTeamHpChanged(float change);
	void OnWaveSetupFinished() { OnTeamHpChanged(0); }

	float auraRatio = 0;
	bool hasClaim = false, showsAura = false;
};

// Raises numbers of some members: their attack in every turn in which they attack, the others for good.
class PassiveSkill2GroupStats : public LeaderSkill {
public:
	struct Group {
		std::vector<int> elements = {}, types = {}; // either will do; none named: everyone
	};
	struct Boosts {
		float attack = 1, recovery = 1, hp = 1;
		float addedRecovery = 0, addedHp = 0; // the latter only once, if both leaders have the skill
	};

	PassiveSkill2GroupStats(Battle& battle, Group group, Boosts boosts)
		: LeaderSkill(battle), group(std::move(group)), boosts(boosts) {}
	void Detach() override;

private:
	void Begin() override;
	bool IsInGroup(const StatTable&) const;
	void OnTeamAttackComputed();

	Group group;
	Boosts boosts;
	std::vector<int> positions; // of the group in the team
	float addedHp = 0;
};

// More attack for everyone who didn't clear a large group.
class PassiveSkill2GatedBoost : public LeaderSkill {
public:
	PassiveSkill2GatedBoost(Battle& battle, const Numbers&) : LeaderSkill(battle) {}

private:
	void Begin() override;
	void OnTeamAttackComputed();
};

class PassiveSkill2Inert : public PassiveSkill2 {
public:
	PassiveSkill2Inert(Battle& battle, const Numbers&) : PassiveSkill2(battle) {}
	void Attach(PlayerMonsterInstance&) override {}
	void Detach() override {}
};

// Several leader skills in one.
class PassiveSkill2Composite : public PassiveSkill2 {
public:
	PassiveSkill2Composite(Battle& battle, std::vector<std::shared_ptr<PassiveSkill2>> parts)
		: PassiveSkill2(battle), parts(std::move(parts)) {}
	void Attach(PlayerMonsterInstance&) override;
	void Detach() override;

private:
	std::vector<std::shared_ptr<PassiveSkill2>> parts;
};
