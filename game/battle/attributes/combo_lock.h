#pragma once

#include "game/battle/attributes/enemy_rule.h"

#include <array>

// Asks for a number of combos, another one each turn. Hits after that many hurt in full, near it less, and
// the enemy attacks more often the farther the move was off. Some hide the number until the move begins, and
// some attack every turn.
class EnemyAttributeComboLock : public EnemyRule {
public:
	EnemyAttributeComboLock(Battle& battle, const Numbers& n, bool hidden = false, bool everyTurn = false)
		: EnemyRule(battle, firstSign + (hidden ? 1 : 0) + (everyTurn ? 2 : 0)), fewest(int(n[0])),
		  most(int(n[1])), weights{n[2], n[3], n[4], n[5], n[6]}, hidden(hidden), everyTurn(everyTurn) {}
	EnemyDemand GetDemand() const override {
		if (hidden && !battle.board.actionPending) return {};
		return CountCombos(
			lock, weights[1] > 0 ? EnemyDemand::Measure::Nearly : EnemyDemand::Measure::Exactly);
	}

private:
	static constexpr int firstSign = 186; // each of the four kinds has its own

	void TakeForm(AttachReason reason) override {
		if (!everyTurn) return;
		enemy->stats.attackInterval = 1;
		if (reason == AttachReason::Resume) return;
		enemy->stats.turnsToAttack = 1;
		enemy->RefreshCountdown();
	}
	void Begin(AttachReason) override {
		Listen(battle.events.enemyHit, &EnemyAttributeComboLock::OnEnemyHit);
		Listen(battle.events.teamAttackStarting, &EnemyAttributeComboLock::OnTeamAttackStarting);
		Listen(battle.events.enemyActing, &EnemyAttributeComboLock::OnEnemyActing);
		Listen(battle.events.turnStarted, &EnemyAttributeComboLock::ChooseLock);
		ChooseLock();
	}
	void Save(WordWriter& words) const override { words.Add(lock); }
	void Load(WordReader& words) override { lock = std::clamp(words.Next(), fewest, most); }

	void ChooseLock() { lock = DrawInt(fewest, most + 1); }
	int Miss() const { return battle.board.comboCount - lock; }

	void OnEnemyHit(EnemyHit& hit) {
		if (&hit.target != enemy) return;
		const int miss = Miss();
		if ((hit.hitKind & foreignHit) || std::abs(miss) > 2) {
			Shield(hit);
			return;
		}
		const bool hurt = hit.damage > 1;
		hit.damage *= weights[miss + 2];
		hit.plainDamage *= weights[miss + 2];
		if (everyTurn && hurt && hit.damage < 1) hit.damage = hit.plainDamage = 1;
	}
	void OnTeamAttackStarting() {
		if (Miss() == 0) enemy->DelayCountdown();
	}
	void OnEnemyActing(EnemyActing& acting) {
		if (&acting.enemy != enemy) return;
		const int miss = std::abs(Miss());
		AttackAgain(acting, (hidden && everyTurn ? std::min(miss, lock) : miss) - 1);
	}

	int fewest, most;
	std::array<float, 5> weights; // from two combos too few to two too many
	bool hidden, everyTurn;
	int lock = 0;
};
