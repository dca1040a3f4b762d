#include "game/battle/skills/leader_skills.h"

#include <algorithm>

void PassiveSkill2::Suspend(Battle& battle) {
	if (++battle.skills.leaderSeals > 1) return;
	for (const auto& skill : {battle.rules.leaderSkill, battle.rules.helperSkill})
		if (skill) skill->Detach();
	battle.team.RefreshHp();
}

void PassiveSkill2::Resume(Battle& battle) {
	if (--battle.skills.leaderSeals > 0) return;
	if (battle.rules.leaderSkill) battle.rules.leaderSkill->Attach(*battle.rules.leaderMember);
	if (battle.rules.helperSkill) battle.rules.helperSkill->Attach(*battle.rules.helperMember);
	battle.team.RefreshHp();
}

bool PassiveSkill2GroupStats::IsInGroup(const StatTable& stats) const {
	const auto names = [](const std::vector<int>& list, int value) {
		return std::ranges::find(list, value) != list.end();
	};
	if (group.elements.empty() && group.types.empty()) return true;
	return names(group.elements, stats.element) || names(group.types, stats.type);
}

void PassiveSkill2GroupStats::Attach(PlayerMonsterInstance& member) {
	owner = &member;
	positions.clear();
	for (const auto& member : battle.rules.members) {
		auto& stats = member->stats;
		if (!IsInGroup(stats)) continue;
		positions.push_back(member->listIndex);
		stats.recoveryFactor *= boost.recovery;
		stats.hpFactor *= boost.hp;
		stats.recovery += boost.addedRecovery;
		battle.team.recovery += boost.addedRecovery;
	}
	if (boost.attack != 1)
		Listen(battle.events.teamAttackComputed, &PassiveSkill2GroupStats::OnTeamAttackComputed);
}

void PassiveSkill2GroupStats::Detach() {
	StopListening();
	for (const int position : positions) {
		auto& stats = battle.rules.members[position]->stats;
		stats.recoveryFactor /= boost.recovery;
		stats.hpFactor /= boost.hp;
		stats.recovery -= boost.addedRecovery;
		battle.team.recovery -= boost.addedRecovery;
	}
	positions.clear();
}

void PassiveSkill2GroupStats::OnTeamAttackComputed() {
	battle.events.BoostMembersAt(boost.attack, positions, owner);
}

void PassiveSkill2GatedBoost::Attach(PlayerMonsterInstance& member) {
	owner = &member;
	Listen(battle.events.teamAttackComputed, &PassiveSkill2GatedBoost::OnTeamAttackComputed);
}

void PassiveSkill2GatedBoost::OnTeamAttackComputed() {
	std::vector<int> positions;
	for (const auto& member : battle.rules.members) {
		const int element = member->stats.element;
		if (!battle.rules.hitsAllByAttribute[element] || battle.rules.hitsAllBySkill[element])
			positions.push_back(member->listIndex);
	}
	battle.events.BoostMembersAt(2.5f, positions, owner);
}

void PassiveSkill2Composite::Attach(PlayerMonsterInstance& member) {
	for (const auto& part : parts) part->Attach(member);
}

void PassiveSkill2Composite::Detach() {
	for (const auto& part : parts) part->Detach();
}
