/*
 * Attaches and detaches the skills of leader and helper, and holds what leader skills share.
 * Attach leads to Begin, which changes stats and registers listeners; Detach has to take back
 * exactly that, because Suspend and Resume can run the pair many times in a battle. Both skills
 * share battle.skills.claimedGroups, so the order of attaching decides who gets a stack group.
 */
#include "game/battle/skills/leader_skills.h"

#include <algorithm>
#include <utility>

void PassiveSkill2::AttachBoth(Battle& battle) {
	const auto& rules = battle.rules;
	const auto &leader = rules.leaderSkill, &helper = rules.helperSkill;
	// The helper goes first unless both exist and the leader has the greater attachOrder; a tie
	// leaves the helper first.
	const bool leaderFirst = leader && helper && leader->attachOrder > helper->attachOrder;
	if (leaderFirst) leader->Attach(*rules.leaderMember);
	if (helper) helper->Attach(*rules.helperMember);
	if (leader && !leaderFirst) leader->Attach(*rules.leaderMember);
}

void PassiveSkill2::DetachBoth(Battle& battle) {
	for (const auto& skill : {battle.rules.leaderSkill, battle.rules.helperSkill})
		if (skill) skill->Detach();
}

void PassiveSkill2::Suspend(Battle& battle) {
	// Seals are counted: after two calls of Suspend, only the second Resume attaches the skills
	// again. Calls must come in pairs.
	if (++battle.skills.leaderSeals > 1) return;
	DetachBoth(battle);
	battle.team.RefreshHp();
}

void PassiveSkill2::Resume(Battle& battle) {
	if (--battle.skills.leaderSeals > 0) return;
	AttachBoth(battle);
	battle.team.RefreshHp();
}

void LeaderSkill::Detach() {
	StopListening();
	// Only the skill that made the claim may free the group; the second of two equal skills has
	// none and must leave the list alone.
	if (std::exchange(hasClaim, false)) std::erase(battle.skills.claimedGroups, stackGroup);
	ShowAura(false);
}

void LeaderSkill::Boost(float factor, const Choice& isChosen) {
	if (ScaleAttacks(factor, isChosen)) Announce();
}

void LeaderSkill::Announce() {
	battle.rules.attacksChanged = true;
	battle.observer.PlaySound("skillBoost");
	owner->Bounce();
}

void LeaderSkill::ShowAura(bool on) {
	// Acts only on a change, so detaching a skill that was never attached doesn't touch the null
	// owner.
	if (std::exchange(showsAura, on) != on) owner->Mark(on);
}

void LeaderSkill::ShowAuraUpTo(float hpRatio) {
	auraRatio = hpRatio;
	OnTeamHpChanged(0);
	Listen(battle.events.teamHpChanged, &LeaderSkill::OnTeamHpChanged);
	Listen(battle.events.waveSetupFinished, &LeaderSkill::OnWaveSetupFinished);
}

void LeaderSkill::OnTeamHpChanged(float change) {
	// The change isn't yet part of team.hp here. With 350 of 1000 hit points, a ratio of 0.3 and a
	// change of -100, the aura goes on at 250.
	const float hp = battle.team.hp + change;
	ShowAura(hp > 0 && hp <= battle.team.maxHp * auraRatio);
}

bool LeaderSkill::Claim() {
	auto& claimed = battle.skills.claimedGroups;
	if (std::ranges::find(claimed, stackGroup) != claimed.end()) return false;
	claimed.push_back(stackGroup);
	return hasClaim = true;
}

void LeaderSkill::Soften(TeamHitIncoming& hit, float factor) {
	if (SoftenByLeader(hit, factor) && !hit.preview) owner->Bounce();
}

// --- Numbers of members

bool PassiveSkill2GroupStats::IsInGroup(const StatTable& stats) const {
	const auto names = [](const std::vector<int>& list, int value) {
		return std::ranges::find(list, value) != list.end();
	};
	if (group.elements.empty() && group.types.empty()) return true;
	return names(group.elements, stats.element) || names(group.types, stats.type);
}

void PassiveSkill2GroupStats::Begin() {
	// Claim runs only if there are hit points to add, so other boosts never take a group. The
	// outcome is kept for Detach, which must subtract 0 if the claim failed.
	addedHp = boosts.addedHp > 0 && Claim() ? boosts.addedHp : 0;
	positions.clear();
	for (const auto& member : battle.rules.members) {
		auto& stats = member->stats;
		if (!IsInGroup(stats)) continue;
		// Remembered so that Detach undoes the same members, even if an element or type has
		// changed since.
		positions.push_back(member->listIndex);
		stats.recoveryFactor *= boosts.recovery;
		stats.hpFactor *= boosts.hp;
		stats.hp += addedHp;
		stats.recovery += boosts.addedRecovery;
	}
	if (boosts.attack != 1)
		Listen(battle.events.teamAttackComputed, &PassiveSkill2GroupStats::OnTeamAttackComputed);
}

void PassiveSkill2GroupStats::Detach() {
	LeaderSkill::Detach();
	for (const int position : positions) {
		auto& stats = battle.rules.members[position]->stats;
		// Undone by division, so these two boosts must not be 0.
		stats.recoveryFactor /= boosts.recovery;
		stats.hpFactor /= boosts.hp;
		stats.hp -= addedHp;
		stats.recovery -= boosts.addedRecovery;
	}
	positions.clear();
}

void PassiveSkill2GroupStats::OnTeamAttackComputed() {
	battle.events.BoostMembersAt(boosts.attack, positions, owner);
}

void PassiveSkill2GatedBoost::Begin() {
	Listen(battle.events.teamAttackComputed, &PassiveSkill2GatedBoost::OnTeamAttackComputed);
}

void PassiveSkill2GatedBoost::OnTeamAttackComputed() {
	const auto& rules = battle.rules;
	Boost(2.5f, [&](const PlayerMonsterInstance& member) {
		const int element = member.stats.element;
		// Leaves out a member only if its element hits all by attribute and not also by skill.
		return !rules.hitsAllByAttribute[element] || rules.hitsAllBySkill[element];
	});
}

// --- Several in one

void PassiveSkill2Composite::Attach(PlayerMonsterInstance& member) {
	for (const auto& part : parts) part->Attach(member);
}

void PassiveSkill2Composite::Detach() {
	for (const auto& part : parts) part->Detach();
}
