#pragma once

#include "game/battle/rules/player_monster_instance.h"
#include "game/battle/skills/skill.h"

// All skills that a member has of its own: none, one, or those of a wide one.
inline std::vector<PlayerMonsterInstance::Skill> SkillsOf(const PlayerMonsterInstance& member) {
	if (member.IsWide()) return member.skillSet;
	if (!member.activeSkill) return {};
	const auto& stats = member.stats;
	return {{member.activeSkill->id, stats.skillTurns, stats.skillTurnsLeft, member.activeSkill}};
}
