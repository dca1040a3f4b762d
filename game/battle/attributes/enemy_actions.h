/*
 * Lets enemies act beside their attacks, on one of two schedules. PeriodicAction counts enemy
 * phases and calls Act when the period is full; EnemyAttributeOnAppear calls Trigger once after
 * the enemies have appeared, and holds the player's input until then. The derived classes supply
 * the action itself and take its strength from their numbers. Entrances share the flag enemyEnters
 * so that they don't overlap, and acted is saved so that a battle that is taken up again doesn't
 * repeat them.
 */
#pragma once

#include "game/battle/attributes/enemy_rule.h"
#include "game/battle/rules/skill.h"

// Enemies that do something else than attack, every few turns or once when they appear.

class PeriodicAction : public EnemyRule {
public:
	PeriodicAction(Battle& battle, int mark, float period, float seconds)
		: EnemyRule(battle, mark), period(int(period)), seconds(seconds) {}

	// Derived classes add to this through GetOwnTerms, but the turns are filled in here last. With
	// a period of 3 and a count of 1 it tells 2.
	EnemyTerms GetTerms() const final {
		EnemyTerms terms = GetOwnTerms();
		terms.turns = period - count;
		return terms;
	}

protected:
	virtual void Act() = 0;
	virtual EnemyTerms GetOwnTerms() const { return {}; }

private:
	void Begin(AttachReason) override {
		Listen(battle.events.enemyPhaseStarted, &PeriodicAction::OnEnemyPhaseStarted);
	}
	void Save(WordWriter& words) const override { words.Add(count); }
	void Load(WordReader& words) override { count = words.Next(); }
	void OnEnemyPhaseStarted() {
		// The count rises only when the first two tests let it, so a phase that the enemy spends
		// frozen or inactive doesn't bring the action nearer. With a period of 3 it acts in the
		// third phase that counts.
		if (enemy->frozen || !enemy->IsActive() || ++count < period) return;
		count = 0;
		DelayEnemyPhase(seconds);
		Run(ActLater());
	}
	Coroutine ActLater() {
		// The hold belongs to the coroutine and lasts through the pause until Act has returned.
		BattleHold hold = battle.TakeHold();
		battle.observer.ShowEffect({.name = "enemyAction", .element = enemy->stats.element, .enemy = enemy});
		co_await Seconds(0.6f);
		Act();
	}

	int period, count = 0;
	float seconds;
};

// Heals the team.
class EnemyAttributeTimedBlast : public PeriodicAction {
public:
	EnemyAttributeTimedBlast(Battle& battle, const Numbers& n)
		: PeriodicAction(battle, 195, n[1], 2), amount(n[0]) {}

private:
	EnemyTerms GetOwnTerms() const override { return {.amount = amount}; }
	void Act() override { Run(HealTeam(amount)); }

	float amount;
};

// Makes all skills ready.
class EnemyAttributeChargeDrain : public PeriodicAction {
public:
	EnemyAttributeChargeDrain(Battle& battle, const Numbers& n) : PeriodicAction(battle, 196, n[0], 1.6f) {}

private:
	void Act() override { Run(ChargeSkills(1)); }
};

// Deals the board again.
class EnemyAttributeBoardRefresh : public PeriodicAction {
public:
	EnemyAttributeBoardRefresh(Battle& battle, const Numbers& n) : PeriodicAction(battle, 197, n[0], 1.5f) {}

private:
	void Act() override {
		battle.observer.PlaySound("change");
		battle.board.RedealBoard();
	}
};

// Turns gems of one kind into its own element, or into the one that it beats.
class EnemyAttributeGemConversion : public PeriodicAction {
public:
	EnemyAttributeGemConversion(Battle& battle, const Numbers& n)
		: PeriodicAction(battle, 100, n[1], 1.5f), kind(int(n[0])), toBeaten(n[2]) {}

private:
	EnemyTerms GetOwnTerms() const override {
		const int element = enemy->stats.element;
		// Act takes its target from here as well, so what the terms tell and what happens to the
		// gems agree, even after the enemy's element has changed.
		return {.from = kind, .to = toBeaten ? Element::GetBeatenElement(element) : element};
	}
	void Act() override {
		if (enemy->stats.element == Element::none) return;
		// The sound is left out when there is no gem of this kind to turn.
		if (std::ranges::count(battle.board.LowerGems(), kind, &PuzzleGem::kind) > 0)
			battle.observer.PlaySound("change");
		battle.board.ConvertGems(kind, GetOwnTerms().to, false);
	}

	int kind;
	bool toBeaten;
};

// --- Once, as soon as all enemies have appeared, one after the other. The player's first move comes after
// it.

class EnemyAttributeOnAppear : public EnemyRule {
public:
	using EnemyRule::EnemyRule;

protected:
	virtual Coroutine Trigger() = 0;
	bool HasActed() const { return acted; }

	void Begin(AttachReason) override {
		// A rule that has acted needs neither event, and so never holds the input again.
		if (acted) return;
		Listen(battle.events.waveStarted, &EnemyAttributeOnAppear::OnWaveStarted);
		Listen(battle.events.enemiesAppeared, &EnemyAttributeOnAppear::OnEnemiesAppeared);
	}
	void End() override { entrance.Release(); }
	void Save(WordWriter& words) const override { words.Add(acted); }
	void Load(WordReader& words) override { acted = words.Next(); }

private:
	void OnWaveStarted() {
		// Taken when the wave starts and not when the enemies have appeared, or the player could
		// move in between.
		if (!acted) entrance = battle.TakeInputHold();
	}
	void OnEnemiesAppeared() {
		if (!acted) Run(Act());
	}
	Coroutine Act() {
		// From here on the coroutine owns the hold; End can release it only as long as this hasn't
		// started.
		BattleHold hold = std::move(entrance);
		// Enemies that enter together take turns here. The flag is set below without a pause after
		// this loop, so the next one to look finds it set and goes on waiting.
		while (battle.board.actionPending || battle.skills.enemyEnters ||
			   battle.state.phase == Phase::TeamDown) // it may get up again
			co_await Seconds(0.05f);
		// The enemy may have fallen during the wait, or the battle may have left the running
		// phase. Then the action is skipped, but the input is still given back below.
		if (!acted && enemy->IsActive() && battle.state.phase == Phase::Running) {
			battle.skills.enemyEnters = true;
			battle.observer.ShowEffect(
				{.name = "enemyAction", .element = enemy->stats.element, .enemy = enemy});
			co_await Seconds(0.6f);
			// Set before Trigger, which may pause, so that a save made meanwhile already counts
			// the entrance as done.
			acted = true;
			co_await Trigger();
			battle.skills.enemyEnters = false;
		}
		battle.time.StartCoroutine(battle.stage.UnlockInputAfter(std::move(hold), 0.5f));
	}

	bool acted = false;
	BattleHold entrance;
};

class EnemyAttributeAppearStrike : public EnemyAttributeOnAppear {
public:
	EnemyAttributeAppearStrike(Battle& battle, const Numbers&) : EnemyAttributeOnAppear(battle, 84) {}

private:
	Coroutine Trigger() override {
		battle.rules.EnemyShootsTeam(*enemy);
		// Act waits for this too, so the next enemy enters only after the shot has had its time.
		co_await Seconds(0.5f);
	}
};

class EnemyAttributeAppearHeal : public EnemyAttributeOnAppear {
public:
	EnemyAttributeAppearHeal(Battle& battle, const Numbers& n)
		: EnemyAttributeOnAppear(battle, 98), amount(n[0]) {}
	EnemyTerms GetTerms() const override { return {.amount = amount}; }

private:
	Coroutine Trigger() override { return HealTeam(amount); }

	float amount;
};

class EnemyAttributeAppearSkillCharge : public EnemyAttributeOnAppear {
public:
	EnemyAttributeAppearSkillCharge(Battle& battle, const Numbers&) : EnemyAttributeOnAppear(battle, 97) {}

private:
	Coroutine Trigger() override { return ChargeSkills(1); }
};

class EnemyAttributeAppearBoardChange : public EnemyAttributeOnAppear {
public:
	EnemyAttributeAppearBoardChange(Battle& battle, const Numbers&) : EnemyAttributeOnAppear(battle, 96) {}

private:
	Coroutine Trigger() override {
		battle.observer.PlaySound("change");
		battle.board.RedealBoard();
		// Nothing waits here, but without co_return this would be no coroutine and Act would have
		// nothing to await.
		co_return;
	}
};

class EnemyAttributeAppearHpToOne : public EnemyAttributeOnAppear {
public:
	EnemyAttributeAppearHpToOne(Battle& battle, const Numbers&) : EnemyAttributeOnAppear(battle, 102) {}

private:
	Coroutine Trigger() override {
		// The change that leaves 1 HP: 500 HP give 1 - 500 = -499, and a team that has 1 already
		// gets 0.
		battle.rules.DamageTeamDirect(std::floor(1 - battle.team.hp));
		co_return;
	}
};

// The leader skills don't work while it stands.
class EnemyAttributeAppearLeaderSeal : public EnemyAttributeOnAppear {
public:
	EnemyAttributeAppearLeaderSeal(Battle& battle, const Numbers&) : EnemyAttributeOnAppear(battle, 193) {}

private:
	void Begin(AttachReason reason) override {
		EnemyAttributeOnAppear::Begin(reason);
		// A restored battle has to be sealed again without a new entrance. Load checks the same,
		// so it doesn't matter which of the two finds acted set first.
		if (HasActed()) Seal();
	}
	void End() override {
		EnemyAttributeOnAppear::End();
		// Resumes just what this enemy has suspended: one that goes before its entrance leaves the
		// leader skills alone.
		if (std::exchange(sealed, false)) PassiveSkill2::Resume(battle);
	}
	void Load(WordReader& words) override {
		EnemyAttributeOnAppear::Load(words);
		if (HasActed()) Seal();
	}
	Coroutine Trigger() override {
		Seal();
		co_return;
	}
	void Seal() {
		// The flag pairs one Suspend with one Resume, however often Seal is called.
		if (!std::exchange(sealed, true)) PassiveSkill2::Suspend(battle);
	}

	bool sealed = false;
};

// Takes some members the charge of their skills.
class EnemyAttributeChargeReset : public EnemyAttributeOnAppear {
public:
	EnemyAttributeChargeReset(Battle& battle, const Numbers& n)
		: EnemyAttributeOnAppear(battle, 29), count(int(n[0])) {}

private:
	Coroutine Trigger() override {
		const auto& members = battle.rules.members;
		// Limits the draw to the members there are: a count of 8 with 6 members gives 6.
		const int most = std::min(count, int(members.size()));
		const auto chosen = battle.random.PickRandomFromList(members, most, BattleRandom::Attributes);
		for (const auto& member : chosen)
			battle.observer.ShowEffect({.name = "drain", .enemy = enemy, .member = member.get()});
		co_await Seconds(0.4f);
		// The same members that got the effect lose their charge, 0.4 seconds after it began.
		for (const auto& member : chosen) member->ResetCharge();
	}

	int count;
};
