/*
 * Holds the rules of enemies whose element changes during a battle. The common base can show the
 * effect, wait and then set the element; the derived rules listen to battle events and decide when
 * that happens and what comes next. The gem eaters take another way: they set the element at once
 * and let the gems follow after a pause. What a rule has to remember passes through Save and Load,
 * which must handle the words in the same order.
 */
#pragma once

#include "game/battle/attributes/enemy_rule.h"

// Enemies that change their element. Where it may not change, they go through the motions.

class ElementChanger : public EnemyRule {
public:
	using EnemyRule::EnemyRule;

protected:
	// Goes from 1 to 5 and starts over: 2 gives 2 % 5 + 1 = 3, and 5 gives 0 + 1 = 1.
	static int NextInCircle(int element) { return element % 5 + 1; }

	void Begin(AttachReason) override {
		Listen(battle.events.enemyStatusApplied, &ElementChanger::OnStatusApplied);
	}

	Coroutine ChangeElement(int element) {
		BattleHold hold = battle.TakeHold();
		const int shown = enemy->elementHeld ? enemy->stats.element : element;
		battle.observer.ShowEffect({.name = "element", .element = shown, .enemy = enemy});
		co_await Seconds(1);
		// Asked after the pause, because the enemy may have fallen or its element may have been
		// fixed in the meantime.
		if (!enemy->elementHeld && enemy->IsActive()) SetElement(element);
	}
	// Derived rules override this to learn that the element has really changed; ChangeElement
	// doesn't get here while the element is held.
	virtual void SetElement(int element) {
		enemy->stats.element = element;
		battle.observer.EnemyChanged(*enemy);
	}

private:
	// A skill has changed it instead.
	void OnStatusApplied(EnemyStatusApplied& applied) {
		if (&applied.enemy == enemy)
			battle.observer.ShowEffect({.name = "element", .element = applied.value, .enemy = enemy});
	}
};

// Changes at every second action, instead of attacking. Only what beats its element hurts it.
class EnemyAttributeElementCycle : public ElementChanger {
public:
	EnemyAttributeElementCycle(Battle& battle, const Numbers&) : ElementChanger(battle, 86) {}

private:
	void Begin(AttachReason reason) override {
		ElementChanger::Begin(reason);
		Listen(battle.events.enemyHit, &EnemyAttributeElementCycle::OnEnemyHit);
		Listen(battle.events.enemyActing, &EnemyAttributeElementCycle::OnEnemyActing);
	}
	void Save(WordWriter& words) const override { words.Add(changesNext); }
	void Load(WordReader& words) override { changesNext = words.Next(); }
	void OnEnemyHit(EnemyHit& hit) {
		if (&hit.target == enemy && !Element::IsAdvantage(hit.element, enemy->stats.element)) Shield(hit);
	}
	void OnEnemyActing(EnemyActing& acting) {
		// The order of the two tests matters: the action of another enemy returns before the
		// exchange and so doesn't flip the flag. It starts as true, so the first action changes
		// the element, the second attacks and the third changes it again.
		if (&acting.enemy != enemy || !std::exchange(changesNext, !changesNext)) return;
		acting.attacks = false;
		Run(ChangeElement(NextInCircle(enemy->stats.element)));
	}

	bool changesNext = true;
};

// Only enhanced gems of what beats its element hurt it, and then it changes; so it does when nobody manages
// it for five actions.
class EnemyAttributeWeaknessCycle : public ElementChanger {
public:
	EnemyAttributeWeaknessCycle(Battle& battle, const Numbers&) : ElementChanger(battle, 185) {}

private:
	void Begin(AttachReason reason) override {
		ElementChanger::Begin(reason);
		Listen(battle.events.enemyHit, &EnemyAttributeWeaknessCycle::OnEnemyHit);
		Listen(battle.events.teamAttackComputed, &EnemyAttributeWeaknessCycle::OnTeamAttackComputed);
		Listen(battle.events.enemyActing, &EnemyAttributeWeaknessCycle::OnEnemyActing);
	}
	void Save(WordWriter& words) const override {
		words.Add(weaknessHit);
		words.Add(extraHit);
		words.Add(actionCount);
	}
	void Load(WordReader& words) override {
		weaknessHit = words.Next();
		extraHit = words.Next();
		actionCount = words.Next();
	}
	void OnEnemyHit(EnemyHit& hit) {
		const bool isWeak = Element::IsAdvantage(hit.element, enemy->stats.element);
		if (&hit.target != enemy) return;
		isWeak&& IsEnhanced(hit) ? Break(hit) : Shield(hit);
	}
	void OnTeamAttackComputed() {
		const int weakness = Element::GetBeatingElement(enemy->stats.element);
		// Gathered with |=, so a later attack without the element doesn't wipe out an earlier one
		// before the enemy acts. The board must have attacked with that element, and the team must
		// have it too.
		weaknessHit |= battle.board.attackingElements[weakness] && battle.team.hasAttribute[weakness];
		extraHit |= battle.board.extraElements[weakness];
	}
	void OnEnemyActing(EnemyActing& acting) {
		if (&acting.enemy != enemy) return;
		++actionCount;
		// With a hit of the right element, the extra gems decide: with them the element changes
		// now, without them it doesn't, even at the fifth action. With no such hit, the change
		// waits for a count of 5.
		if (std::exchange(weaknessHit, false)) {
			if (!std::exchange(extraHit, false)) return;
		} else if (actionCount < 5) {
			return;
		}
		Run(ChangeElement(NextInCircle(enemy->stats.element)));
	}
	void SetElement(int element) override {
		ElementChanger::SetElement(element);
		// Reset here and not where the change is ordered. While the element is held the count
		// therefore stays at 5 or more, and the next action without a hit tries again.
		actionCount = 0;
	}

	bool weaknessHit = false, extraHit = false; // since its last change
	int actionCount = 0;
};

// Changes before each attack, turns gems into its element, and feeds on such gems when the player clears
// them.
class GemAbsorber : public ElementChanger {
public:
	GemAbsorber(Battle& battle, float healRate, float drainRate)
		: ElementChanger(battle, 22), healRate(healRate), drainRate(drainRate) {}

	EnemyBonds GetBonds() const override { return {.food = enemy->stats.element, .eaten = groups}; }
	EnemyTerms GetTerms() const override { return {.amount = drainRate}; }

protected:
	virtual int ElementAfter(int element) const = 0;

private:
	void Begin(AttachReason reason) override {
		ElementChanger::Begin(reason);
		Listen(battle.events.gemsCleared, &GemAbsorber::OnGemsCleared);
		Listen(battle.events.enemyPhaseStarted, &GemAbsorber::OnEnemyPhaseStarted);
		Listen(battle.events.enemyActing, &GemAbsorber::OnEnemyActing);
	}
	void Save(WordWriter& words) const override { words.Add(groups); }
	void Load(WordReader& words) override { groups = words.Next(); }

	// Adds 1 for a group of its own element and 0 for another.
	void OnGemsCleared(GemsCleared& cleared) { groups += cleared.element == enemy->stats.element; }
	void OnEnemyPhaseStarted() {
		if (!enemy->IsActive()) return;
		if (groups > 0) {
			DelayEnemyPhase(2);
			// The count is emptied as it is handed over, so the same groups don't feed it twice.
			Run(Absorb(float(std::exchange(groups, 0))));
		}
		// Not when it is about to attack: it changes first.
		if (enemy->stats.turnsToAttack > 1) ConvertGems();
	}
	Coroutine Absorb(float count) {
		BattleHold hold = battle.TakeHold();
		battle.observer.ShowEffect({.name = "absorb", .element = enemy->stats.element, .enemy = enemy});
		co_await Seconds(0.3f);
		// Heals a share of what is missing, not of the whole: with 600 of 1000 HP, two groups and
		// a rate of 0.05 it gets 2 * 400 * 0.05 = 40.
		enemy->Heal(count * (enemy->stats.maxHp - enemy->stats.hp) * healRate);
		// The loss doesn't depend on the number of groups. A rate of 0.3 and a full 5000 HP give
		// -1500; the minus makes it a loss.
		battle.rules.DamageTeamDirect(-battle.team.maxHp * drainRate);
	}
	void OnEnemyActing(EnemyActing& acting) {
		if (&acting.enemy != enemy) return;
		acting.extraWait = 1;
		// Must come before the coroutine starts, as that shows the effect in the new element and
		// then turns the gems into it.
		if (!enemy->elementHeld) SetElement(ElementAfter(enemy->stats.element));
		Run(ConvertGemsLater());
	}
	Coroutine ConvertGemsLater() {
		BattleHold hold = battle.TakeHold();
		battle.observer.ShowEffect({.name = "element", .element = enemy->stats.element, .enemy = enemy});
		co_await Seconds(1);
		ConvertGems();
	}
	void ConvertGems() {
		const int element = enemy->stats.element;
		if (!enemy->IsActive() || element == Element::none) return;
		battle.observer.PlaySound("change");
		// Two kinds are turned: the element that its own one beats, and the healing gems.
		battle.board.ConvertGems(Element::GetBeatenElement(element), element, false);
		battle.board.ConvertGems(Element::heal, element, false);
	}

	float healRate, drainRate;
	int groups = 0; // of its element, cleared this turn
};

class EnemyAttributeElementSwap : public GemAbsorber {
public:
	EnemyAttributeElementSwap(Battle& battle, const Numbers&) : GemAbsorber(battle, 0.05f, 0.3f) {}

private:
	// Swings between 4 and 5; from another element it goes to 4 first.
	int ElementAfter(int element) const override { return element == 4 ? 5 : 4; }
};

class EnemyAttributeElementRotation : public GemAbsorber {
public:
	EnemyAttributeElementRotation(Battle& battle, const Numbers&) : GemAbsorber(battle, 0.1f, 0.1f) {}

private:
	int ElementAfter(int element) const override {
		// 1 becomes 2, 2 becomes 3, and 3 becomes 3 % 3 + 1 = 1. Elements outside this circle stay
		// as they are.
		return element >= 1 && element <= 3 ? element % 3 + 1 : element;
	}
};
