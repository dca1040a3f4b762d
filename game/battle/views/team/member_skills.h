#pragma once

#include "game/battle/rules/player_monster_instance.h"
#include "game/battle/rules/skill.h"
#include "game/core/game_text.h"

// All skills that a member has of its own: none, one, or those of a wide one.
inline std::vector<PlayerMonsterInstance::Skill> SkillsOf(const PlayerMonsterInstance& member) {
	if (member.IsWide()) return member.skillSet;
	if (!member.activeSkill || member.activeSkill->id == 0) return {};
	const auto& stats = member.stats;
	return {{member.activeSkill->id, stats.skillTurns, stats.skillTurnsLeft, member.activeSkill}};
}

// It can never be used.
inline bool IsLocked(const PlayerMonsterInstance::Skill& skill) {
	return !skill.skill || skill.skill->IsLocked();
}

inline std::string ChargeText(int turnsLeft) {
	if (turnsLeft == 0) return GameText::Get("battle_skill_ready");
	return GameText::Format(
		"battle_skill_charging", {{"turns", GameText::FormatCount(turnsLeft, "battle_turn")}});
}

inline std::string BondText(int turns) {
	return GameText::Format("battle_bound", {{"turns", GameText::FormatCount(turns, "battle_turn")}});
}
