/*
 * Leads a battle from wave to wave. BeginWave sets up the line-up, new or from a save; once
 * `enemies` is empty, CheckWaveEnd, EndWave, FinishWave, CollectDrops and AdvanceWave follow one
 * another until the next BeginWave or FinishFloor. `waveActive` lets a wave end once, and the
 * phase is asked again after waits, because the team may fall while drops are still being
 * collected. In that case RunPartyDefeat keeps the input locked, and a paid continue picks up the
 * interrupted path through CheckWaveEndNow.
 */
#include "game/battle/rules/active_skill_lasting.h"
#include "game/battle/rules/battle.h"
#include "game/battle/rules/enemy_attribute.h"
#include "game/battle/rules/floor_attribute.h"
#include "game/battle/rules/restore.h"
#include "game/battle/rules/status.h"

#include <algorithm>
#include <utility>

// No player can own more.
static int AddCoins(int sum, int more) {
	// Added in 64 bits, as two large ints could overflow before the clamp. 999'999'990 and 20 give
	// 999'999'999; a negative sum gives 0.
	constexpr std::int64_t mostCoins = 999'999'999;
	return static_cast<int>(std::clamp<std::int64_t>(std::int64_t{sum} + more, 0, mostCoins));
}

namespace {

constexpr float revealTime = 1.27f; // the board shows itself
constexpr float fadeTime = 1.3f;
constexpr float walkTime = 1.5f;
constexpr float collectTime = 1.42f; // until the last drop has been counted
constexpr float clearedTime = 4;
constexpr float restoreTime = 1; // the board comes back
constexpr float hitTime = 1.2f;  // the hit that felled the team has been seen

using Reason = EnemyAttribute::AttachReason;

bool IsSomething(const Drop& drop) {
	return drop.kind == Drop::Card || drop.kind == Drop::Amount ||
		   (drop.kind == Drop::Item && drop.item != 0);
}

// Either of its forms may have it.
const Drop& DropOf(const EnemyUnit& unit) {
	// The first form's drop wins, and the second form's counts only if the first has none. Callers
	// pass the wave's own entry, from which both forms can be reached.
	return unit.secondForm && !IsSomething(unit.drop) ? unit.secondForm->drop : unit.drop;
}

} // namespace

void BattleController::RestoreSpoils(const SavedBattle& saved) {
	coinTotal = saved.coinTotal;
	dropCount = saved.dropCount;
	// waveIndex counts from 1, the waves from 0. A battle saved in wave 3 visits entries 0 and 1,
	// and entry 2 as well if its drops had been collected. Their coins aren't added here, since
	// the saved total has them already.
	for (int wave = 0; wave < saved.waveIndex - (saved.dropsCollected ? 0 : 1); ++wave) {
		for (const auto& unit : battle.setup.waves[wave])
			if (IsSomething(DropOf(unit))) found.push_back(DropOf(unit));
	}
}

// --- A wave begins

Coroutine BattleController::BeginWaveAfter(float seconds) {
	co_await Seconds(seconds);
	BeginWave();
}

void BattleController::BeginWave() {
	auto& state = battle.state;
	const bool isFirst = !waveBegun;
	// Taken out of the member, so that the waves after a resumed one are built from the setup.
	const auto saved = std::move(savedBattle);
	waveBegun = true;
	slowedDown = false;
	battle.observer.DimReset();
	// FinishFloor saves this phase before its closing delay, so a battle can be resumed with its
	// floor already won. It needs no line-up, only the ending once more.
	if (state.phase == Phase::Cleared) {
		state.resumePending = false;
		battle.observer.CoinsChanged(); // nothing is lost
		FinishFloor();
		return;
	}

	saved ? RebuildLineUp(*saved) : BuildLineUp();
	SyncShownHitPoints();
	battle.player.SetWaveIndex(waveIndex);
	battle.stage.ResetInputLock();
	// Dropping the holds releases them. One whose age no longer equals the stage's lockAge unlocks
	// nothing.
	waveHolds.clear();
	battle.observer.WaveBuilt();
	if (isFirst) {
		battle.observer.BoardRevealed(revealTime);
		battle.time.StartCoroutine(ReleaseAfter(battle.TakeHold(), revealTime));
	}
	// A resumed wave skips the entrance, so enemiesAppeared, which RevealEnemies would raise, has
	// to be raised separately.
	if (saved) {
		state.Reseed();
		if (!enemies.empty()) battle.time.StartCoroutine(RaiseEnemiesAppearedAfter(1.5f));
	} else {
		battle.time.StartCoroutine(RevealEnemies());
	}

	if (saved) RestoreRule(battle.floorAttribute, saved->floorAttribute);
	// Saved with the team down: the defeat runs again and leads back to the offer to continue.
	// This goes before the announcement of the last wave.
	if (saved && battle.team.hp <= 0) {
		battle.time.StartCoroutine(RunPartyDefeat());
	} else if (waveIndex == waveCount) {
		battle.observer.LastWaveStarted(saved != nullptr);
	}
	UpdateDangerMarks();
	state.resumePending = false;
	// A save can lie within a move, after it or later in the turn. An ended move is resumed as
	// such and excludes the other two ways; a turn that merely has to be finished waits until the
	// wave's events have been raised.
	const bool isMoveOver = saved && saved->IsMoveOver();
	if (isMoveOver)
		battle.board.ResumeEndedMove();
	else if (saved && state.phase == Phase::Running && state.WasMoving())
		battle.board.ResumeMove();

	// Set before the events, because CheckWaveEnd ignores an empty line-up until then, and a
	// listener may remove the last enemy.
	waveActive = true;
	battle.events.waveStarted.Raise();
	battle.events.waveSetupFinished.Raise();
	if (saved && saved->turnRunning && !isMoveOver) battle.board.FinishTurn();
	battle.observer.SignsChanged();
	// With nobody to fight, the next wave follows without the walk. If a listener has already set
	// the ending going, this second check does no harm: EndWave lets one through.
	skipsWalk = enemies.empty();
	if (skipsWalk) CheckWaveEnd();
}

void BattleController::ClearLineUp() {
	// These lists only point to the instances, which enemySlots keeps and lends out again in the
	// next wave.
	enemies.clear();
	actingEnemies.clear();
	fieldObjects.clear();
	dropsCollected = false;
	for (const auto& enemy : enemySlots) enemy->Leave();
}

void BattleController::BuildLineUp() {
	const auto& wave = battle.setup.waves[waveIndex - 1];
	auto& tallies = battle.state.tallies;
	ClearLineUp();
	battle.board.RenewMoveTime();
	for (std::size_t slot = 0; slot < wave.size(); ++slot) {
		auto& enemy = *enemies.emplace_back(enemySlots[slot].get());
		enemy.Setup(wave[slot], static_cast<int>(slot));
		// Each form counts as an enemy of its own: one with 100 coins and a second form with 50
		// adds 2 enemies and 150 coins.
		for (const auto* unit = &wave[slot]; unit; unit = unit->secondForm.get()) {
			++tallies.enemiesMet;
			tallies.coinsOffered = AddCoins(tallies.coinsOffered, unit->coins);
		}
	}
	// A loop of its own, so that an attribute finds the whole line-up in place when it attaches.
	for (auto* enemy : enemies) {
		enemy->stats.attribute = EnemyAttribute::Create(battle, enemy->stats.unit->attributeId);
		if (enemy->stats.attribute) enemy->stats.attribute->Attach(*enemy, Reason::Start);
	}
	battle.state.CurrentWave().startHp = WholePart(battle.team.hp);
	// Written last, so that the save has the wave with its attributes attached.
	battle.state.WriteSnapshotNow();
}

void BattleController::RebuildLineUp(const SavedBattle& saved) {
	const auto& wave = battle.setup.waves[waveIndex - 1];
	ClearLineUp();
	dropsCollected = saved.dropsCollected;
	for (const auto& numbers : saved.enemies) {
		// Instances are taken in turn, whatever the slot: saved slots 0 and 2 use instances 0 and
		// 1. Hence an enemy's place in the list and its stats.slot may differ.
		auto& enemy = *enemies.emplace_back(enemySlots[enemies.size()].get());
		const auto& unit = wave[numbers.slot];
		enemy.Setup(numbers.inSecondForm ? *unit.secondForm : unit, numbers.slot);
		enemy.inSecondForm = numbers.inSecondForm;
		enemy.stats.hp = std::min(numbers.hp, enemy.stats.maxHp);
		enemy.stats.element = numbers.element;
		enemy.delayAllowed = numbers.delayAllowed;
		// Without a positive saved countdown, the one from Setup stays.
		if (numbers.turnsToAttack > 0) enemy.stats.turnsToAttack = numbers.turnsToAttack;
	}

	// A second form keeps the attribute of the first.
	for (auto* enemy : enemies) {
		enemy->stats.attribute = EnemyAttribute::Create(battle, wave[enemy->stats.slot].attributeId);
		if (enemy->stats.attribute) enemy->stats.attribute->Attach(*enemy, Reason::Resume);
	}
	for (int slot = 0; slot < static_cast<int>(wave.size()); ++slot) {
		// An empty slot means that its enemy has fallen, so its drop lies on the field again
		// unless it was collected.
		if (dropsCollected || FindEnemyInSlot(slot)) continue;
		if (IsSomething(DropOf(wave[slot]))) fieldObjects.push_back({DropOf(wave[slot]), slot});
	}
	// The first loop added one enemy for each saved entry, so the same index fits both lists. The
	// saved state comes after Attach, to replace what attaching has set.
	for (std::size_t i = 0; i < enemies.size(); ++i) {
		auto& enemy = *enemies[i];
		const auto& numbers = saved.enemies[i];
		RestoreRule(enemy.stats.attribute, numbers.attribute);
		for (const auto& status : numbers.statuses) {
			TryRestore(status, [&](WordReader& words) {
				if (auto restored = EnemyStatus::Restore(battle, words)) enemy.AddStatus(std::move(restored));
			});
		}
		if (numbers.isHidden) {
			enemy.HideAsDefeatedQuietly();
			battle.observer.EnemyDefeated(enemy, DefeatManner::HidesAtOnce);
		} else if (enemy.stats.hp <= 0) {
			// It was saved between its last hit and its removal, so the defeat is taken up again.
			enemy.defeatPending = true;
			battle.time.StartCoroutine(enemy.DefeatAfter(fadeTime));
		}
	}
	if (auto* picked = FindEnemyInSlot(saved.targetSlot)) AddLock(*picked);
	for (const auto& drop : fieldObjects) battle.observer.DropSpawned(drop);
	// Last: whoever attaches changes these numbers anew, and not always to the last digit.
	battle.board.moveTime = saved.moveTime;
	for (std::size_t i = 0; i < members.size(); ++i) {
		auto& stats = members[i]->stats;
		stats.attack = saved.members[i].attack;
		stats.recovery = saved.members[i].recovery;
		stats.recoveryFactor = saved.members[i].recoveryFactor;
	}
}

Coroutine BattleController::RevealEnemies() {
	// Must be matched by the decrement at the end; leaving early would keep the count raised.
	++skillBlockCount;
	co_await NextFrame();
	co_await NextFrame();
	for (std::size_t i = 0; i < enemies.size(); ++i) {
		battle.observer.EnemyAppearing(*enemies[i], 1);
		// All entrances together take one second, so 5 enemies get 0.2 seconds each. An empty wave
		// doesn't reach the division.
		co_await Seconds(1.0f / static_cast<float>(enemies.size()));
	}
	co_await Seconds(0.4f);
	battle.events.enemiesAppeared.Raise();
	co_await Seconds(0.6f);
	battle.observer.EntranceFinished();
	--skillBlockCount;
}

Coroutine BattleController::RaiseEnemiesAppearedAfter(float seconds) {
	co_await Seconds(seconds);
	battle.events.enemiesAppeared.Raise();
}

Coroutine BattleController::ReleaseAfter(BattleHold hold, float seconds) {
	co_await Seconds(seconds);
	hold.Release();
}

void BattleController::SyncShownHitPoints() {
	for (auto* enemy : enemies) enemy->shownHitPoints = enemy->stats.hp;
}

// --- Its enemies

bool BattleController::IsLastActiveEnemy(const EnemyInstance& enemy) const {
	return std::ranges::none_of(enemies, [&](auto* other) { return other != &enemy && other->IsActive(); });
}

bool BattleController::IsAnyEnemyLeft() const {
	// An enemy between two forms is out of play but still to come back, so it counts.
	return std::ranges::any_of(enemies, [](auto* enemy) { return !enemy->outOfPlay || enemy->changingForm; });
}

EnemyInstance* BattleController::FindEnemyInSlot(int slot) const {
	const auto found = std::ranges::find(enemies, slot, [](auto* enemy) { return enemy->stats.slot; });
	return found == enemies.end() ? nullptr : *found;
}

void BattleController::MarkForRealDefeat(const EnemyInstance& enemy) {
	for (auto* other : enemies) {
		// The others that only hid as defeated now have to fall for good: they come back into play
		// with their defeat pending. Those that weren't hidden merely lose the mark.
		if (other == &enemy) continue;
		other->fakeDefeat = false;
		if (!std::exchange(other->isHidden, false)) continue;
		other->outOfPlay = false;
		other->defeatPending = true;
	}
}

void BattleController::RemoveEnemy(EnemyInstance& enemy, bool checkWaveEnd) {
	// An enemy that has already been removed is ignored, so the observer hears of each removal
	// once.
	if (std::erase(enemies, &enemy) == 0) return;
	battle.observer.EnemyRemoved(enemy);
	if (checkWaveEnd) CheckWaveEnd();
}

void BattleController::ReplaceEnemy(EnemyInstance& enemy) {
	if (!enemy.stats.hasSecondForm) return;
	// Kept across Setup and put back, so that the second form goes on with the same attribute
	// object instead of a new one.
	const auto attribute = enemy.stats.attribute;
	enemy.Setup(*enemy.stats.unit->secondForm, enemy.stats.slot);
	enemy.stats.attribute = attribute;
	enemy.inSecondForm = true;
	slowedDown = false;
	if (attribute) attribute->Attach(enemy, Reason::Return);
}

void BattleController::TakeReward(const EnemyInstance& enemy) {
	coinTotal = AddCoins(coinTotal, enemy.stats.unit->coins);
	battle.observer.CoinsChanged();
	if (!enemy.rewardOnDefeat) return;
	// Coins come from the present form, but the drop is looked up in the wave's entry, since the
	// second form doesn't lead back to the first. It lies on the field uncounted until
	// CollectDrops.
	const auto& drop = DropOf(battle.setup.waves[waveIndex - 1][enemy.stats.slot]);
	if (!IsSomething(drop)) return;
	fieldObjects.push_back({drop, enemy.stats.slot});
	battle.observer.DropSpawned(fieldObjects.back());
}

void BattleController::SlowDown(float scale, float seconds) {
	// Further calls do nothing until a new wave or a second form clears the flag.
	if (std::exchange(slowedDown, true)) return;
	battle.time.Time().scale = scale;
	battle.time.StartCoroutine(battle.time.SetTimeScaleAfter(seconds, 1));
}

Coroutine BattleController::ResolveDefeatsThenContinue(BattleHold hold, float seconds) {
	co_await Seconds(seconds);
	DefeatFallen();
	battle.time.StartCoroutine(battle.stage.UnlockInputAfterCheck(std::move(hold), 0));
}

// --- It ends

void BattleController::CheckWaveEnd() {
	if (enemies.empty() && waveActive) battle.time.StartCoroutine(FinishWaveWhenIdle());
}

Coroutine BattleController::FinishWaveWhenIdle() {
	while (battle.board.actionPending) co_await Seconds(0.1f);
	EndWave();
}

void BattleController::EndWave() {
	// Asked again, because an enemy may have come back during the wait. The order matters:
	// waveActive stays set while anyone is left, so the wave can still end later.
	if (!enemies.empty() || !std::exchange(waveActive, false)) return;
	bool handled = false;
	// A listener that sets `handled` takes over, and FinishWave isn't called from here.
	battle.events.waveCleared.Raise(handled);
	if (!handled) FinishWave();
}

void BattleController::CheckWaveEndNow() {
	if (!enemies.empty()) return;
	battle.stage.LockInput();
	// Either the wave hasn't ended yet, or its drops were collected while the team was down. If
	// neither holds, CollectDrops may still be running and goes on by itself.
	if (waveActive) {
		EndWave();
	} else if (continuePending) {
		AdvanceWave();
	}
}

void BattleController::FinishWave() {
	battle.stage.LockInput();
	// Already true only in a wave resumed after its drops were collected; it was counted before
	// that save.
	if (!dropsCollected) ++battle.state.tallies.wavesFinished;
	battle.time.StartCoroutine(CollectDrops());
}

Coroutine BattleController::CollectDrops() {
	co_await Seconds(0.1f);
	for (const auto& drop : fieldObjects) battle.observer.DropCollected(drop);
	if (!fieldObjects.empty()) co_await Seconds(collectTime);
	for (const auto& object : std::exchange(fieldObjects, {})) {
		found.push_back(object.drop);
		if (object.drop.kind == Drop::Amount) {
			coinTotal = AddCoins(coinTotal, object.drop.amount);
		} else {
			++dropCount;
		}
	}
	dropsCollected = true;
	battle.observer.CoinsChanged();
	// The team may have fallen during the waits. Then the way to the next wave is kept for a paid
	// continue; after LimitReached neither branch applies.
	if (battle.state.phase == Phase::Running && !battle.state.ended) AdvanceWave();
	if (battle.state.phase == Phase::TeamDown) continuePending = true;
}

void BattleController::AdvanceWave() {
	continuePending = false;
	if (waveIndex >= waveCount) {
		FinishFloor();
		return;
	}
	// Raised before the walk, so the observer is told of the coming wave: from 4 to 5 of 5 it is
	// the boss.
	++waveIndex;
	if (std::exchange(skipsWalk, false)) {
		battle.time.StartCoroutine(BeginWaveAfter(0));
		return;
	}
	battle.observer.WaveAdvancing(waveIndex == waveCount, walkTime);
	battle.time.StartCoroutine(BeginWaveAfter(walkTime));
}

void BattleController::FinishFloor() {
	auto& state = battle.state;
	if (state.phase == Phase::TeamDown || state.phase == Phase::LimitReached) return;
	// Set before the snapshot, so that leaving during the closing delay can't lose the victory.
	state.phase = Phase::Cleared;
	state.WriteSnapshotNow();
	battle.observer.FloorCleared();
	battle.time.After(clearedTime, [this] { battle.state.EndBattle(true, 0, true); });
}

// --- The team is down

Coroutine BattleController::RunPartyDefeat() {
	auto& state = battle.state;
	if (state.phase == Phase::Cleared) co_return;
	// A resumed defeat comes with its phase already changed and isn't counted twice.
	if (state.phase == Phase::Running) ++state.tallies.defeats;
	// Kept in a member, because the lock must outlast this coroutine until the team is revived.
	defeatHold = battle.TakeInputHold();
	// In this lesson the phase stays Running and a revival is offered instead of a continue.
	if (battle.setup.lesson == Lesson::Later) {
		co_await Seconds(hitTime);
		while (battle.board.actionPending) co_await Seconds(0.1f);
		if (state.phase == Phase::Running) battle.player.OfferRevival();
		co_return;
	}
	state.phase = state.limitReached ? Phase::LimitReached : Phase::TeamDown;
	battle.observer.TeamDefeated();
	state.WriteSnapshotNow();
	co_await Seconds(0.5f);
	ActiveSkillLasting::EndAll(battle);
	co_await battle.board.Collapse();
	while (battle.board.actionPending) co_await Seconds(0.1f);
	OfferContinue();
}

void BattleController::OfferContinue() {
	constexpr int home = 10001;
	if (battle.setup.lesson == Lesson::First) {
		battle.state.EndBattle(false, home, true);
		return;
	}
	battle.player.OfferContinue(battle.setup.continueForbidden ? ContinueOffer::Forbidden
								: battle.state.limitReached    ? ContinueOffer::TooLate
															   : ContinueOffer::Payable);
}

void BattleController::PayContinue() {
	if (battle.state.phase == Phase::TeamDown) battle.player.PayForContinue();
}

void BattleController::OnContinueFailed() {
	if (battle.state.phase == Phase::TeamDown) OfferContinue();
}

void BattleController::OnContinuePaid() {
	auto& state = battle.state;
	// A second answer to the same payment finds the phase Running and changes nothing.
	if (state.phase != Phase::TeamDown || state.ended) return;
	++state.tallies.continues;
	state.phase = Phase::Running;
	battle.team.hp = battle.team.maxHp;
	battle.board.RestoreBoard(restoreTime);
	battle.observer.TeamRevived();
	battle.events.teamRevived.Raise();
	ChangeTeamHp(0, false); // tells whoever goes by them
	state.WriteSnapshotNow();
	battle.time.StartCoroutine(GoOnAfterContinue());
}

Coroutine BattleController::GoOnAfterContinue() {
	co_await Seconds(restoreTime);
	if (enemies.empty()) {
		// With no enemy left, the input stays locked until BeginWave clears waveHolds.
		defeatHold.LeaveToWave();
	} else {
		defeatHold.Release();
	}
	CheckWaveEndNow();
}

void BattleController::ReviveInTutorial() {
	if (battle.team.hp > 0) return;
	battle.team.hp = battle.team.maxHp;
	battle.observer.TeamHpChanged(battle.team.maxHp);
	ChangeTeamHp(0, false); // tells whoever goes by them
	defeatHold.Release();
}

void BattleController::Retreat(int nextScreen) {
	const bool isNobodyLeft = std::ranges::all_of(enemies, &EnemyInstance::hasFallen);
	// A wave whose enemies have all fallen counts even if its end hasn't run. EndWave clears
	// waveActive before FinishWave counts, which prevents counting it twice.
	if (isNobodyLeft && waveActive) ++battle.state.tallies.wavesFinished;
	battle.state.EndBattle(false, nextScreen, true);
}
