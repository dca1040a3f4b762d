/*
 * Rules that make an enemy's attack stronger, repeat it or add to it. Begin subscribes to events
 * raised for the whole battle, so a handler that means its own enemy has to compare before it
 * acts. A hit on the team gets its fixed amount and kind bits in teamHitSetup, and the rage
 * multiplier in teamHitIncoming relies on that having happened. Damage to the team is a negative
 * number, so a factor above 1 makes it hurt more. Previewed hits get the same amounts but must not
 * cause lasting effects such as healing.
 */
#pragma once

#include "game/battle/attributes/enemy_rule.h"

// Enemies that hit harder, more often or in other ways.

class EnemyAttributeExtraAttacks : public EnemyRule {
public:
	EnemyAttributeExtraAttacks(Battle& battle, const Numbers& n) : EnemyRule(battle, 24), extra(int(n[0])) {}
	EnemyTerms GetTerms() const override { return {.factor = float(CountAttacks())}; }
	int CountAttacks() const override { return 1 + extra; }

private:
	void Begin(AttachReason) override {
		Listen(battle.events.enemyActing, &EnemyAttributeExtraAttacks::OnEnemyActing);
	}
	void OnEnemyActing(EnemyActing& acting) {
		if (&acting.enemy == enemy) AttackAgain(acting, extra);
	}

	int extra;
};

// Gives back a share of what the team's attack has cost it.
class EnemyAttributeCounterStrike : public EnemyRule {
public:
	EnemyAttributeCounterStrike(Battle& battle, const Numbers& n) : EnemyRule(battle, 23), share(n[0]) {}
	EnemyTerms GetTerms() const override { return {.amount = share}; }

private:
	void Begin(AttachReason) override {
		Listen(battle.events.enemyDamageDealt, &EnemyAttributeCounterStrike::OnDamageDealt);
		Listen(battle.events.enemyPhaseStarted, &EnemyAttributeCounterStrike::OnEnemyPhaseStarted);
		Listen(battle.events.turnStarted, &EnemyAttributeCounterStrike::OnTurnStarted);
	}
	void OnDamageDealt(EnemyDamageDealt& hit) {
		// Sums the normal hits of the turn, so that the answer is one blow for the attack as a
		// whole; other kinds of hit add nothing.
		if (&hit.target == enemy && (hit.hitKind & normalHit)) received += hit.damage;
	}
	void OnEnemyPhaseStarted() {
		// Without damage there is nothing to return, and an inactive enemy doesn't answer. 10000
		// received at a share of 0.25 makes a blow of 2500.
		if (received <= 0 || !enemy->IsActive()) return;
		DelayEnemyPhase(0.4f);
		battle.rules.EnemyShootsTeamWith(*enemy, received * share);
	}
	// Without this reset, damage already answered would be returned again in the next enemy phase.
	void OnTurnStarted() { received = 0; }

	float share, received = 0; // in this turn
};

// Multiplies the enemy's hits, unless their amount is fixed.
class EnemyRage : public EnemyRule {
public:
	using EnemyRule::EnemyRule;

protected:
	void Begin(AttachReason) override {
		Listen(battle.events.teamHitIncoming, &EnemyRage::OnTeamHit);
		Listen(battle.events.enemyDamageDealt, &EnemyRage::OnDamageDealt);
	}
	virtual float Factor() const = 0;

private:
	void OnTeamHit(TeamHitIncoming& hit) {
		if (hit.attacker == enemy && !hit.fixedAmount) hit.damage *= Factor();
	}
	// What hurts it may make it dangerous.
	void OnDamageDealt(EnemyDamageDealt& hit) {
		if (&hit.target == enemy) Run(LookForDanger());
	}
	Coroutine LookForDanger() {
		// EnemyAttributeDeathStrike compares hp with the damage of this same event, so hp isn't
		// lowered yet when it is raised. Waiting a frame lets the marks be judged by the new hp,
		// on which factors such as that of EnemyAttributeEnrage depend.
		co_await NextFrame();
		battle.rules.UpdateDangerMarks();
	}
};

// Its attack also takes a fifth of the team's greatest hit points, and heals it by as many.
class EnemyAttributeDrain : public EnemyRule {
public:
	EnemyAttributeDrain(Battle& battle, const Numbers& n) : EnemyRule(battle, 203), share(n[0]) {}
	EnemyTerms GetTerms() const override { return {.amount = share}; }

private:
	void Begin(AttachReason) override {
		Listen(battle.events.teamHitIncomingLate, &EnemyAttributeDrain::OnTeamHit);
	}
	void OnTeamHit(TeamHitIncoming& hit) {
		if (hit.attacker != enemy) return;
		// Set for previews too, so that they tell the whole loss; the heal below is for real hits
		// alone. A team with a maximum of 20000 loses 4000 at a share of 0.2.
		hit.drained = battle.team.maxHp * share;
		if (!hit.preview) Run(Feast(hit.drained));
	}
	Coroutine Feast(float taken) {
		BattleHold hold = battle.TakeHold();
		battle.observer.ShowEffect({.name = "feast", .enemy = enemy, .seconds = 0.4f});
		co_await Seconds(0.4f);
		enemy->Heal(taken);
	}

	float share;
};

// Heals whoever of them is about to act by a share of the team's greatest hit points.
class EnemyAttributeAllyHeal : public EnemyRule {
public:
	EnemyAttributeAllyHeal(Battle& battle, const Numbers& n) : EnemyRule(battle, 207), share(n[0]) {}
	EnemyTerms GetTerms() const override { return {.amount = share}; }

private:
	void Begin(AttachReason) override {
		Listen(battle.events.enemyActing, &EnemyAttributeAllyHeal::OnEnemyActing);
	}
	// There is no comparison with its own enemy here: whoever acts is healed, be it the owner or
	// an ally.
	void OnEnemyActing(EnemyActing& acting) { acting.enemy.Heal(battle.team.maxHp * share); }

	float share;
};

// Changes now and then how it fights: it hits harder, is hurt less, or attacks twice but more weakly.
class EnemyAttributeStance : public EnemyRule {
public:
	EnemyAttributeStance(Battle& battle, const Numbers&) : EnemyRule(battle, 0) {}
	int CountAttacks() const override { return stance == Quick ? 2 : 1; }

private:
	enum Stance { Fierce = 1, Guarded, Quick };

	void TakeForm(AttachReason) override { Show(); }
	void Begin(AttachReason) override {
		Listen(battle.events.teamHitIncoming, &EnemyAttributeStance::OnTeamHit);
		Listen(battle.events.enemyHitting, &EnemyAttributeStance::OnEnemyHitting);
		Listen(battle.events.enemyActing, &EnemyAttributeStance::OnEnemyActing);
		Listen(battle.events.turnStarted, &EnemyAttributeStance::OnTurnStarted);
	}
	void Save(WordWriter& words) const override {
		words.Add(keeps);
		words.Add(stance);
	}
	void Load(WordReader& words) override {
		keeps = words.Next();
		stance = std::clamp(words.Next(), int(Fierce), int(Quick));
		// Attach came first and showed the default stance, so the mark has to be replaced by that
		// of the loaded one.
		Show();
	}
	void Show() {
		constexpr int firstSign = 204;
		enemy->RemoveAttributeMark();
		// Fierce shows 204, Guarded 205 and Quick 206, so the order of the enum must match that of
		// the marks.
		enemy->ShowAttributeMark(firstSign + stance - Fierce);
	}
	// Every other turn at most, and only in the one after its attack.
	void OnTurnStarted() {
		if (!enemy->IsActive()) return;
		const auto& stats = enemy->stats;
		// False means that a stance is drawn this turn. After a draw the first term forces true,
		// so the next turn keeps what it has. Otherwise a draw needs the countdown to stand one
		// below the interval: with an interval of 3, at 2 turns left.
		keeps = !keeps || stats.turnsToAttack + 1 != stats.attackInterval;
		if (keeps) return;
		const int next = DrawInt(Fierce, Quick + 1);
		if (std::exchange(stance, next) == next) return;
		Show();
		constexpr std::array colours{0, 2, 3, 1}; // of fire, wood and water
		battle.observer.ShowEffect({.name = "stance", .element = colours[stance], .enemy = enemy});
	}
	void OnTeamHit(TeamHitIncoming& hit) {
		// Quick strikes twice at 0.8, which is 1.6 times in sum, against 1.5 times in one hit for
		// Fierce: 1000 becomes 800 and 800, or 1500.
		if (hit.attacker == enemy && stance != Guarded) hit.damage *= stance == Fierce ? 1.5f : 0.8f;
	}
	void OnEnemyHitting(EnemyHitting& hit) {
		if (&hit.target == enemy && stance == Guarded) hit.damage /= 2;
	}
	void OnEnemyActing(EnemyActing& acting) {
		if (&acting.enemy == enemy) AttackAgain(acting, CountAttacks() - 1);
	}

	int stance = Fierce;
	bool keeps = true;
};

// By the number of members of one type.
class EnemyAttributeTypeRage : public EnemyRage {
public:
	EnemyAttributeTypeRage(Battle& battle, const Numbers& n)
		: EnemyRage(battle, MarkOf({0, 56, 52, 54, 55, 57, 0, 0, 53}, n[0])), type(int(n[0])) {}

private:
	float Factor() const override {
		const auto count = std::ranges::count_if(
			battle.rules.members, [this](const auto& member) { return member->stats.type == type; });
		// Counted afresh for each hit. Three members of the type give 2.2; five reach the cap of 3
		// and a sixth adds nothing.
		return std::min(1 + float(count) * 0.4f, 3.f);
	}

	int type;
};

// By what it has lost, tenfold or twentyfold at last, and then it also attacks twice.
class EnemyAttributeEnrage : public EnemyRage {
public:
	EnemyAttributeEnrage(Battle& battle, const Numbers& n)
		: EnemyRage(battle, 18), fierce(n[0]), secondAttackRatio(n[1]) {}
	EnemyTerms GetTerms() const override { return {.factor = Highest()}; }
	int CountAttacks() const override {
		return enemy->stats.hp <= secondAttackRatio * enemy->stats.maxHp ? 2 : 1;
	}

private:
	void Begin(AttachReason reason) override {
		// The base's handlers apply Factor and refresh the danger marks; without this call just
		// the second attack would work.
		EnemyRage::Begin(reason);
		Listen(battle.events.enemyActing, &EnemyAttributeEnrage::OnEnemyActing);
	}
	float Highest() const { return fierce ? 20 : 10; }
	float Factor() const override {
		const float ratio = enemy->stats.HpRatio();
		// Runs in a straight line from one factor at the high ratio to another at the low one. At
		// a ratio of 0.425 the milder form gets 2 + 0.5 * 3 = 3.5 and the fierce one 3 + 0.5 * 7 =
		// 6.5. Neighbouring ranges share their end values, so the factor doesn't jump at 0.5, 0.35
		// or 0.2.
		const auto between = [ratio](float high, float low, float from, float to) {
			return from + (high - ratio) / (high - low) * (to - from);
		};
		if (ratio <= 0.2f) return Highest();
		if (ratio <= 0.35f) return fierce ? between(0.35f, 0.2f, 10, 20) : between(0.35f, 0.2f, 5, 10);
		if (ratio <= 0.5f) return fierce ? between(0.5f, 0.35f, 3, 10) : between(0.5f, 0.35f, 2, 5);
		return between(1, 0.5f, 1, fierce ? 3 : 2);
	}
	void OnEnemyActing(EnemyActing& acting) {
		if (&acting.enemy == enemy) AttackAgain(acting, CountAttacks() - 1);
	}

	bool fierce;
	float secondAttackRatio;
};

// The same, but evenly and not so far.
class EnemyAttributeLowHpRage : public EnemyRage {
public:
	EnemyAttributeLowHpRage(Battle& battle, const Numbers& n)
		: EnemyRage(battle, 190), highest(n[0]), threshold(n[1]) {}
	EnemyTerms GetTerms() const override { return {.factor = highest}; }

private:
	float Factor() const override {
		const float ratio = enemy->stats.HpRatio();
		if (ratio <= threshold) return highest;
		// 0.8 is the distance from full to the threshold of 0.2 that the table gives, so the line
		// meets highest exactly there; another threshold needs another divisor. With highest 3, a
		// ratio of 0.6 gives 1 + 0.5 * 2 = 2.
		return 1 + (1 - ratio) / 0.8f * (highest - 1);
	}

	float highest, threshold;
};

// Its attack takes a share of the team's greatest hit points, whatever its own strength.
class EnemyAttributeHpFractionStrike : public EnemyRule {
public:
	EnemyAttributeHpFractionStrike(Battle& battle, const Numbers& n)
		: EnemyRule(battle, MarkFor(n[0])), share(n[0]), hitKind(int(n[1])) {}
	EnemyTerms GetTerms() const override { return {.amount = share}; }

private:
	static int MarkFor(float share) {
		constexpr std::pair<float, int> marks[] = {
			{0.85f, 124}, {0.75f, 123}, {0.65f, 42}, {0.45f, 44}, {0.35f, 43}};
		// The first bound below the share wins, so they must stay in falling order. They lie
		// between the shares in use, which keeps float rounding from mattering: 0.7 passes 0.65
		// and gets 42, while 0.3 passes none and gets 122.
		for (const auto& [above, mark] : marks)
			if (share > above) return mark;
		return 122;
	}
	void Begin(AttachReason) override {
		Listen(battle.events.teamHitSetup, &EnemyAttributeHpFractionStrike::OnTeamHitSetup);
	}
	void OnTeamHitSetup(TeamHitSetup& hit) {
		if (hit.attacker != enemy) return;
		hit.fixedAmount = true;
		hit.hitKind |= hitKind;
		// Replaces the amount instead of scaling it: 20000 at a share of 0.7 becomes -14000.
		// fixedAmount keeps EnemyRage from multiplying it afterwards.
		hit.damage = -battle.team.maxHp * share;
	}

	float share;
	int hitKind;
};

// Nothing softens or answers its attack.
class EnemyAttributeHitKindOverride : public EnemyRule {
public:
	EnemyAttributeHitKindOverride(Battle& battle, const Numbers&) : EnemyRule(battle, 26) {}

private:
	void Begin(AttachReason) override {
		Listen(battle.events.teamHitSetup, &EnemyAttributeHitKindOverride::OnTeamHitSetup);
	}
	void OnTeamHitSetup(TeamHitSetup& hit) {
		if (hit.attacker != enemy) return;
		hit.hitKind |= UncutTeamHit;
		hit.noReaction = true;
	}
};

// Strikes the team when it falls. Some do so only if the team's attack has felled it, and not a skill.
class EnemyAttributeDeathStrike : public EnemyRule {
public:
	EnemyAttributeDeathStrike(Battle& battle, const Numbers& n)
		: EnemyRule(battle, n[1] ? 202 : 95), amount(n[0]), sparesSkills(n[1]), hitKind(int(n[2])) {}
	EnemyTerms GetTerms() const override { return {.amount = amount}; }

private:
	void Begin(AttachReason) override {
		Listen(battle.events.enemyDamageDealt, &EnemyAttributeDeathStrike::OnDamageDealt);
	}
	void Save(WordWriter& words) const override { words.Add(struck); }
	void Load(WordReader& words) override { struck = words.Next(); }
	void OnDamageDealt(EnemyDamageDealt& hit) {
		// A hit fells it when it is at least as large as the remaining hp. The exchange stands
		// last so that struck is set by such a hit and not by a weaker one before it; further hits
		// on the fallen enemy then start no second strike.
		if (&hit.target != enemy || enemy->stats.hp > hit.damage || std::exchange(struck, true)) return;
		if (!sparesSkills || !battle.events.IsPrimaryHit(hit.hitKind)) Run(Strike());
	}
	Coroutine Strike() {
		BattleHold hold = battle.TakeHold();
		battle.observer.ShowEffect({.name = "deathStrike", .element = enemy->stats.element, .enemy = enemy});
		battle.rules.SlowDown(0.2f, 0.3f);
		co_await Seconds(0.45f);
		// This handler lives as long as setup, that is until Strike ends, so it adds the kind to
		// the blow below and not to the enemy's ordinary attacks.
		const Connection setup = battle.events.teamHitSetup.Connect([this](TeamHitSetup& hit) {
			if (hit.attacker == enemy && !hit.preview) hit.hitKind |= hitKind;
		});
		battle.rules.HitTeam(-amount, enemy, enemy->stats.element, false);
	}

	float amount;
	bool sparesSkills;
	int hitKind;
	bool struck = false;
};
