#pragma once

#include "game/battle/rules/battle.h"
#include "game/battle/rules/enemy_attribute.h"
#include "game/battle/rules/rule_table.h"
#include "game/battle/rules/snapshot.h"

#include <algorithm>
#include <array>
#include <cmath>

// An attribute that works while its enemy stands, and is told by a mark.
class EnemyRule : public EnemyAttribute {
public:
	EnemyRule(Battle& battle, int mark) : EnemyAttribute(battle), mark(mark) {}

	void Attach(EnemyInstance& holder, AttachReason reason) final {
		enemy = &holder;
		if (mark != 0) enemy->ShowAttributeMark(mark);
		TakeForm(reason);
		if (std::exchange(working, true)) return;
		Listen(enemy->onDefeated, &EnemyRule::OnDefeated);
		Begin(reason);
	}
	void SaveState(WordWriter& words) const final {
		words.Add(working);
		Save(words);
	}
	void LoadState(WordReader& words) final {
		const bool worked = words.Next();
		Load(words);
		if (!worked) Stop();
	}

protected:
	// Sets the enemy's own numbers, in each of its forms.
	virtual void TakeForm(AttachReason) {}
	// When it starts to work, also after the enemy had hidden.
	virtual void Begin(AttachReason) {}
	virtual void End() {}
	virtual void Save(WordWriter&) const {}
	virtual void Load(WordReader&) {}
	virtual void OnDefeated() {
		if (!enemy->stats.hasSecondForm) Stop();
	}

	void Stop() {
		if (!std::exchange(working, false)) return;
		StopListening();
		End();
	}

	// Leaves at most 1 of a hit. The number shown is 1 too, or counts down to it.
	void Shield(EnemyHit& hit, bool countsDown = false) const {
		if (hit.damage <= 1 && (countsDown || hit.plainDamage <= 1)) return;
		hit.damage = std::min(hit.damage, 1.f);
		if (!countsDown) hit.plainDamage = 1;
		if (!hit.preview) battle.observer.ShowEffect({.name = "shield", .enemy = &hit.target});
	}
	// For a hit that gets through where others don't. It is shown once a turn.
	void Break(const EnemyHit& hit) {
		if (hit.preview || std::exchange(breakTurn, battle.state.turnCount) == battle.state.turnCount) return;
		battle.observer.ShowEffect({.name = "shieldBreak", .enemy = enemy});
	}
	// A demand for so many groups in this move.
	EnemyDemand CountCombos(int combos, EnemyDemand::Measure measure) const {
		using enum EnemyDemand::Measure;
		using enum EnemyDemand::State;
		const int made = battle.board.comboCount;
		const bool isPast = measure != AtLeast && made > combos;
		const bool isMet = measure == AtMost ? made > 0 : made >= combos;
		return {.combos = combos,
			.measure = measure,
			.combosMade = made,
			.state = isPast  ? Missed
					 : isMet ? Met
							 : Open};
	}
	// Whether enhanced gems of its element were cleared this turn.
	bool IsEnhanced(const EnemyHit& hit) const {
		return battle.board.extraElements[hit.element] && !(hit.hitKind & foreignHit);
	}
	// The enemies' phase waits for it.
	void DelayEnemyPhase(float seconds) {
		battle.rules.enemyPhaseDelay = std::max(battle.rules.enemyPhaseDelay, seconds);
	}
	// One after the other, beside what the enemy does anyway.
	void AttackAgain(EnemyActing& acting, int times) {
		acting.extraWait += 0.2f * float(times);
		if (times > 0) Run(AttackTimes(times));
	}
	// A gift: counted in three steps, then the team has it.
	Coroutine HealTeam(float amount) {
		BattleHold hold = battle.TakeHold();
		const float gift = std::min(amount, battle.team.maxHp);
		for (int step = 1; step <= 3; ++step) {
			battle.observer.ShowEffect({.name = "heal", .enemy = enemy, .seconds = 0.3f, .amount = gift});
			co_await Seconds(0.3f);
			battle.observer.TurnRecoveryChanged(gift * float(step) / 3);
		}
		co_await Seconds(0.2f);
		battle.rules.ChangeTeamHp(gift, true);
		battle.observer.TurnRecoveryChanged(0);
	}
	// The same for the members' skills.
	Coroutine ChargeSkills(float seconds) {
		BattleHold hold = battle.TakeHold();
		for (const auto& member : battle.rules.members)
			battle.observer.ShowEffect(
				{.name = "charge", .enemy = enemy, .member = member.get(), .seconds = seconds});
		co_await Seconds(seconds);
		for (const auto& member : battle.rules.members) member->FillCharge();
	}
	// The mark of an attribute that has to do with one monster type or element.
	static int MarkOf(const std::array<int, 9>& marks, float which) { return marks.at(int(which)); }
	int DrawInt(int min, int end) { return battle.random.NextRandomInt(min, end, BattleRandom::Attributes); }

	EnemyInstance* enemy = nullptr;

private:
	Coroutine AttackTimes(int times) {
		BattleHold hold = battle.TakeHold();
		for (; times > 0; --times) {
			co_await Seconds(0.2f);
			if (enemy->IsActive()) battle.rules.EnemyShootsTeam(*enemy);
		}
	}

	int mark;
	bool working = false;
	int breakTurn = -1;
};
