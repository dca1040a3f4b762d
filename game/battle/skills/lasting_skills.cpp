/*
 * Starts and ends skills that stay active for a while. Start changes stats, pushes a board
 * modifier or listens to battle events, and End has to take back the same amounts, or the change
 * would outlast the skill. In between, the listeners scale attacks, damage and healing.
 */
#include "game/battle/skills/lasting_skills.h"

#include "game/battle/rules/snapshot.h"

#include <algorithm>
#include <utility>

void ActiveSkillLastingConvert::Start(PlayerMonsterInstance&) {
	recoveries.clear();
	for (const auto& member : battle.rules.members) {
		// Stored in the order of the members list, while End reads by listIndex, so the two must
		// agree. At a rate of 1.5, a recovery of 200 becomes 300 more attack.
		const float recovery = recoveries.emplace_back(std::exchange(member->stats.recovery, 0.f));
		member->stats.attack += recovery * rate;
	}
}

void ActiveSkillLastingConvert::End() {
	for (const auto& member : battle.rules.members) {
		const float recovery = recoveries[member->listIndex];
		// Added rather than assigned, so a change made to the stat in the meantime is kept.
		member->stats.recovery += recovery;
		member->stats.attack -= recovery * rate;
	}
}

void ActiveSkillLastingElementSwap::Start(PlayerMonsterInstance&) {
	modifier = battle.board.PushModifier(
		[this](std::vector<int>& kinds) { std::ranges::replace(kinds, Element::heal, element); }, 1);
}

void ActiveSkillLastingFrenzy::Start(PlayerMonsterInstance&) {
	Listen(battle.events.teamHitIncoming, &ActiveSkillLastingFrenzy::OnTeamHit);
	Listen(battle.events.teamAttackComputed, &ActiveSkillLastingFrenzy::OnTeamAttackComputed);
	modifier = battle.board.PushModifier(
		[](std::vector<int>& kinds) {
			// Shorter lists stay as they are. Longer ones lose their repeated entries as well, so
			// the five kinds become equally frequent in the list.
			if (kinds.size() >= 6) kinds = {1, 2, 3, 4, 5};
		},
		2);
}

void ActiveSkillLastingFrenzy::End() {
	StopListening();
	battle.board.RemoveModifier(modifier);
}

void ActiveSkillLastingFrenzy::OnTeamHit(TeamHitIncoming& hit) {
	if (!hit.fixedAmount) hit.damage *= damageFactor;
}

void ActiveSkillLastingComboGate::Start(PlayerMonsterInstance&) {
	battle.board.comboRate += comboBonus;
	Listen(battle.events.teamHpChanging, &ActiveSkillLastingComboGate::OnTeamHpChanging);
	Listen(battle.events.teamHitSetup, &ActiveSkillLastingComboGate::OnTeamHitSetup);
	Listen(battle.events.teamAttackComputed, &ActiveSkillLastingComboGate::OnTeamAttackComputed);
	Listen(battle.events.turnStarted, &ActiveSkillLastingComboGate::Unblock);
}

void ActiveSkillLastingComboGate::End() {
	StopListening();
	// The skill may end before the next turn starts, and its own block would then stay in
	// healBlockCount.
	Unblock();
	battle.board.comboRate -= comboBonus;
}

void ActiveSkillLastingComboGate::OnTeamHpChanging(TeamHpChanging& healing) {
	// Cuts gains only: +50 becomes 0, while -50 stays -50.
	if (!healing.forced && battle.board.actionPending && IsClosed())
		healing.change = std::min(healing.change, 0.f);
}

void ActiveSkillLastingComboGate::OnTeamAttackComputed() {
	if (!IsClosed()) return;
	ScaleAttacks(0);
	battle.rules.turnRecovery = std::min(battle.rules.turnRecovery, 0.1f);
	battle.observer.TurnRecoveryChanged(battle.rules.turnRecovery);
	// The count is shared, so the flag lets this skill add itself just once until Unblock takes it
	// back.
	if (!std::exchange(healingBlocked, true)) ++battle.rules.healBlockCount;
}

void ActiveSkillLastingComboGate::Unblock() {
	if (std::exchange(healingBlocked, false)) --battle.rules.healBlockCount;
}

void ActiveSkillLastingGuard::Start(PlayerMonsterInstance&) {
	Listen(battle.events.teamAttackComputed, &ActiveSkillLastingGuard::OnTeamAttackComputed);
	Listen(battle.events.teamHitIncoming, &ActiveSkillLastingGuard::OnTeamHit);
	// Must not be 0, as End divides by it.
	for (const auto& member : battle.rules.members) member->stats.recoveryFactor *= recoveryFactor;
}

void ActiveSkillLastingGuard::End() {
	StopListening();
	for (const auto& member : battle.rules.members) member->stats.recoveryFactor /= recoveryFactor;
}

void ActiveSkillLastingGather::Start(PlayerMonsterInstance& user) {
	gatherer = &user;
	// End erases the loan by the same key, so start must not change while the skill runs.
	battle.skills.attackLoans[start] = {&user, keptShare, false};
	Listen(battle.events.gemsCleared, &ActiveSkillLastingGather::OnGemsCleared);
	Listen(battle.events.teamAttackComputed, &ActiveSkillLastingGather::OnTeamAttackComputed);
}

void ActiveSkillLastingGather::End() {
	StopListening();
	battle.skills.attackLoans.erase(start);
}

void ActiveSkillLastingGather::SaveState(WordWriter& words) const { words.Add(cleared); }

void ActiveSkillLastingGather::LoadState(WordReader& words) { cleared = words.Next(); }

void ActiveSkillLastingGather::OnGemsCleared(GemsCleared& group) {
	if (group.element == gatherer->stats.element) cleared = true;
}

void ActiveSkillLastingGather::OnTeamAttackComputed() {
	// Reading the flag resets it for the next turn. Without a clear, only the gatherer's attack is
	// scaled to 0.
	if (!std::exchange(cleared, false))
		ScaleAttacks(0, [this](const PlayerMonsterInstance& member) { return &member == gatherer; });
}
