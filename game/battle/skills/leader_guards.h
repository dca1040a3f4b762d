/*
 * Changes hits on the team or answers them. The classes register a handler in Begin, which runs on
 * Attach once owner is set. Guards that change the size of a hit listen to teamHitIncoming, the
 * one that saves the team to teamHitIncomingLast, and the reactions to teamHitIncomingLate, where
 * damage is a negative number. Previewed hits pass through the same handlers, so visible effects
 * and follow-ups must be kept out of them.
 */
#pragma once

#include "game/battle/skills/leader_skills.h"

#include <algorithm>

// Leader skills that answer hits on the team.

// Softens hits by enemies of one element, or by all.
class PassiveSkill2ElementGuard : public LeaderSkill {
public:
	PassiveSkill2ElementGuard(Battle& battle, const Numbers& n)
		: LeaderSkill(battle), element(int(n[0])), factor(n[1]) {}

private:
	void Begin() override { Listen(battle.events.teamHitIncoming, &PassiveSkill2ElementGuard::OnTeamHit); }
	void OnTeamHit(TeamHitIncoming& hit) {
		// With Element::none even a hit without an attacker is softened. With a named element such
		// a hit doesn't match, and the null check has to come first.
		if (element == Element::none || (hit.attacker && hit.attacker->stats.element == element))
			Soften(hit, factor);
	}

	int element;
	float factor;
};

// The healthier the team, the less it is hurt.
class PassiveSkill2HealthGuard : public LeaderSkill {
public:
	PassiveSkill2HealthGuard(Battle& battle, const Numbers&) : LeaderSkill(battle) {}

private:
	void Begin() override { Listen(battle.events.teamHitIncoming, &PassiveSkill2HealthGuard::OnTeamHit); }
	void OnTeamHit(TeamHitIncoming& hit) {
		const float ratio = battle.team.hp / battle.team.maxHp;
		// The cube lets the guard fade fast: the factor is 1 - 0.6 = 0.4 at full hit points, 1 -
		// 0.125 * 0.6 = 0.925 at half and nearly 1 close to zero.
		Soften(hit, 1 - ratio * ratio * ratio * 0.6f);
	}
};

// A fatal hit leaves a healthy team one hit point.
class PassiveSkill2LastStand : public LeaderSkill {
public:
	PassiveSkill2LastStand(Battle& battle, const Numbers& n) : LeaderSkill(battle), hpThreshold(n[0]) {}

private:
	void Begin() override { Listen(battle.events.teamHitIncomingLast, &PassiveSkill2LastStand::OnTeamHit); }
	void OnTeamHit(TeamHitIncoming& hit) {
		// Survive stands first in the condition so that it runs for previews too; only the bounce
		// is left out there.
		if (Survive(hit, hpThreshold) && !hit.preview) owner->Bounce();
	}

	float hpThreshold;
};

// Heals a share of what a hit has cost.
class PassiveSkill2HitRecovery : public LeaderSkill {
public:
	PassiveSkill2HitRecovery(Battle& battle, const Numbers& n) : LeaderSkill(battle), share(n[0]) {}

private:
	void Begin() override { Listen(battle.events.teamHitIncomingLate, &PassiveSkill2HitRecovery::OnTeamHit); }
	void OnTeamHit(TeamHitIncoming& hit) {
		if (hit.preview || hit.noReaction) return;
		// The cap keeps overkill from counting: with 200 hit points, a share of 0.3 and damage of
		// -500 the heal is 60, not 150.
		Run(Recover(std::min(-hit.damage, battle.team.hp) * share));
	}
	Coroutine Recover(float amount) {
		BattleHold hold = battle.TakeHold();
		co_await Seconds(0.3f);
		owner->Bounce();
		battle.rules.ChangeTeamHp(amount, false);
		hold.Release();
		battle.state.WriteSnapshot();
	}

	float share;
};

// Strikes back at whoever hurts the team.
class PassiveSkill2Counter : public LeaderSkill {
public:
	// The row gives the element first and the factor second, so {1, 2} strikes with element 1 for
	// twice the damage.
	PassiveSkill2Counter(Battle& battle, const Numbers& n) : PassiveSkill2Counter(battle, n[1], int(n[0])) {}

protected:
	PassiveSkill2Counter(Battle& battle, float factor, int element = Element::none)
		: LeaderSkill(battle), factor(factor), element(element) {}

	virtual int ElementAgainst(const EnemyInstance&) const { return element; }
	virtual std::vector<EnemyInstance*> TargetsFor(EnemyInstance& attacker) const { return {&attacker}; }

private:
	void Begin() override {
		Listen(battle.events.teamHitIncomingLate, &PassiveSkill2Counter::OnTeamHit);
		Listen(battle.events.enemyActing, &PassiveSkill2Counter::OnEnemyActing);
	}
	void OnTeamHit(TeamHitIncoming& hit) {
		if (hit.preview || hit.noReaction || !hit.real || !hit.attacker || hit.damage >= 0) return;
		Run(StrikeBack(*hit.attacker, -hit.damage * factor));
	}
	void OnEnemyActing(EnemyActing& acting) { acting.extraWait += 0.3f; }
	Coroutine StrikeBack(EnemyInstance& enemy, float amount) {
		BattleHold hold = battle.TakeHold();
		co_await Seconds(0.1f);
		// Checked after the wait, so a team that has fallen by then doesn't strike back.
		if (battle.team.hp <= 0) co_return;
		owner->Bounce();
		battle.observer.PlaySound("counter");
		Shoot(TargetsFor(enemy), {.amount = amount,
									 .element = ElementAgainst(enemy),
									 .attacker = owner,
									 .kind = skillHit,
									 .allowZero = true});
		hold.Release();
	}

	float factor;
	int element;
};

// With the element that beats the enemy's.
class PassiveSkill2MirrorCounter : public PassiveSkill2Counter {
public:
	PassiveSkill2MirrorCounter(Battle& battle, const Numbers& n) : PassiveSkill2Counter(battle, n[0]) {}

private:
	int ElementAgainst(const EnemyInstance& enemy) const override {
		return Element::GetBeatingElement(enemy.stats.element);
	}
};

// At all enemies, with the owner's element.
class PassiveSkill2CounterAll : public PassiveSkill2Counter {
public:
	PassiveSkill2CounterAll(Battle& battle, const Numbers& n) : PassiveSkill2Counter(battle, n[0]) {}

private:
	int ElementAgainst(const EnemyInstance&) const override { return owner->stats.element; }
	// StrikeBack asks for the targets only after its wait, so these are the enemies active at that
	// moment, whoever attacked.
	std::vector<EnemyInstance*> TargetsFor(EnemyInstance&) const override { return ActiveEnemies(); }
};
