/*
 * Runs a turn from the charges of matched gems to the return of the player's turn. Matches fill
 * the attacks of members and turnRecovery, FinishCombo scales both, and BeginTeamAttack starts a
 * chain of coroutines: ResolveTeamAttack, FinishTeamAttack, RunEnemyPhase and EndEnemyPhase, in
 * which each starts the next as its last step. Between steps they wait for busyCount, for shots
 * and for delays that listeners ask for. Lasting effects sit in two panels of limited size, which
 * are counted down and cleared here too.
 */
#include "game/battle/rules/battle.h"
#include "game/battle/rules/skill.h"
#include "game/battle/rules/status.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr float idlePause = 0.05f;
constexpr float strikePause = 0.2f;
constexpr int regeneration = 48; // a skill

} // namespace

BattleController::BattleController(Battle& battle) : battle(battle) {}

BattleController::~BattleController() = default;

void BattleController::BeginBattle(std::unique_ptr<SavedBattle> saved) {
	for (int i = 0; i < enemySlotCount; ++i) enemySlots[i] = std::make_unique<EnemyInstance>(battle, i);
	waveCount = static_cast<int>(battle.setup.waves.size());
	// Waves are counted from 1.
	waveIndex = saved ? saved->waveIndex : 1;
	CreateTeam(saved.get());
	AttachPassiveSkills();
	// Comes after the passive skills are attached and before the saved team is restored.
	battle.team.RecomputeMaxHp();
	if (saved) {
		RestoreTeam(*saved);
		RestoreSpoils(*saved);
	}
	// Kept for later and moved last, since the steps above still read it.
	savedBattle = std::move(saved);
	battle.time.StartCoroutine(BeginWaveAfter(0));
}

// --- Charge

void BattleController::MarkColour(int element, bool large) {
	// Recovery gems, and whatever lies above them, have no entry in these arrays.
	if (element >= Element::heal) return;
	if (large) {
		hitsAllByAttribute[element] = true;
		// The colour earned this by its own large match, so the skill no longer counts as the
		// cause.
		hitsAllBySkill[element] = false;
	} else if (everyColourHitsAll && !hitsAllByAttribute[element]) {
		hitsAllByAttribute[element] = hitsAllBySkill[element] = true;
	}
}

void BattleController::ChargeFromMatch(
	int gemCount, int enhancedCount, int element, Vec2 centre, bool large, float factor, float extra) {
	MarkColour(element, large);
	const double enhanced = static_cast<double>(enhancedCount) * enhancedGemRate;
	const double each = static_cast<double>(gemCount) * extra;
	// Five plain gems with extra 0.1 and factor 1 give 2 * 0.25 + 5 * 0.1 + 1 = 2. Here extra
	// counts for each gem, the first three included.
	const auto power = static_cast<float>(((gemCount - 3) * 0.25 + enhanced + each + 1) * factor);
	Charge(power, element, centre);
	// The two paired colours heal as well, by a share of the same power.
	if (element == pairElements[0] || element == pairElements[1])
		ChargeRecovery(static_cast<double>(power) * extraHealRate, element, centre);
}

void BattleController::ChargeFromMatchQuick(
	int gemCount, int enhancedCount, int element, Vec2 centre, bool large, float factor, float extra) {
	MarkColour(element, large);
	const double enhanced = static_cast<double>(enhancedCount) * enhancedGemRate;
	// Extra counts just for gems beyond the third: five plain gems with extra 0.1 give 2 * 0.35 +
	// 1 = 1.7, and three give 1. No paired recovery follows.
	const double each = (gemCount - 3) * (0.25 + extra);
	Charge(static_cast<float>((each + enhanced + 1) * factor), element, centre);
}

void BattleController::Charge(float power, int element, Vec2 centre) {
	if (element == Element::heal) return ChargeRecovery(power, element, centre);
	for (const auto& member : members) {
		if (member->stats.element != element) continue;
		battle.observer.MemberCharged(*member, element, centre);
		member->AddAttack(power);
	}
}

void BattleController::ChargeRecovery(double power, int element, Vec2 centre) {
	const auto amount = static_cast<float>(power * battle.team.RecoveryTotal());
	battle.observer.RecoveryCharged(amount, element, centre);
	AddTurnRecovery(amount);
}

void BattleController::AddTurnRecovery(float amount) {
	constexpr float nextToNothing = 0.00001f;
	// Blocked healing adds a trace and not zero, so turnRecovery still differs from 0 and the
	// later steps run; ResolveTeamAttack cuts it down to 0 points. Negative amounts go through the
	// block.
	turnRecovery += healBlockCount > 0 && amount > 0 ? nextToNothing : amount;
	battle.observer.TurnRecoveryChanged(turnRecovery);
}

void BattleController::FinishCombo() {
	auto& board = battle.board;
	auto& tallies = battle.state.tallies;
	const float bonus = board.comboRate * static_cast<float>(board.bonusSteps);
	battle.observer.ComboFinished(board.comboCount);
	for (const auto& member : members) {
		if (member->stats.attackTarget <= 0) continue;
		member->ScaleAttack(bonus);
		tallies.bestMultiplier = std::max(tallies.bestMultiplier, WholePart(bonus * 100.0));
	}
	if (turnRecovery != 0) {
		// Recovery grows by a fixed quarter a step, whatever comboRate is: 100 with 4 steps
		// becomes 200.
		turnRecovery = static_cast<float>(turnRecovery + turnRecovery * 0.25 * board.bonusSteps);
		battle.observer.TurnRecoveryChanged(turnRecovery);
	}
	auto& wave = battle.state.CurrentWave();
	wave.bestCombo = std::max(wave.bestCombo, board.comboCount);
	// Cleared, so that the same steps don't scale a second time.
	board.bonusSteps = 0;
	battle.state.lastBurst = battle.state.turnCount;
}

// --- The team's attack

void BattleController::BeginTeamAttack() {
	// The flag is spent by reading it, so it skips one attack.
	if (std::exchange(battle.board.skipAttackOnce, false)) {
		battle.observer.BoardBrightened();
		battle.board.TakeMoveBack();
		battle.state.WriteSnapshot();
		return;
	}
	battle.events.teamAttackStarting.Raise();
	for (auto* enemy : enemies) enemy->ArmFirstHit();
	battle.time.StartCoroutine(ResolveTeamAttack());
}

Coroutine BattleController::ResolveTeamAttack() {
	// The figures count up for 0.1 seconds a combo, and the wait below outlasts them by 0.04.
	const float countUp = 0.1f * static_cast<float>(battle.board.comboCount);
	bool anyAttack = false;
	for (const auto& member : members) {
		if (member->stats.attackTarget == 0) continue;
		anyAttack = true;
		battle.observer.AttackChanged(*member, countUp);
	}
	if (anyAttack) co_await Seconds(countUp + 0.04f);

	battle.events.RaiseTeamAttackComputed();
	// Listeners of the event above may have changed the attacks, and the new numbers need time to
	// be seen.
	if (attacksChanged) co_await Seconds(0.33f);

	if (turnRecovery != 0) {
		// Taken out and zeroed in one step, then cut to whole points.
		const float recovery = std::trunc(std::exchange(turnRecovery, 0.f));
		if (HasTeamEffect(regeneration))
			recoveryInSight = recovery;
		else
			battle.observer.TurnRecoveryChanged(0);
		ChangeTeamHp(recovery, false);
	}
	for (const auto& member : members) {
		const auto& stats = member->stats;
		if (stats.attackTarget <= 0 || !hitsAllByAttribute[stats.element]) continue;
		// Colours that hit everyone deal their damage here in one pass, before the first single
		// strike. Strike later shoots at the enemies for them without asking DamageTarget.
		DamageAllEnemies({.amount = stats.attackTarget, .element = stats.element, .attacker = member.get()});
	}

	for (const auto& member : members) {
		const auto& stats = member->stats;
		if (stats.attackTarget <= 0) {
			// A member without an attack is passed over without a pause.
			member->TakeAttack();
			continue;
		}
		Hit hit{.amount = stats.attackTarget, .element = stats.element, .attacker = member.get()};
		battle.state.NoteStrike(*member);
		Strike(*member, hit);
		co_await Seconds(strikePause);
		if (!member->hasSecondHit) continue;
		hit.element = member->secondElement;
		hit.kind = primaryHit | derivedHit;
		Strike(*member, hit);
		co_await Seconds(strikePause);
	}

	while (teamShots > 0) co_await Seconds(strikePause);
	float extraWait = 0;
	// Listeners may raise extraWait to hold up the end of the attack.
	battle.events.teamAttackFinished.Raise(extraWait);
	battle.observer.TeamAttackFinished();
	if (extraWait > 0) co_await Seconds(extraWait);

	attacksChanged = false;
	// Strike reads these marks, so they stay until the last member is done.
	hitsAllByAttribute.fill(false);
	hitsAllBySkill.fill(false);
	if (battle.board.turnPlayed) {
		for (const auto& member : members) member->ChargeTurn();
	}
	battle.time.StartCoroutine(FinishTeamAttack());
}

// One member's attack on all enemies, on the picked one or on the best one.
void BattleController::Strike(PlayerMonsterInstance& member, const Hit& hit) {
	if (hitsAllByAttribute[member.stats.element]) {
		bool shot = false;
		for (auto* enemy : enemies) {
			// Hidden enemies aren't shot at; if nobody is left to shoot at, the member gives up
			// its attack below.
			if (enemy->outOfPlay || enemy->isHidden) continue;
			ShootEnemyWith(*enemy, hit);
			shot = true;
		}
		if (!shot) member.TakeAttack();
		return;
	}
	EnemyInstance* target = DamageTarget(hit);
	if (!target) {
		// Without a target the shot still goes to the first enemy in play.
		const auto inPlay = std::ranges::find(enemies, false, &EnemyInstance::outOfPlay);
		if (inPlay != enemies.end()) target = *inPlay;
	}
	if (target) {
		ShootEnemyWith(*target, hit);
	} else {
		member.TakeAttack();
	}
}

bool BattleController::DefeatFallen() {
	bool anyFalls = false;
	// Runs over a copy, because a defeat may change the list.
	for (auto* enemy : std::vector(enemies)) {
		if (!enemy->defeatPending || enemy->outOfPlay) continue;
		enemy->Defeat();
		anyFalls = true;
	}
	return anyFalls;
}

Coroutine BattleController::FinishTeamAttack() {
	while (busyCount > 0) co_await Seconds(idlePause);
	const bool anyFalls = std::ranges::any_of(enemies, &EnemyInstance::defeatPending);
	// A fall gets a longer pause before it is carried out.
	co_await Seconds(anyFalls ? 0.5f : 0.1f);
	DefeatFallen();
	battle.board.attackRunning = false;

	// One wait is handed through the team effects, field effects and enemy statuses, so any of
	// them can lengthen it. The lists are copied, since an effect may remove itself on the way.
	float wait = 0;
	for (const auto& effect : std::vector(teamEffects)) effect->OnAttackEnd(wait);
	for (const auto& effect : std::vector(fieldEffects)) effect->OnAttackEnd(wait);
	for (auto* enemy : std::vector(enemies)) {
		if (enemy->outOfPlay) continue;
		for (const auto& status : std::vector(enemy->statuses)) status->OnAttackEnd(*enemy, wait);
	}
	if (wait > 0) {
		co_await Seconds(wait);
		co_await NextFrame();
		co_await NextFrame();
	}
	battle.time.StartCoroutine(RunEnemyPhase());
}

// --- The enemies' phase

Coroutine BattleController::RunEnemyPhase() {
	battle.events.enemyPhaseStarted.Raise();
	// The resting value is -1, which means no wait; the margin of 0.1 keeps the test clear of
	// rounding around 0.
	if (enemyPhaseDelay > -0.1f) co_await Seconds(enemyPhaseDelay);
	for (auto* enemy : std::vector(enemies)) enemy->StartTurn();

	const bool anyActs = !actingEnemies.empty();
	while (!actingEnemies.empty()) {
		auto& enemy = *actingEnemies.front();
		// The enemy may stop being active during this pause, hence the second check.
		if (enemy.IsActive()) co_await Seconds(0.05f);
		if (!enemy.IsActive()) {
			actingEnemies.erase(actingEnemies.begin());
			continue;
		}
		// Listeners may cancel the attack or add to the wait. Two active enemies without extras
		// take 2 * (0.05 + 0.2) + 0.2 = 0.7 seconds in all.
		EnemyActing acting{enemy, true, 0};
		battle.events.enemyActing.Raise(acting);
		if (acting.attacks) {
			if (!enemy.frozen) enemy.ShakeLight();
			EnemyShootsTeam(enemy);
		}
		enemy.RefreshCountdown();
		actingEnemies.erase(actingEnemies.begin());
		co_await Seconds(0.2f + acting.extraWait);
	}
	if (anyActs) co_await Seconds(0.2f);
	battle.observer.HitsShown();
	battle.time.StartCoroutine(EndEnemyPhase());
}

// Its loop asks DefeatFallen just when no hold is left, and goes round again after each fall, so
// holds taken by a defeat are waited for before the player's turn begins.
Coroutine BattleController::EndEnemyPhase() {
	for (auto* enemy : enemies) enemy->ArmFirstHit();
	// Who fell in this phase may still change its form.
	while (busyCount > 0 || DefeatFallen()) co_await Seconds(0.1f);
	battle.observer.HitsShown();
	battle.board.BeginPlayerTurn();
}

void BattleController::ForgetTurn() {
	busyCount = 0;
	// Holds noted the old age, which sets them apart from those taken after the reset.
	++busyAge;
	enemyPhaseDelay = -1;
	attacksChanged = false;
}

void BattleController::CountStatusesDown() {
	UpdateStatusPanels();
	for (auto* enemy : std::vector(enemies)) enemy->CountStatusesDown();
}

// --- Lasting effects

void BattleController::AddEffect(Panel& panel, std::shared_ptr<CountdownStatus> status, bool save) {
	status->Attach();
	if (panel.size() == panelSize) {
		// The oldest effect makes room. It is moved out before the erase, so that it is still
		// alive for End but no longer in the panel.
		const auto oldest = std::move(panel.front());
		panel.erase(panel.begin());
		oldest->End();
	}
	panel.push_back(std::move(status));
	battle.observer.PanelsChanged();
	UpdateDangerMarks();
	// Written last, when the panel already holds the new effect.
	if (save) battle.state.WriteSnapshot();
}

void BattleController::AddTeamEffect(std::shared_ptr<CountdownStatus> status, bool save) {
	AddEffect(teamEffects, std::move(status), save);
}

void BattleController::AddFieldEffect(std::shared_ptr<CountdownStatus> status, bool save) {
	AddEffect(fieldEffects, std::move(status), save);
}

// The panel owns the result, so the pointer holds no longer than the effect stays there. Null if
// there is none.
CountdownStatus* BattleController::FindFieldEffect(int skillId) const {
	const auto found = std::ranges::find(fieldEffects, skillId, [](auto& status) { return status->skillId; });
	return found == fieldEffects.end() ? nullptr : found->get();
}

bool BattleController::HasTeamEffect(int skillId) const {
	return std::ranges::any_of(teamEffects, [=](auto& status) { return status->skillId == skillId; });
}

void BattleController::ClearPanel(Panel& panel) {
	// The panel is already empty when the effects end.
	for (const auto& status : std::exchange(panel, {})) status->End();
}

void BattleController::ClearFieldEffects() {
	ClearPanel(fieldEffects);
	battle.observer.PanelsChanged();
}

void BattleController::ClearStatusPanels() {
	// The observer hears of both panels at once, through ClearFieldEffects.
	ClearPanel(teamEffects);
	ClearFieldEffects();
}

void BattleController::UpdateStatusPanels() {
	for (auto* panel : {&teamEffects, &fieldEffects}) {
		// The copy allows CountDown to change the panel, and keeps an effect alive while it is
		// erased.
		for (const auto& status : std::vector(*panel)) {
			if (status->CountDown()) std::erase(*panel, status);
		}
	}
	battle.observer.PanelsChanged();
}
