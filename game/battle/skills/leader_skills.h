#pragma once

#include "game/battle/rules/battle.h"
#include "game/battle/skills/skill.h"

// Raises numbers of some members: their attack in every turn in which they attack, the others for good.
class PassiveSkill2GroupStats : public PassiveSkill2 {
public:
	struct Group {
		std::vector<int> elements = {}, types = {}; // either will do; none named: everyone
	};
	struct Boost {
		float attack = 1, recovery = 1, hp = 1;
		float addedRecovery = 0;
	};

	PassiveSkill2GroupStats(Battle& battle, Group group, Boost boost)
		: PassiveSkill2(battle), group(std::move(group)), boost(boost) {}
	void Attach(PlayerMonsterInstance&) override;
	void Detach() override;

private:
	bool IsInGroup(const StatTable&) const;
	void OnTeamAttackComputed();

	Group group;
	Boost boost;
	PlayerMonsterInstance* owner = nullptr;
	std::vector<int> positions; // of the group in the team
};

// More attack for everyone who didn't clear a large group.
class PassiveSkill2GatedBoost : public PassiveSkill2 {
public:
	using PassiveSkill2::PassiveSkill2;
	void Attach(PlayerMonsterInstance&) override;
	void Detach() override { StopListening(); }

private:
	void OnTeamAttackComputed();

	PlayerMonsterInstance* owner = nullptr;
};

class PassiveSkill2Inert : public PassiveSkill2 {
public:
	using PassiveSkill2::PassiveSkill2;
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
