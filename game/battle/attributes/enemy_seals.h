/*
 * Hinders the player through counters and flags that other parts of the battle read, for as long
 * as the enemy's rule works. EnemyRule calls Begin once when the rule starts to work and End when
 * it stops, so whatever Begin raises or a listener sets has to be undone in End. Effects that
 * several enemies can cause together are kept as counters, not flags, so that one enemy's fall
 * doesn't lift what another still imposes. The rules that act over time listen to battle events in
 * Begin.
 */
#pragma once

#include "game/battle/attributes/enemy_rule.h"

// Enemies that hinder the player while they stand.

class EnemyAttributeMoveTimeLimit : public EnemyRule {
public:
	EnemyAttributeMoveTimeLimit(Battle& battle, const Numbers&) : EnemyRule(battle, 13) {}

private:
	void Begin(AttachReason) override {
		// With two such enemies the counter stands at 2, and the first End leaves it at 1.
		++battle.skills.moveTimeLimits;
		battle.board.moveTime = PuzzleBoard::limitedMoveTime;
	}
	void End() override { --battle.skills.moveTimeLimits; }
};

// No member can use its skill.
class EnemyAttributeSkillSeal : public EnemyRule {
public:
	EnemyAttributeSkillSeal(Battle& battle, const Numbers&) : EnemyRule(battle, 30) {}

private:
	void Begin(AttachReason) override { ++battle.rules.skillBlockCount; }
	void End() override { --battle.rules.skillBlockCount; }
};

// Skills can't leave anything on enemies.
class EnemyAttributeActiveSkillBlock : public EnemyRule {
public:
	EnemyAttributeActiveSkillBlock(Battle& battle, const Numbers&) : EnemyRule(battle, 31) {}

private:
	void Begin(AttachReason) override { ++battle.skills.enemyStatusBlocks; }
	void End() override { --battle.skills.enemyStatusBlocks; }
};

// Must be felled within one turn.
class EnemyAttributeTurnRegen : public EnemyRule {
public:
	EnemyAttributeTurnRegen(Battle& battle, const Numbers&) : EnemyRule(battle, 82) {}

private:
	void Begin(AttachReason) override {
		Listen(battle.events.turnStarted, &EnemyAttributeTurnRegen::OnTurnStarted);
	}
	void OnTurnStarted() {
		const auto& stats = enemy->stats;
		// Heals just what is missing, so a hit that leaves 1 of 500 is made up with 499 at the
		// next turn's start.
		if (enemy->IsActive() && stats.hp < stats.maxHp) enemy->Heal(stats.maxHp - stats.hp);
	}
};

// Binds two members every third turn; they can't use their skills for some turns.
class EnemyAttributeMemberBind : public EnemyRule {
public:
	// There is one entry per member, so the members must be in place before this rule is made.
	EnemyAttributeMemberBind(Battle& battle, const Numbers& n)
		: EnemyRule(battle, 191), shortest(int(n[0])), end(int(n[1])),
		  turnsLeft(battle.rules.members.size()) {}

private:
	void Begin(AttachReason reason) override {
		Listen(battle.events.enemyPhaseStarted, &EnemyAttributeMemberBind::OnEnemyPhaseStarted);
		if (reason == AttachReason::Start) BindTwo();
	}
	void End() override {
		// Members this enemy hasn't bound are passed over, because SetTurns with 0 would let them
		// act again.
		for (std::size_t i = 0; i < turnsLeft.size(); ++i)
			if (turnsLeft[i] > 0) SetTurns(i, 0);
	}
	void Save(WordWriter& words) const override {
		words.Add(phaseCount);
		for (const int turns : turnsLeft) words.Add(turns);
	}
	void Load(WordReader& words) override {
		// Reads in the order of Save. Zeros are read too, or the reader would fall out of step.
		phaseCount = words.Next();
		for (std::size_t i = 0; i < turnsLeft.size(); ++i)
			if (const int turns = words.Next(); turns > 0) SetTurns(i, turns);
	}

	void OnEnemyPhaseStarted() {
		if (!enemy->IsActive()) return;
		// The count is tested before it goes up, so binding falls on the first, fourth and seventh
		// phase in which the enemy is active. The countdown below follows at once: a fresh binding
		// of 3 turns leaves this phase with 2.
		if (phaseCount++ % 3 == 0) BindTwo();
		for (std::size_t i = 0; i < turnsLeft.size(); ++i)
			if (turnsLeft[i] > 0) SetTurns(i, turnsLeft[i] - 1);
	}
	void BindTwo() {
		const int count = int(turnsLeft.size());
		// A drawn member who can't act is skipped, not replaced, so fewer than two may be bound
		// and a running binding isn't prolonged.
		for (const int i : battle.random.RandomDistinctPair(0, count, BattleRandom::Attributes))
			if (battle.rules.members[i]->canAct) Bind(i, DrawInt(shortest, end));
	}
	void Bind(std::size_t position, int turns) {
		SetTurns(position, turns);
		battle.observer.ShowEffect({.name = "bind",
			.enemy = enemy,
			.member = battle.rules.members[position].get(),
			.amount = float(turns)});
	}
	void SetTurns(std::size_t position, int turns) {
		auto& member = *battle.rules.members[position];
		// The own count and the member's two fields must change together: 1 still blocks the
		// member, 0 frees it.
		turnsLeft[position] = turns;
		member.canAct = turns == 0;
		member.boundTurns = turns;
		battle.observer.SignsChanged();
	}

	// Turns are drawn from shortest up to end - 1: 2 and 5 give 2, 3 or 4.
	int shortest, end;
	std::vector<int> turnsLeft; // by member; 0 for those it hasn't bound
	int phaseCount = 0;
};

// Some of the gems that come after a match don't show their kind. With the last such enemy all show it again.
class EnemyAttributeGemLock : public EnemyRule {
public:
	EnemyAttributeGemLock(Battle& battle, const Numbers& n)
		: EnemyRule(battle, 90), chance(n[0]), most(int(n[1])) {}

private:
	void Begin(AttachReason) override {
		++battle.skills.gemLocks;
		Listen(battle.events.gemsCleared, &EnemyAttributeGemLock::OnGemsCleared);
		Listen(battle.events.clearingFinished, &EnemyAttributeGemLock::OnClearingFinished);
		Listen(battle.events.teamRevived, &EnemyAttributeGemLock::ShowAll);
	}
	void End() override {
		// A hidden gem doesn't tell which enemy hid it, so nothing is shown before the last one
		// stops.
		if (--battle.skills.gemLocks == 0) ShowAll();
	}
	void OnGemsCleared(GemsCleared& cleared) {
		for (auto* gem : cleared.gems) gem->hidden = false;
	}
	void OnClearingFinished() {
		// The limit holds for the whole board: with most at 5 and 3 gems hidden, 2 more may
		// follow. It can be negative when another enemy allows more, hence the test for <= 0.
		auto left = most - std::ranges::count_if(battle.board.gems, &PuzzleGem::hidden);
		for (auto* gem : battle.board.gems) {
			if (!gem->matched) continue;
			// Drawn before the other tests, so the number of draws depends on the matched gems
			// alone, not on the limit.
			const bool isChosen = battle.random.RandomChance(chance, BattleRandom::Attributes);
			if (!isChosen || gem->hidden || left <= 0) continue;
			gem->hidden = true;
			--left;
		}
	}
	void ShowAll() {
		for (auto* gem : battle.board.gems)
			if (std::exchange(gem->hidden, false)) gem->RefreshFace();
	}

	float chance;
	int most;
};
