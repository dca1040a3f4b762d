/*
 * Sums up the members' hit points and recovery, each times its factor, in double before the total
 * becomes a float.
 */
#include "game/battle/rules/battle.h"
#include "game/battle/rules/skill.h"

#include <algorithm>

void BattleTeam::RecomputeMaxHp() {
	double sum = 0;
	for (const auto& member : battle.rules.members) {
		sum += static_cast<double>(member->stats.hp) * member->stats.hpFactor;
	}
	maxHp = hp = static_cast<float>(sum);
}

void BattleTeam::RefreshHp() {
	// RecomputeMaxHp also fills hp up, so the old value is kept first: 900 stays 900 at a new
	// maximum of 1200, and drops to 700 at one of 700.
	const float before = hp;
	RecomputeMaxHp();
	hp = std::min(before, maxHp);
	battle.observer.TeamHpChanged(0);
	battle.rules.UpdateDangerMarks();
}

float BattleTeam::RecoveryTotal() const {
	double sum = 0;
	for (const auto& member : battle.rules.members) {
		sum += static_cast<double>(member->stats.recovery) * member->stats.recoveryFactor;
	}
	return static_cast<float>(std::max(sum, 0.0));
}

std::shared_ptr<PartySkill> BattleTeam::FindPartySkill(int id) const {
	const auto found =
		std::ranges::find_if(partySkills, [=](auto& skill) { return skill && skill->id == id; });
	return found == partySkills.end() ? nullptr : *found;
}
