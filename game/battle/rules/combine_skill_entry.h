#pragma once

#include "game/battle/rules/battle_setup.h"

#include <memory>
#include <span>
#include <vector>

class ActiveSkill;
class PlayerMonsterInstance;

// A second skill, for some monsters that do it together.
struct CombineSkillEntry {
	using Members = std::span<const std::shared_ptr<PlayerMonsterInstance>>;

	// Who does it together with this member, in team order; nobody when it can't be done now. Members further
	// ahead in the team give a better score.
	std::vector<PlayerMonsterInstance*> Match(PlayerMonsterInstance&, Members, double& score) const;

	CombineSkillRecord record;
	std::shared_ptr<ActiveSkill> skill;
};
