/*
 * Carries one enemy from the filling of its slot to the end of its wave. A hit goes through
 * TakeHit, ComputeHit and ApplyDamage, and once the hit points are gone CheckFallen merely marks
 * the enemy with defeatPending. Defeat follows as a separate step, from a waiting coroutine or
 * from outside, and End then picks the second form, hiding or falling for good. Setup and Leave
 * stop the sequences that run on the enemy itself; ChangeForm and FadeBackIn hold the battle and
 * run on battle.time, so that they still reach the release of their hold.
 */
#include "game/battle/rules/battle.h"
#include "game/battle/rules/enemy_attribute.h"
#include "game/battle/rules/status.h"

#include <algorithm>
#include <utility>

namespace {

constexpr float fadeTime = 1.3f;
constexpr float slowMotion = 0.3f, slowMotionTime = 0.6f;
constexpr float largeWidth = 2.9f;
constexpr float forgottenTime = 3;

// A hit never costs less than 1, or than nothing.
float Floor(float damage, bool allowZero) { return damage > 1 ? damage : allowZero ? 0.f : 1.f; }

} // namespace

EnemyInstance::EnemyInstance(Battle& battle, int slotIndex)
	: CoroutineHost(battle.time.Time()), slotIndex(slotIndex), battle(battle) {}

EnemyInstance::~EnemyInstance() = default;

// Old sequences stop first, or a waiting DefeatAfter could end the new enemy. The listeners of
// onDefeated and onFallen stay, and so does changingForm, which End sets and ChangeForm clears.
void EnemyInstance::Setup(const EnemyUnit& unit, int slot) {
	StopCoroutines();
	stats = StatBlock(unit, slot, battle.random);
	statuses.clear();

	shownHitPoints = stats.hp;
	firstHitPending = delayAllowed = true;
	rewardOnDefeat = !stats.hasSecondForm;
	outOfPlay = defeatPending = isHidden = hasFallen = fakeDefeat = diesInOneHit = false;
	elementHeld = frozen = inSecondForm = false;
	danger = Danger::None;
	fadeValue = 0;
	attributeMark = 0;
}

void EnemyInstance::Leave() {
	StopCoroutines();
	onDefeated.Clear();
	onFallen.Clear();
	statuses.clear();
	stats = {};
	outOfPlay = true;
}

// Listeners of the first event may change the damage before the element's factor and the defence
// count; those of the second get the floored result. The shown value starts from hit.amount again,
// so neither the first event nor the factor reaches it. Without a factor, an amount of 10 against
// a defence of 30 gives -20, which lands as 1, or as 0 with allowZero.
EnemyInstance::Damage EnemyInstance::ComputeHit(const Hit& hit, bool preview) {
	if (hit.direct) return {hit.amount, hit.amount};
	const int element = hit.ignoreAttribute ? Element::none : hit.element;
	EnemyHitting hitting{
		hit.attacker, hit.amount, hit.amount, element, *this, hit.ignoreAttribute, preview, hit.kind};
	battle.events.RaiseEnemyHitting(hitting);

	Damage damage{hit.amount, hitting.damage};
	if (!hitting.skipElement) damage.real = Element::ApplyAdvantage(damage.real, element, stats.element);
	if (hit.subtractDefence) {
		damage.shown -= stats.defence;
		damage.real -= stats.defence;
	}
	EnemyHit landing{hit.attacker, Floor(damage.real, hit.allowZero), Floor(damage.shown, hit.allowZero),
		element, *this, preview, hit.kind};
	battle.events.enemyHit.Raise(landing);
	// Stands after both events, so they are raised for such an enemy too. One more than its hit
	// points fells it whatever its defence.
	if (diesInOneHit) return {stats.hp + 1, stats.hp + 1};
	return {landing.plainDamage, landing.damage};
}

// An enemy whose defeat is pending still takes hits and sinks further below 0, but CheckFallen
// counts its defeat once.
float EnemyInstance::TakeHit(const Hit& hit) {
	if (outOfPlay) return 0;

	const auto damage = ComputeHit(hit, false);
	if (!hit.direct) {
		const int element = hit.ignoreAttribute ? Element::none : hit.element;
		EnemyDamageDealt dealt{hit.attacker, *this, damage.real, element, hit.kind};
		battle.events.enemyDamageDealt.Raise(dealt);
	}
	ApplyDamage(damage, hit);
	return damage.real;
}

void EnemyInstance::ApplyDamage(Damage damage, const Hit& hit) {
	EnemyDamageApplying applying{*this, damage.real, hit.ignoreAttribute ? Element::none : hit.element};
	battle.events.enemyDamageApplying.Raise(applying);

	battle.rules.NoteHit(*this, damage.real, hit);
	const bool isLast =
		battle.rules.waveIndex == battle.rules.waveCount && battle.rules.IsLastActiveEnemy(*this);
	// Must come before the subtraction below, because it compares the damage with the hit points
	// that were left. Waves count from 1 here: the last one has the index waveCount.
	if (isLast && stats.hp < damage.real && stats.unit->width >= largeWidth) {
		battle.rules.SlowDown(slowMotion, slowMotionTime);
	}

	stats.hp -= damage.real;
	battle.observer.EnemyHit({*this, hit, damage.shown, damage.real, firstHitPending});
	// A hit without an effect leaves the mark for the next one that shows its effect.
	if (hit.showEffect) firstHitPending = false;
	CheckFallen();
}

void EnemyInstance::CheckFallen() {
	if (stats.hp > 0 || defeatPending || outOfPlay) return;
	defeatPending = true;
	++battle.state.tallies.enemiesDefeated;
	battle.rules.RemoveLock(*this);
	// Whoever strikes outside a turn ends its victims; this is for those whom nobody ends.
	if (!battle.board.actionPending) StartCoroutine(DefeatAfter(forgottenTime));
}

void EnemyInstance::Heal(float amount) {
	// A pending defeat can't be healed away.
	if (stats.hp <= 0) return;
	const float before = stats.hp;
	stats.hp += amount;
	shownHitPoints += amount;
	// With 90 of 100 hit points, healing 30 gives 120, which is cut to 100, and the observer hears
	// of 10.
	if (stats.hp > stats.maxHp) {
		stats.hp = stats.maxHp;
		shownHitPoints = stats.maxHp + 1;
	}
	if (stats.hp > before) battle.observer.EnemyHealed(*this, stats.hp - before);
}

void EnemyInstance::Defeat() {
	if (outOfPlay) return;
	End();
	battle.observer.SignsChanged();
}

void EnemyInstance::End() {
	// Comes first because a listener may still set fakeDefeat, which is read further down.
	onDefeated.Raise();
	ClearStatuses();
	RemoveAttributeMark();
	outOfPlay = true;
	defeatPending = false;
	battle.rules.RemoveLock(*this);
	battle.rules.UpdateDangerMarks();

	// A second form may fall before it is quite there.
	changingForm = stats.hasSecondForm;
	// Stands before the test of fakeDefeat, so an enemy with both changes its form. StartTurn
	// passes over it until ChangeForm clears the flag.
	if (changingForm) {
		battle.observer.EnemyDefeated(*this, DefeatManner::ChangesForm);
		battle.rules.TakeReward(*this);
		battle.time.StartCoroutine(ChangeForm(battle.TakeHold()));
		return;
	}
	// Hiding brings no reward and doesn't raise onFallen, since the enemy may return.
	if (fakeDefeat) {
		HideAsDefeated();
		return;
	}
	hasFallen = true;
	battle.observer.EnemyDefeated(*this, DefeatManner::Falls);
	battle.rules.TakeReward(*this);
	StartCoroutine(FallThenRemove());
	onFallen.Raise();
}

Coroutine EnemyInstance::FallThenRemove() {
	co_await Seconds(fadeTime);
	battle.rules.RemoveEnemy(*this, true);
}

void EnemyInstance::HideAsDefeated() {
	diesInOneHit = false;
	HideAsDefeatedQuietly();
	battle.observer.EnemyDefeated(*this, DefeatManner::Hides);
}

void EnemyInstance::HideAsDefeatedQuietly() {
	isHidden = outOfPlay = true;
	defeatPending = false;
}

// The enemy stays out of play until FadeBackIn has waited 1.3 seconds, so TakeHit refuses hits
// until then.
void EnemyInstance::Revive(BattleHold hold) {
	if (!isHidden) return;
	isHidden = fakeDefeat = false;
	stats.hp = stats.maxHp;
	stats.turnsToAttack = stats.attackInterval;
	shownHitPoints = stats.maxHp + 1;
	RefreshCountdown();
	battle.observer.EnemyRevived(*this, fadeTime);
	battle.time.StartCoroutine(FadeBackIn(std::move(hold)));
}

Coroutine EnemyInstance::FadeBackIn(BattleHold hold) {
	co_await Seconds(fadeTime);
	// The flags go before Attach, because AddStatus would refuse whatever the attribute puts on an
	// enemy out of play.
	defeatPending = outOfPlay = false;
	if (stats.attribute) stats.attribute->Attach(*this, EnemyAttribute::AttachReason::Return);
	battle.rules.UpdateDangerMarks();
	battle.observer.SignsChanged();
	battle.rules.waveHolds.clear();
	hold.Release();
}

// The forms change places after 1 second; the two waits behind that add up to the 2.2 seconds that
// EnemyReplaced is given.
Coroutine EnemyInstance::ChangeForm(BattleHold hold) {
	co_await Seconds(1.0f);
	SwitchToAlternateForm();
	co_await Seconds(1.7f);
	co_await Seconds(0.5f);
	changingForm = false;
	battle.rules.UpdateDangerMarks();
	battle.observer.SignsChanged();
	hold.Release();
}

void EnemyInstance::SwitchToAlternateForm() {
	battle.rules.ReplaceEnemy(*this);
	battle.observer.EnemyReplaced(*this, 2.2f);
}

// With an attack interval of 3 the observer sees 2, 1 and 0. At 0 the count goes back to 3 at once
// and the enemy is queued to act.
void EnemyInstance::StartTurn() {
	if (outOfPlay || changingForm) return;
	firstHitPending = delayAllowed = true;
	--stats.turnsToAttack;
	if (stats.turnsToAttack > 0) {
		RefreshCountdown();
		return;
	}
	battle.observer.CountdownChanged(*this, 0);
	stats.turnsToAttack = stats.attackInterval;
	battle.rules.QueueActingEnemy(*this);
}

void EnemyInstance::DelayCountdown(bool refresh) {
	// StartTurn and Setup allow the next delay; until then further calls change nothing.
	if (!std::exchange(delayAllowed, false)) return;
	++stats.turnsToAttack;
	if (refresh) RefreshCountdown();
}

void EnemyInstance::RefreshCountdown() { battle.observer.CountdownChanged(*this, stats.turnsToAttack); }

void EnemyInstance::ShakeLight() { battle.observer.EnemyActing(*this); }

void EnemyInstance::AddStatus(std::shared_ptr<EnemyStatus> status) {
	if (outOfPlay) return;
	// Statuses of kind 0 replace nothing, so several can lie on one enemy.
	if (auto* old = status->kind != 0 ? FindStatus(status->kind) : nullptr) RemoveStatus(*old);
	// Joins the list before Attach, so that FindStatus already finds it from there.
	statuses.push_back(status);
	status->Attach(*this);
	status->Reapply(*this);
	battle.observer.EnemyStatusesChanged(*this);
	battle.rules.UpdateDangerMarks();
}

Coroutine EnemyInstance::AddStatusAfter(float seconds, std::shared_ptr<EnemyStatus> status) {
	co_await Seconds(seconds);
	AddStatus(std::move(status));
}

void EnemyInstance::RemoveStatus(EnemyStatus& status) {
	const auto place = std::ranges::find(statuses, &status, [](auto& held) { return held.get(); });
	if (place == statuses.end()) return;
	// Keeps the status alive through End, as the list may have held the last reference to it.
	// Being off the list by then, it can't be removed a second time from within End.
	const auto kept = std::move(*place);
	statuses.erase(place);
	kept->End();
	battle.observer.EnemyStatusesChanged(*this);
}

void EnemyInstance::CountStatusesDown() {
	if (statuses.empty()) return;
	// Walks a copy, since a countdown may add or remove statuses. They are erased by pointer, so
	// one that has already gone does no harm.
	for (const auto& status : std::vector(statuses)) {
		if (status->CountDown()) std::erase(statuses, status);
	}
	battle.observer.EnemyStatusesChanged(*this);
}

EnemyStatus* EnemyInstance::FindStatus(int kind) const {
	const auto found = std::ranges::find(statuses, kind, [](auto& status) { return status->kind; });
	return found == statuses.end() ? nullptr : found->get();
}

void EnemyInstance::ClearStatuses() {
	if (statuses.empty()) return;
	// The list is emptied before the first End, so that whatever End does to it can't disturb this
	// loop.
	for (const auto& status : std::exchange(statuses, {})) status->End();
	battle.observer.EnemyStatusesChanged(*this);
}

void EnemyInstance::ShowAttributeMark(int id) {
	// The first mark holds until RemoveAttributeMark takes it away.
	if (attributeMark != 0) return;
	attributeMark = id;
	battle.observer.AttributeMarkChanged(*this);
}

int EnemyInstance::GetWeakness() const {
	const int beating = Element::GetBeatingElement(stats.element);
	return stats.attribute ? stats.attribute->GetWeakness(beating) : beating;
}

void EnemyInstance::RemoveAttributeMark() {
	if (std::exchange(attributeMark, 0) != 0) battle.observer.AttributeMarkChanged(*this);
}

Coroutine EnemyInstance::DefeatAfter(float seconds) {
	co_await Seconds(seconds);
	// Somebody else may have ended or hidden the enemy during the wait.
	if (defeatPending) Defeat();
}

// The hold goes in either case: at once if the defeat is no longer pending, otherwise after the
// 1.3 seconds of the fade.
Coroutine EnemyInstance::DefeatThenRelease(BattleHold hold, float seconds) {
	co_await Seconds(seconds);
	co_await NextFrame();
	if (defeatPending) {
		Defeat();
		co_await Seconds(fadeTime);
	}
	hold.Release();
}
