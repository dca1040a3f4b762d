/*
 * Passes hits, hit point changes and the team's computed attacks to the skills and statuses that
 * listen. Each kind of event runs through its signals in a fixed order, so a later stage works on
 * what the earlier ones left, and the raiser goes on with the outcome. Reordering the stages can
 * therefore change the numbers. The boosts at the end multiply attacks already gathered for the
 * turn.
 */
#include "game/battle/rules/battle.h"

#include <algorithm>

void SkillEvents::RaiseEnemyHitting(EnemyHitting& hit) {
	enemyHittingEarly.Raise(hit);
	enemyHittingBase.Raise(hit);
	enemyHitting.Raise(hit);
}

float SkillEvents::RaiseTeamHit(TeamHitSetup setup) {
	teamHitSetup.Raise(setup);
	// Setup listeners could still change the kind of hit; from here on it is const, and only the
	// damage and the drain may move.
	TeamHitIncoming hit{setup.damage, setup.attacker, setup.element, setup.real, setup.hitKind,
		setup.fixedAmount, setup.noReaction, setup.preview};
	teamHitIncoming.Raise(hit);
	teamHitIncomingLate.Raise(hit);
	teamHitIncomingLast.Raise(hit);
	// The damage is below 0 and the drain above it, so subtracting deepens the loss: -500 with 100
	// drained gives -600.
	return hit.damage - hit.drained;
}

float SkillEvents::RaiseTeamHpChange(float change, bool forced) {
	TeamHpChanging changing{change, forced};
	teamHpChanging.Raise(changing);
	teamHpChanged.Raise(changing.change);
	return changing.change;
}

void SkillEvents::RaiseTeamAttackComputed() {
	teamAttackComputed.Raise();
	teamAttackComputedSecond.Raise();
	teamAttackComputedThird.Raise();
	teamAttackComputedFourth.Raise();
}

void SkillEvents::ClearEvents() {
	// Raised while the listeners are still subscribed. A new signal must join the lists below, or
	// its subscribers would outlast the clearing.
	eventsClearing.Raise();
	const auto clear = [](auto&... signals) { (signals.Clear(), ...); };
	clear(enemyHittingEarly, enemyHittingBase, enemyHitting, enemyHit);
	clear(teamHitSetup, teamHitIncoming, teamHitIncomingLate, teamHitIncomingLast);
	clear(teamHpChanging, teamHpChanged, teamAttackStarting);
	clear(teamAttackComputed, teamAttackComputedSecond, teamAttackComputedThird, teamAttackComputedFourth);
	clear(moveStarted, gemsCleared, clearingFinished, turnStarted, teamAttackFinished);
	clear(enemyPhaseStarted, enemyActing, enemyDamageDealt, enemyDamageApplying, activeSkillUsed);
	clear(waveStarted, waveCleared, battleCleared, eventsClearing, enemyStatusApplied);
	clear(moveEnded, enemiesAppeared, teamRevived, waveSetupFinished);
}

bool SkillEvents::IsPrimaryHit(HitKind kind) const {
	return !battle.board.actionPending || (kind & primaryHit) != 0;
}

template <class Chosen> void SkillEvents::Boost(float factor, PlayerMonsterInstance* owner, Chosen isChosen) {
	bool boosted = false;
	for (const auto& member : battle.rules.members) {
		if (!battle.board.attackingElements[member->stats.element] || !isChosen(*member)) continue;
		member->stats.attackTarget *= factor;
		member->StartCountUp();
		boosted = true;
	}
	// Without an owner the attacks are still multiplied, but no flag is set and nothing is heard
	// or bounces.
	if (!boosted || !owner) return;
	battle.rules.attacksChanged = true;
	battle.observer.PlaySound("skillBoost");
	owner->Bounce();
}

void SkillEvents::BoostAttackingElements(float factor, PlayerMonsterInstance* owner, int a, int b) {
	Boost(factor, owner, [=](const PlayerMonsterInstance& member) {
		// With a equal to b a member is still boosted once, not twice.
		return member.stats.element == a || member.stats.element == b;
	});
}

void SkillEvents::BoostMembersAt(float factor, std::span<const int> positions, PlayerMonsterInstance* owner) {
	Boost(factor, owner, [=](const PlayerMonsterInstance& member) {
		return std::ranges::find(positions, member.listIndex) != positions.end();
	});
}
