/*
 * Rules that step in when an enemy would fall. One cuts the hit short; the others let the enemy go
 * down with fakeDefeat set, which keeps it hidden but able to return through Revive. An enemy with
 * a second form still to come is left to that change first, and a rule calls Stop once it has no
 * more to do. Revivals run as coroutines that take a hold on the battle, wait for their effect and
 * then move the hold into Revive.
 */
#pragma once

#include "game/battle/attributes/enemy_rule.h"

// Enemies that don't fall as others do.

// A hit that should fell it leaves it 1, if it was still strong enough when the turn or a skill began.
class EnemyAttributeEndure : public EnemyRule {
public:
	// n[2] counts only if n[1] is set: {0.2, 1, 5} heals five times the damage done, so a hit of
	// 1000 on the team gives it 5000. With a recovery of 0 Begin leaves out that handler.
	EnemyAttributeEndure(Battle& battle, const Numbers& n)
		: EnemyRule(battle, 99), threshold(n[0]), recovery(n[1] ? n[2] : 0) {}
	EnemyTerms GetTerms() const override { return {.amount = threshold}; }

private:
	void TakeForm(AttachReason) override { Look(); }
	void Begin(AttachReason) override {
		Listen(battle.events.enemyHit, &EnemyAttributeEndure::OnEnemyHit);
		Listen(battle.events.turnStarted, &EnemyAttributeEndure::Look);
		Listen(battle.events.activeSkillUsed, &EnemyAttributeEndure::OnSkillUsed);
		if (recovery > 0) Listen(battle.events.teamHitIncomingLate, &EnemyAttributeEndure::OnTeamHit);
	}
	void Save(WordWriter& words) const override { words.Add(endures); }
	// Attach has already looked at the present hp, which may have dropped since the turn began, so
	// the saved answer must override that one.
	void Load(WordReader& words) override { endures = words.Next(); }
	void Look() { endures = enemy->stats.hp >= enemy->stats.maxHp * threshold; }
	void OnSkillUsed(ActiveSkill&) { Look(); }
	void OnEnemyHit(EnemyHit& hit) {
		// endures isn't renewed between the hits of an attack, so after one hit has left it 1, the
		// next is cut to 0. When the next turn starts, 1 is normally below the threshold and it
		// can fall. The max keeps an hp under 1 from giving negative damage.
		if (&hit.target == enemy && endures && hit.damage >= enemy->stats.hp)
			hit.damage = std::max(enemy->stats.hp - 1, 0.f);
	}
	// What it does to the team heals it.
	void OnTeamHit(TeamHitIncoming& hit) {
		if (hit.attacker == enemy && !hit.preview) enemy->Heal(-hit.damage * recovery);
	}

	float threshold, recovery;
	bool endures = false;
};

// Rises once, with more of everything.
class EnemyAttributeReviveStronger : public EnemyRule {
public:
	EnemyAttributeReviveStronger(Battle& battle, const Numbers& n)
		: EnemyRule(battle, 101), factor(n[0]), risesLeft(int(n[1])) {}

private:
	void TakeForm(AttachReason) override { PromiseNothingMore(); }
	void Begin(AttachReason) override {
		Listen(battle.events.enemyPhaseStarted, &EnemyAttributeReviveStronger::OnEnemyPhaseStarted);
	}
	void PromiseNothingMore() {
		if (risesLeft == 0) enemy->RemoveAttributeMark();
	}
	void Save(WordWriter& words) const override {
		words.Add(risesLeft);
		words.Add(stronger);
		words.Add(isRising);
		words.AddFloat(enemy->stats.hp);
	}
	// Reads in the order of Save, and takes hp even when it goes unused, so that the reader ends
	// up behind this rule's words. Growth comes before hp because the limit is the multiplied
	// maximum.
	void Load(WordReader& words) override {
		risesLeft = words.Next();
		PromiseNothingMore();
		if (words.Next()) GrowStronger();
		if (words.Next()) Run(RiseAfterResume());
		const float hp = words.NextFloat();
		if (stronger) enemy->stats.hp = std::min(hp, enemy->stats.maxHp);
	}
	void OnDefeated() override {
		if (enemy->stats.hasSecondForm) return;
		if (risesLeft <= 0) {
			Stop();
			return;
		}
		--risesLeft;
		enemy->fakeDefeat = isRising = true;
		// While the team's attack is running the rise waits for the enemy phase; otherwise it
		// starts at once.
		risesLater = battle.board.attackRunning;
		if (!risesLater) Run(Rise(battle.TakeHold()));
	}
	// Whom the team's attack has felled.
	void OnEnemyPhaseStarted() {
		if (std::exchange(risesLater, false)) Run(Rise(battle.TakeHold()));
	}
	Coroutine RiseAfterResume() {
		co_await NextFrame();
		co_await Rise(battle.TakeHold());
	}
	Coroutine Rise(BattleHold hold) {
		battle.observer.ShowEffect({.name = "rise", .element = enemy->stats.element, .enemy = enemy});
		co_await Seconds(1.2f);
		enemy->fakeDefeat = isRising = false;
		// If it is no longer hidden, it has come back in another way, so it neither grows nor is
		// revived again. The hold is then released as the coroutine ends.
		if (!enemy->isHidden) co_return;
		GrowStronger();
		enemy->Revive(std::move(hold));
	}
	void GrowStronger() {
		stronger = true;
		// Multiplies in place, so it must run once per rise: at a factor of 2 an attack of 500
		// becomes 1000. Load repeats it by the flag stronger, which stands for a single growth, as
		// the table's one rise needs.
		for (float* number : {&enemy->stats.maxHp, &enemy->stats.attack, &enemy->stats.defence})
			*number *= factor;
	}

	float factor;
	int risesLeft;
	bool stronger = false, isRising = false, risesLater = false;
};

// When it acts while its twin is down, it brings that back instead of attacking. The last enemy to fall takes
// with it whoever is down.
class EnemyAttributeTwinRevival : public EnemyRule {
public:
	EnemyAttributeTwinRevival(Battle& battle, const Numbers&) : EnemyRule(battle, 88) {}
	EnemyBonds GetBonds() const override { return {.twin = FindTwin()}; }

private:
	void TakeForm(AttachReason) override { enemy->fadeValue = 0.2f; }
	void Begin(AttachReason) override {
		Listen(battle.events.enemyActing, &EnemyAttributeTwinRevival::OnEnemyActing);
		for (auto* other : battle.rules.enemies)
			if (other != enemy) Listen(other->onDefeated, &EnemyAttributeTwinRevival::OnOtherDefeated);
	}
	void OnDefeated() override {
		if (enemy->stats.hasSecondForm) return;
		// To wait for a revival it needs a twin and someone still standing.
		// EnemyAttributeAllyGuard may have set fakeDefeat as well, so the flag itself, not this
		// test, decides about Stop.
		if (FindTwin() && IsAnyoneStanding()) enemy->fakeDefeat = true;
		if (!enemy->fakeDefeat) Stop();
	}
	void OnOtherDefeated() {
		if (!enemy->isHidden || IsAnyoneStanding()) return;
		// The fake defeat is undone first, so that Defeat finds an ordinary enemy about to fall
		// and not one waiting to be revived.
		enemy->isHidden = enemy->outOfPlay = enemy->fakeDefeat = false;
		enemy->defeatPending = true;
		enemy->Defeat();
	}
	void OnEnemyActing(EnemyActing& acting) {
		auto* twin = FindTwin();
		if (&acting.enemy != enemy || !twin || !twin->isHidden) return;
		acting.attacks = false;
		Run(ReviveTwin(*twin));
	}
	Coroutine ReviveTwin(EnemyInstance& twin) {
		BattleHold hold = battle.TakeHold();
		battle.observer.ShowEffect({.name = "revive", .enemy = enemy});
		co_await Seconds(2);
		// The twin may have been brought back during the two seconds, and must not be revived a
		// second time.
		if (!twin.isHidden) co_return;
		twin.Revive(std::move(hold));
		++twin.stats.turnsToAttack;
		twin.RefreshCountdown();
	}

	EnemyInstance* FindTwin() const {
		for (auto* other : battle.rules.enemies) {
			// A twin that is down is out of play but hidden, so it still counts. The cast below
			// looks at the attribute itself and doesn't see inside an EnemyAttributePair.
			const bool isThere = !other->outOfPlay || other->isHidden || other->changingForm;
			if (other != enemy && isThere &&
				dynamic_cast<EnemyAttributeTwinRevival*>(other->stats.attribute.get()))
				return other;
		}
		return nullptr;
	}
	bool IsAnyoneStanding() const {
		return std::ranges::any_of(battle.rules.enemies, [](const EnemyInstance* other) {
			return other->IsActive() || other->changingForm ||
				   (other->defeatPending && other->stats.hasSecondForm);
		});
	}
};

// The others protect it, and when all of them are down it brings them back instead of attacking. They fall
// for good only with it.
class EnemyAttributeAllyGuard : public EnemyRule {
public:
	EnemyAttributeAllyGuard(Battle& battle, const Numbers&) : EnemyRule(battle, 89) {}
	EnemyBonds GetBonds() const override {
		EnemyBonds bonds;
		for (const auto* other : battle.rules.enemies)
			if (IsGuard(*other)) bonds.guards.push_back(other);
		return bonds;
	}

private:
	void Begin(AttachReason) override {
		Listen(battle.events.teamAttackComputed, &EnemyAttributeAllyGuard::OnTeamAttackComputed);
		Listen(battle.events.enemyHit, &EnemyAttributeAllyGuard::OnEnemyHit);
		Listen(battle.events.enemyActing, &EnemyAttributeAllyGuard::OnEnemyActing);
		Listen(enemy->onFallen, &EnemyAttributeAllyGuard::OnFallen);
		// These connections are kept apart from Listen because the handler has to know which enemy
		// fell; End must therefore drop them itself.
		for (auto* other : battle.rules.enemies)
			if (other != enemy)
				defeats.push_back(other->onDefeated.Connect([this, other] { Catch(*other); }));
	}
	void End() override { defeats.clear(); }
	// It may be one of those who are brought back.
	void OnDefeated() override {}
	void Catch(EnemyInstance& other) {
		if (enemy->IsActive() || enemy->changingForm || (enemy->defeatPending && enemy->stats.hasSecondForm))
			other.fakeDefeat = true;
	}
	void OnFallen() {
		Stop();
		battle.rules.MarkForRealDefeat(*enemy);
		for (auto* ally : battle.rules.enemies)
			if (ally != enemy && ally->defeatPending) ally->Defeat();
	}

	bool IsGuard(const EnemyInstance& other) const {
		return &other != enemy && (!other.outOfPlay || other.changingForm);
	}
	bool IsAlone() const {
		return std::ranges::none_of(
			battle.rules.enemies, [this](const EnemyInstance* other) { return IsGuard(*other); });
	}
	void OnTeamAttackComputed() { wasGuarded = !IsAlone(); }
	void OnEnemyHit(EnemyHit& hit) {
		if (&hit.target == enemy && !IsAlone()) Shield(hit);
	}
	void OnEnemyActing(EnemyActing& acting) {
		if (&acting.enemy != enemy || !IsAlone()) return;
		// Those who fell only now get time to fade.
		const float delay = wasGuarded ? 1 : 0;
		for (auto* ally : battle.rules.enemies) {
			if (!ally->isHidden) continue;
			// Set inside the loop, so that an enemy with nobody to bring back attacks as usual.
			acting.attacks = false;
			// ReviveAlly needs delay + 0.3 seconds, so 0.4 leaves a tenth to spare: 1.4 seconds if
			// guards stood when the attack began, else 0.4. The allies return side by side, which
			// is why the longest wait is taken and not the sum.
			acting.extraWait = std::max(acting.extraWait, delay + 0.4f);
			Run(ReviveAlly(*ally, delay));
		}
	}
	Coroutine ReviveAlly(EnemyInstance& ally, float delay) {
		BattleHold hold = battle.TakeHold();
		co_await Seconds(delay);
		battle.observer.ShowEffect({.name = "revive", .enemy = &ally});
		co_await Seconds(0.3f);
		ally.Revive(std::move(hold));
	}

	bool wasGuarded = false;         // when this turn's attack began
	std::vector<Connection> defeats; // of the others
};
