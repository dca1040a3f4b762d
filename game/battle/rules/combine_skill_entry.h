#pragma once

#include "game/battle/rules/battle_setup.h"

#include <memory>
#include <span>
#include <vector>

class ActiveSkill;
class PlayerMonsterInstance;

// A second skill that this team can do.
struct CombineSkillEntry {
	using Members = std::span<const std::shared_ptr<PlayerMonsterInstance>>;

	// Each member stands for one of the monsters at most.
	static bool AllKindsInTeam(const CombineSkillRecord&, Members);
	// Who does it together with this member, in team order; nobody when it can't be done now. Members further
	// ahead in the team give a better score.
	std::vector<PlayerMonsterInstance*> Match(PlayerMonsterInstance&, Members, double& score) const;

	CombineSkillRecord record;
	std::shared_ptr<ActiveSkill> skill;
};
