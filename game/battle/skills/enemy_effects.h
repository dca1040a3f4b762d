/*
 * Statuses that change an enemy's stats, answer the battle's events or act after the team's
 * attack. Attach stores the enemy and calls Begin; from then on handlers, OnAttackEnd and
 * CountDown do the work until End undoes what has to be undone. A loaded status goes through Begin
 * as well, with restored set and its saved fields filled in, so SaveState and LoadState must agree
 * on their order. Several share kind 2, and EnemyStatusSkill::CanUse takes equal kinds for the
 * same effect.
 */
#pragma once

#include "game/battle/rules/battle.h"
#include "game/battle/rules/rule_table.h"
#include "game/battle/rules/snapshot.h"
#include "game/battle/rules/status.h"

#include <algorithm>
#include <array>
#include <cmath>

// What active skills leave on enemies for some turns. Each reads the numbers of its skill in its constructor.

class EnemyEffect : public EnemyStatus {
public:
	EnemyEffect(Battle& battle, int kind, int iconId, float turns) : EnemyStatus(battle) {
		this->kind = kind;
		this->iconId = iconId;
		this->turns = int(turns);
	}
	void Attach(EnemyInstance& holder) override {
		enemy = &holder;
		Begin();
	}

protected:
	// Runs for new and loaded statuses alike. What may happen only once, such as measuring the old
	// value, has to be skipped when restored is set.
	virtual void Begin() = 0;
	// The icon of a status that has to do with an element.
	static int IconOf(int element) { return std::array{0, 34, 33, 35, 32, 36}.at(element); }

	EnemyInstance* enemy = nullptr;
};

class DefenceBreakStatus : public EnemyEffect {
public:
	DefenceBreakStatus(Battle& battle, const Numbers& n) : EnemyEffect(battle, 10, 4, n[0]), share(n[1]) {}
	void End() override { enemy->stats.defence += removed; }

private:
	void SaveState(WordWriter& words) const override { words.AddFloat(removed); }
	void LoadState(WordReader& words) override { removed = words.NextFloat(); }
	void Begin() override {
		// Whole points only: defence 75 with share 0.5 loses 37, not 37.5. End adds this amount
		// instead of setting an old value, so other changes made meanwhile stay.
		if (!restored) removed = std::trunc(enemy->stats.defence * share);
		enemy->stats.defence -= removed;
	}

	float share, removed = 0;
};

// The enemy is of another element.
class ElementStatus : public EnemyEffect {
public:
	ElementStatus(Battle& battle, int iconId, float turns, int element)
		: EnemyEffect(battle, 2, iconId, turns), element(element) {}
	// Handlers of subclasses are dropped first, so they are gone before SetElement raises its
	// event for the change back.
	void End() override {
		StopListening();
		enemy->elementHeld = false;
		SetElement(previousElement);
	}

protected:
	void Begin() override {
		// A loaded status keeps the saved element, so End still returns to the one from before it
		// began.
		if (!restored) previousElement = enemy->stats.element;
		enemy->elementHeld = true;
		SetElement(element);
	}

private:
	void SaveState(WordWriter& words) const override { words.Add(previousElement); }
	void LoadState(WordReader& words) override { previousElement = words.Next(); }
	// Used on the way in and on the way out, so enemyStatusApplied is raised for both, with the
	// element now in force.
	void SetElement(int value) {
		enemy->stats.element = value;
		battle.observer.EnemyChanged(*enemy);
		EnemyStatusApplied applied{*enemy, value};
		battle.events.enemyStatusApplied.Raise(applied);
	}

	int element, previousElement = 0;
};

class ElementChangeStatus : public ElementStatus {
public:
	ElementChangeStatus(Battle& battle, const Numbers& n)
		: ElementStatus(battle, IconOf(int(n[0])), n[1], int(n[0])) {}
};

// What beats the new element hurts even more.
class ElementWeaknessStatus : public ElementStatus {
public:
	// The numbers are factor, element and turns; element 3 shows icon 175.
	ElementWeaknessStatus(Battle& battle, const Numbers& n)
		: ElementStatus(battle, 172 + int(n[1]), n[2], int(n[1])), factor(n[0]) {}

private:
	void Begin() override {
		ElementStatus::Begin();
		Listen(battle.events.enemyHitting, &ElementWeaknessStatus::OnEnemyHitting);
	}
	void OnEnemyHitting(EnemyHitting& hit) {
		if (hit.attacker && &hit.target == enemy && Element::IsAdvantage(hit.element, enemy->stats.element))
			hit.damage *= factor;
	}

	float factor;
};

// Turned to ice or stone.
class EnemyElementStatus : public ElementStatus {
public:
	EnemyElementStatus(Battle& battle, const Numbers& n)
		: ElementStatus(battle, n[1] == 1 ? 2 : 1, n[0], int(n[1])) {}
	void End() override {
		enemy->frozen = false;
		ElementStatus::End();
	}

private:
	void Begin() override {
		// Set before the element changes, so whoever hears of the change finds frozen up to date.
		// End keeps the same order.
		enemy->frozen = true;
		ElementStatus::Begin();
	}
};

// Attacks of one element hurt more with every turn, until a turn without them.
class ElementStreakStatus : public EnemyEffect {
public:
	// The kind depends on the element, so streaks of different elements don't bar each other:
	// element 1 has kind 3, element 2 has kind 4.
	ElementStreakStatus(Battle& battle, const Numbers& n)
		: EnemyEffect(battle, int(n[0]) + 2, 177 + int(n[0]), endless), element(int(n[0])) {}
	bool CountDown() override {
		// hit tells whether a fitting attack came since the last count, and is cleared for the
		// next. Without one, turns falls to 0 before the base class counts.
		if (!std::exchange(hit, false)) turns = 0;
		// Grows from 0.2 by 0.2 up to 1.2, so a hit of 100 does 120 at first and 220 at most.
		bonus = std::min(bonus + 0.2f, 1.2f);
		return EnemyEffect::CountDown();
	}

private:
	void SaveState(WordWriter& words) const override {
		words.AddFloat(bonus);
		words.Add(hit);
	}
	void LoadState(WordReader& words) override {
		bonus = words.NextFloat();
		hit = words.Next();
	}
	void Begin() override { Listen(battle.events.enemyHitting, &ElementStreakStatus::OnEnemyHitting); }
	void OnEnemyHitting(EnemyHitting& hitting) {
		if (!hitting.attacker || &hitting.target != enemy || hitting.element != element) return;
		hitting.damage *= 1 + bonus;
		// A preview shows the raised damage but must not keep the streak alive.
		if (!hitting.preview) hit = true;
	}

	int element;
	float bonus = 0.2f;
	bool hit = false;
};

// Hurts more with every turn that keeps its combos short.
class RampingDamageStatus : public EnemyEffect {
public:
	// The second number is the full factor: 3 gives bonus 2. With fullStacks 4, two stacks make 1
	// + 2 * 0.5 = 2 times the damage, and from four stacks on it stays at 3 times.
	RampingDamageStatus(Battle& battle, const Numbers& n)
		: EnemyEffect(battle, 21, 72, endless), fullStacks(int(n[0])), bonus(n[1] - 1),
		  comboLimit(int(n[2])) {}

private:
	void SaveState(WordWriter& words) const override { words.Add(stacks); }
	void LoadState(WordReader& words) override { stacks = words.Next(); }
	void Begin() override {
		Listen(battle.events.enemyHitting, &RampingDamageStatus::OnEnemyHitting);
		Listen(battle.events.teamAttackComputed, &RampingDamageStatus::OnTeamAttackComputed);
	}
	void OnEnemyHitting(EnemyHitting& hit) {
		if (&hit.target == enemy) hit.damage *= 1 + bonus * std::min(float(stacks) / float(fullStacks), 1.f);
	}
	void OnTeamAttackComputed() {
		// A combo count equal to the limit still adds a stack.
		if (battle.board.comboCount > comboLimit)
			turns = 0;
		else
			++stacks;
	}

	int fullStacks;
	float bonus;
	int comboLimit, stacks = 0;
};

// Strikes the enemy after every attack of the team.
class EnemyFloorStatus : public EnemyEffect {
public:
	EnemyFloorStatus(Battle& battle, const Numbers& n) : EnemyEffect(battle, 8, 5, n[0]), factor(n[1]) {}
	void OnAttackEnd(EnemyInstance&, float& wait) override {
		// The strike takes 0.4 + 0.1 seconds. max keeps a longer wait that is already set.
		wait = std::max(wait, 0.5f);
		Run(Strike());
	}

private:
	void Begin() override {}
	Coroutine Strike() {
		BattleHold hold = battle.TakeHold();
		co_await Seconds(0.4f);
		enemy->TakeHit({.amount = user->Attack() * factor,
			.element = user->stats.element,
			.attacker = user,
			.kind = skillHit});
		co_await Seconds(0.1f);
		if (enemy->defeatPending) enemy->Defeat();
		hold.Release();
	}

	float factor;
};

// The same with the user's recovery, and what it takes heals the team.
class EnemyMarkStatus : public EnemyEffect {
public:
	EnemyMarkStatus(Battle& battle, const Numbers& n) : EnemyEffect(battle, 9, 6, n[0]) {}
	void OnAttackEnd(EnemyInstance&, float& wait) override {
		wait = std::max(wait, 0.8f);
		// An enemy already at 0 is not drained, so it heals nobody.
		if (enemy->stats.hp > 0) Run(Drain());
	}

private:
	void Begin() override {}
	Coroutine Drain() {
		BattleHold hold = battle.TakeHold();
		battle.observer.ShowEffect({.name = "leech", .enemy = enemy, .seconds = 0.7f});
		co_await Seconds(0.7f);
		const float damage = enemy->TakeHit({.amount = user->stats.recovery,
			.element = user->stats.element,
			.attacker = user,
			.kind = skillHit});
		// Heals by what TakeHit reports, not by the recovery that went in.
		battle.rules.ChangeTeamHp(damage, false);
		co_await Seconds(0.1f);
		if (enemy->defeatPending) enemy->Defeat();
		hold.Release();
	}
};

// Burns after every attack of the team, whatever the enemy's defence.
class AuraStatus : public EnemyEffect {
public:
	AuraStatus(Battle& battle, const Numbers& n) : EnemyEffect(battle, 2, 183, n[0]), factor(n[1]) {}
	void OnAttackEnd(EnemyInstance&, float& wait) override {
		wait = std::max(wait, 0.5f);
		enemy->TakeHit({.amount = user->Attack() * factor,
			.attacker = user,
			.kind = skillHit,
			.subtractDefence = false,
			.ignoreAttribute = true});
		if (enemy->defeatPending) enemy->Defeat();
	}

private:
	void Begin() override {}

	float factor;
};

// Three more turns until its next attack.
class DelayStatus : public EnemyEffect {
public:
	DelayStatus(Battle& battle, const Numbers&) : DelayStatus(battle, 3) {}
	// Ignores turns: the status stays until the enemy has acted, then calls End itself and answers
	// true.
	bool CountDown() override {
		if (acted) End();
		return acted;
	}

protected:
	DelayStatus(Battle& battle, int delay) : EnemyEffect(battle, 2, 11, endless), delay(delay) {}

private:
	void SaveState(WordWriter& words) const override { words.Add(acted); }
	void LoadState(WordReader& words) override { acted = words.Next(); }
	void Begin() override {
		// A countdown of 2 becomes 5 with delay 3. A loaded status must not add the delay a second
		// time.
		if (!restored) {
			enemy->stats.turnsToAttack += delay;
			enemy->RefreshCountdown();
		}
		Listen(battle.events.enemyActing, &DelayStatus::OnEnemyActing);
	}
	void OnEnemyActing(EnemyActing& acting) {
		if (&acting.enemy == enemy) acted = true;
	}

	int delay;
	bool acted = false;
};

// For enemies of one element.
class ElementShiftStatus : public DelayStatus {
public:
	ElementShiftStatus(Battle& battle, const Numbers& n)
		: DelayStatus(battle, int(n[0])), element(int(n[1])) {}
	// EnemyStatusSkill::Activate asks this before it attaches the status, so enemies of other
	// elements are passed over.
	bool Affects(const EnemyInstance& target) const override { return target.stats.element == element; }

private:
	int element;
};

// Strikes its own side instead of the team.
class ScatterStatus : public EnemyEffect {
public:
	ScatterStatus(Battle& battle, const Numbers& n) : EnemyEffect(battle, 2, 184, n[0]) {}

private:
	void Begin() override { Listen(battle.events.enemyActing, &ScatterStatus::OnEnemyActing); }
	void OnEnemyActing(EnemyActing& acting) {
		// Only this enemy's attacks are turned; an action without one goes on as it is.
		if (&acting.enemy != enemy || !acting.attacks) return;
		acting.attacks = false;
		acting.extraWait = 0.1f;
		Run(StrikeAlly(*ChooseAlly()));
	}
	EnemyInstance* ChooseAlly() const {
		std::vector<EnemyInstance*> allies = ActiveEnemies();
		// The enemy strikes itself only when no other is active.
		if (allies.size() > 1) std::erase(allies, enemy);
		return allies[battle.random.NextRandomInt(0, int(allies.size()), BattleRandom::Skills)];
	}
	Coroutine StrikeAlly(EnemyInstance& ally) {
		BattleHold hold = battle.TakeHold();
		// Fixed before the shot flies, so a change of attack or element within the 0.6 seconds no
		// longer counts.
		const Hit hit{
			.amount = enemy->stats.attack, .element = enemy->stats.element, .kind = primaryHit | foreignHit};
		battle.observer.TeamShot({ally, hit, 0.6f, enemy});
		co_await Seconds(0.6f);
		ally.TakeHit(hit);
		if (ally.defeatPending) ally.Defeat();
		hold.Release();
	}
};

// Remembers what hurts the enemy, and hurts it once more in its last turn.
class StoredDamageStatus : public EnemyEffect {
public:
	StoredDamageStatus(Battle& battle, const Numbers& n) : EnemyEffect(battle, 13, 8, n[0]), ratio(n[1]) {}

private:
	void SaveState(WordWriter& words) const override { words.AddFloat(stored); }
	void LoadState(WordReader& words) override { stored = words.NextFloat(); }
	void Begin() override {
		Listen(battle.events.enemyDamageDealt, &StoredDamageStatus::OnDamageDealt);
		Listen(battle.events.enemyPhaseStarted, &StoredDamageStatus::OnEnemyPhaseStarted);
	}
	void OnDamageDealt(EnemyDamageDealt& hit) {
		if (&hit.target == enemy) stored += hit.damage;
	}
	void OnEnemyPhaseStarted() {
		// Waits for the phase in which turns has come down to 1. With 3000 stored and ratio 0.5,
		// the blow has an amount of 1500.
		if (turns != 1 || stored <= 0 || !enemy->IsActive()) return;
		const Hit hit{.amount = stored * ratio,
			.attacker = user,
			.kind = primaryHit,
			.subtractDefence = false,
			.ignoreAttribute = true};
		enemy->TakeHit(hit);
		battle.time.StartCoroutine(enemy->DefeatThenRelease(battle.TakeHold(), 0.5f));
	}

	float ratio, stored = 0;
};

// Keeps the countdown where it is until a hit wakes the enemy. Then it stays awake until it may have acted.
class CountdownFreezeStatus : public EnemyEffect {
public:
	CountdownFreezeStatus(Battle& battle, const Numbers& n) : EnemyEffect(battle, 2, 19, n[0]) {}
	void OnAttackEnd(EnemyInstance&, float&) override {
		if (!awake) enemy->DelayCountdown(false);
	}
	bool CountDown() override {
		// Time can wake the enemy as a hit does. Either way the status goes only once the enemy is
		// awake and a phase has begun with its countdown at 1.
		if (--turns <= 0) Wake();
		if (awake && acts) End();
		return awake && acts;
	}
	void End() override {
		Wake();
		StopListening();
	}

private:
	void SaveState(WordWriter& words) const override {
		words.Add(awake);
		words.Add(acts);
	}
	void LoadState(WordReader& words) override {
		awake = words.Next();
		acts = words.Next();
	}
	void Begin() override {
		// A loaded status may belong to an enemy that is already awake, which must not freeze
		// again.
		enemy->frozen = !awake;
		Listen(battle.events.enemyDamageApplying, &CountdownFreezeStatus::OnDamageApplying);
		Listen(battle.events.enemyPhaseStarted, &CountdownFreezeStatus::OnEnemyPhaseStarted);
	}
	void OnDamageApplying(EnemyDamageApplying& hit) {
		if (&hit.target == enemy && hit.damage > 0) Wake();
	}
	void OnEnemyPhaseStarted() {
		if (enemy->stats.turnsToAttack == 1) acts = true;
	}
	// May run several times, from a hit, the countdown and End. With turns at 0, later countdowns
	// come here again and change nothing.
	void Wake() {
		awake = true;
		turns = 0;
		enemy->frozen = false;
	}

	bool awake = false, acts = false;
};
