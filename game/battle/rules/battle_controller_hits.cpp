/*
 * Works out, books and lands the blows between the team and the enemies, and keeps track of the
 * picked enemy. The Damage methods book a hit on shownHitPoints at once, which steers the next
 * attacker to somebody not yet spoken for; the shot itself reaches TakeHit later. Skill hits book
 * what TakeHit returns, except in HitTarget, where the booking comes first. Ordinary blows on the
 * team pass a dodge roll and the events before ChangeTeamHp moves the hit points and renews the
 * danger marks, which are found by playing the coming attacks through in advance.
 */
#include "game/battle/rules/battle.h"
#include "game/battle/rules/enemy_attribute.h"
#include "game/battle/rules/status.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr float teamShotTime = 0.25f;
constexpr float enemyShotTime = 0.3f;
constexpr float skillHitTime = 1; // until those whom a skill has struck fall
constexpr float strikeStep = 0.2f;

} // namespace

// --- Who will take how much

float BattleController::ComputeDamage(const Hit& hit, EnemyInstance& enemy) const {
	return enemy.outOfPlay ? 0 : enemy.ComputeHit(hit, true).real;
}

// May go below 0; from 0 down the enemy counts as spoken for when a target is chosen.
void BattleController::ReduceGauge(float amount, EnemyInstance& enemy) { enemy.shownHitPoints -= amount; }

void BattleController::DamageEnemyDirect(EnemyInstance& enemy, const Hit& hit) {
	ReduceGauge(ComputeDamage(hit, enemy), enemy);
}

EnemyInstance* BattleController::DamageTarget(const Hit& hit) {
	// The pick stays in place when it is spoken for; only this hit goes elsewhere.
	if (!targetEnemy || targetEnemy->shownHitPoints <= 0) return DamageBestTarget(hit);
	DamageEnemyDirect(*targetEnemy, hit);
	return targetEnemy;
}

void BattleController::DamageAllEnemies(const Hit& hit) {
	for (auto* enemy : enemies) DamageEnemyDirect(*enemy, hit);
}

// Whom the hit ends comes first, then who loses the largest share of its hit points. When all are spoken for,
// the last one takes it.
EnemyInstance* BattleController::DamageBestTarget(const Hit& hit) {
	EnemyInstance* best = nullptr;
	float bestDamage = 0, bestRatio = 0;
	bool bestFalls = false;
	for (auto* enemy : enemies) {
		if (enemy->outOfPlay || enemy->stats.hp <= 0 || enemy->shownHitPoints <= 0) continue;
		const float damage = ComputeDamage(hit, *enemy);
		const float ratio = damage / enemy->stats.maxHp;
		const bool falls = damage >= enemy->shownHitPoints;
		// Ties stay with the earlier enemy. For a damage of 500: A with 1000 of 1000 left gives
		// ratio 0.5 and does not fall. B with 400 of 5000 left gives only 0.1 but falls, so it
		// replaces A. C with 800 of 800 gives 0.625 but does not fall, so B stays.
		if (best && (falls == bestFalls ? ratio <= bestRatio : bestFalls)) continue;
		best = enemy;
		bestDamage = damage;
		bestRatio = ratio;
		bestFalls = falls;
	}
	if (!best) {
		for (auto* enemy : enemies) {
			if (!enemy->outOfPlay && enemy->stats.hp > 0) best = enemy;
		}
		// Nobody in play has hit points left, so nothing is booked.
		if (!best) return nullptr;
		bestDamage = ComputeDamage(hit, *best);
	}
	ReduceGauge(bestDamage, *best);
	return best;
}

// --- Shots at enemies

void BattleController::ShootEnemyWith(EnemyInstance& enemy, const Hit& hit) {
	// No shot starts at a hidden enemy, so LandTeamShot does not run and the attacker keeps its
	// attack.
	if (enemy.isHidden) return;
	battle.observer.TeamShot({enemy, hit, teamShotTime});
	battle.time.StartCoroutine(LandTeamShot(enemy, hit));
}

// The hit is taken by value because the caller's may be gone when the wait ends; the enemy is a
// reference and has to outlive the flight. Nothing is booked here, as that belongs to the Damage
// methods.
Coroutine BattleController::LandTeamShot(EnemyInstance& enemy, Hit hit) {
	++teamShots;
	co_await Seconds(teamShotTime);
	--teamShots;
	enemy.TakeHit(hit);
	if (hit.attacker && hit.kind & normalHit) hit.attacker->TakeAttack();
}

// --- Hits at once

void BattleController::HitAllEnemies(const Hit& hit) {
	const std::vector<float> amounts(enemies.size(), hit.amount);
	HitAllEnemiesEach(amounts, hit);
}

void BattleController::HitAllEnemiesEach(std::span<const float> amounts, Hit hit) {
	hit.kind = skillHit;
	hit.showEffect = false;
	battle.observer.ShowEffect({.name = "strikeAll", .element = hit.element, .member = hit.attacker});
	for (std::size_t i = 0; i < enemies.size() && i < amounts.size(); ++i) {
		auto& enemy = *enemies[i];
		// Amounts go by place in the wave, so an inactive enemy uses up its own: with 100, 200,
		// 300 and the second one inactive, the third still takes 300.
		if (!enemy.IsActive()) continue;
		hit.amount = amounts[i];
		ReduceGauge(enemy.TakeHit(hit), enemy);
	}
	battle.time.StartCoroutine(ResolveDefeatsThenContinue(battle.TakeHold(), skillHitTime));
}

void BattleController::HitEnemiesInTurn(Hit hit) {
	hit.kind = skillHit;
	float seconds = 0;
	for (auto* enemy : enemies) {
		if (!enemy->IsActive()) continue;
		// Only active enemies take up a step: three of them are struck after 0.2, 0.4 and 0.6
		// seconds, and the defeats are resolved after 1.6.
		seconds += strikeStep;
		battle.observer.TeamShot({*enemy, hit, seconds});
		battle.time.StartCoroutine(StrikeEnemyAfter(seconds, *enemy, hit));
	}
	battle.time.StartCoroutine(ResolveDefeatsThenContinue(battle.TakeHold(), seconds + skillHitTime));
}

Coroutine BattleController::StrikeEnemyAfter(float seconds, EnemyInstance& enemy, Hit hit) {
	co_await Seconds(seconds);
	ReduceGauge(enemy.TakeHit(hit), enemy);
}

float BattleController::HitTarget(Hit hit) {
	hit.kind = skillHit;
	// Books the damage already, so the result of TakeHit must not go to ReduceGauge as well, or it
	// would count twice. The kind is set before, because the booking is computed from the same
	// hit.
	auto* target = DamageTarget(hit);
	if (!target) return 0;
	const float damage = target->TakeHit(hit);
	battle.time.StartCoroutine(ResolveDefeatsThenContinue(battle.TakeHold(), skillHitTime));
	return damage;
}

void BattleController::NoteHit(const EnemyInstance& enemy, float damage, const Hit& hit) {
	auto& tallies = battle.state.tallies;
	const int whole = WholePart(damage);
	// The sum is formed as a double, so the addition itself cannot overflow an int.
	const auto add = [](int& sum, double more) { sum = WholePart(sum + more); };
	add(tallies.damage, whole);
	// Leaves out what goes beyond the enemy's hit points: 1500 against 400 left adds 1500 to
	// damage but 400 here. This needs stats.hp as it was before the hit.
	add(tallies.turnDamage, std::clamp(damage, 0.f, std::max(enemy.stats.hp, 0.f)));
	if (waveIndex == waveCount) add(tallies.lastWaveDamage, whole);
	++tallies.hitCount;
	tallies.hits.Add(whole);
	if (!hit.attacker) return;

	auto& member = tallies.members[hit.attacker->listIndex];
	member.hits.Add(whole);
	if (hit.kind & normalHit) {
		add(member.damage, whole);
		member.attackHits.Add(whole);
	} else if (battle.events.IsPrimaryHit(hit.kind)) {
		add(member.skillDamage, whole);
		member.skillHits.Add(whole);
	}
}

// --- Hits on the team

void BattleController::EnemyShootsTeam(EnemyInstance& enemy, float extraFlight) {
	EnemyShootsTeamWith(enemy, enemy.stats.attack, extraFlight);
}

// Takes a positive amount and turns it negative, since HitTeam hurts with values below 0. The
// attack is tallied at launch, even if the team dodges it, and the hold lasts until the blow has
// landed.
void BattleController::EnemyShootsTeamWith(EnemyInstance& enemy, float amount, float extraFlight) {
	++battle.state.tallies.enemyAttacks;
	++battle.state.CurrentWave().enemyAttacks;
	const float flight = enemyShotTime + extraFlight;
	battle.observer.EnemyShot({enemy, -amount, enemy.stats.element, flight});
	battle.time.StartCoroutine(LandEnemyShot(battle.TakeHold(), enemy, -amount, flight));
}

Coroutine BattleController::LandEnemyShot(BattleHold hold, EnemyInstance& enemy, float amount, float flight) {
	// Read before the wait, so the blow keeps the element the enemy had when it shot.
	const int element = enemy.stats.element;
	co_await Seconds(flight);
	HitTeam(amount, &enemy, element, true);
	hold.Release();
}

void BattleController::HitTeam(float amount, EnemyInstance* enemy, int element, bool real) {
	// One number is drawn for each hit, even with a chance of 0, which never dodges. A dodged hit
	// does not reach the events.
	if (battle.random.NextRandomFloat(0, 1, BattleRandom::Rules) < battle.team.dodgeChance) {
		battle.observer.TeamDodged();
		return;
	}
	// Rounds towards 0, so -120.7 hurts by 120.
	const float damage = std::trunc(
		battle.events.RaiseTeamHit({amount, enemy, element, real, OrdinaryTeamHit, false, false, false}));
	HurtTeam(damage, enemy, element);
}

// Goes past the dodge roll and RaiseTeamHit, but RaiseTeamHpChange can still alter it.
void BattleController::DamageTeamDirect(float change) {
	HurtTeam(std::trunc(change), nullptr, Element::none);
}

// A hit that came to nothing is neither heard nor seen.
void BattleController::HurtTeam(float change, const EnemyInstance* enemy, int element) {
	ChangeTeamHp(change, false);
	if (change != 0) battle.observer.TeamHit(change, enemy, element);
	if (!battle.board.actionPending) battle.observer.HitsShown();
}

void BattleController::ChangeTeamHp(float change, bool forced) {
	auto& team = battle.team;
	// A team that is down cannot be healed this way, and its defeat is not started a second time.
	if (team.hp <= 0) return;
	change = battle.events.RaiseTeamHpChange(change, forced);
	// Notes the change before it is capped: 500 healed at 900 of 1000 is noted as 500, though the
	// team gains 100.
	battle.state.NoteTeamChange(change);

	team.hp = std::min(team.hp + change, team.maxHp);
	if (team.hp <= 0) {
		team.hp = 0;
		battle.time.StartCoroutine(RunPartyDefeat());
	} else if (team.hp < 1) {
		// A fraction of a point still means standing, so 0.4 becomes 1.
		team.hp = 1;
	}
	battle.state.NoteTeamHp();
	battle.observer.TeamHpChanged(change);
	UpdateDangerMarks();
}

// Plays the attacks through on the team's real hit points and puts them back at the end, so no
// path may leave early. With 1000 hit points, a harm of 200 and two unreduced attacks of 500, they
// go 800, 300, -200: the team would fall, and 1000 is restored.
bool BattleController::WouldFell(float harm, const std::vector<EnemyInstance*>& attackers) const {
	float& hp = battle.team.hp;
	const float before = hp;
	hp -= harm;
	// What guards the team asks for the hit points that the last attack has left.
	for (EnemyInstance* enemy : attackers) {
		const auto& attribute = enemy->stats.attribute;
		for (int left = attribute ? attribute->CountAttacks() : 1; left > 0 && hp > 0; --left)
			hp += std::trunc(battle.events.RaiseTeamHit({-enemy->stats.attack, enemy, enemy->stats.element,
				true, OrdinaryTeamHit, false, false, true}));
	}
	return std::exchange(hp, before) <= 0;
}

Danger BattleController::DangerFrom(EnemyInstance& enemy) const {
	if (enemy.outOfPlay || battle.team.hp <= 0) return Danger::None;
	float harm = 0;
	for (const auto& effect : fieldEffects) harm += std::trunc(effect->HarmEachTurn());
	// Lasting harm alone is enough, so every enemy in play gets the mark.
	if (WouldFell(harm, {})) return Danger::ThisTurn;
	// One that does not strike next is judged by its own attack alone, without the others or the
	// lasting harm.
	if (!enemy.StrikesNext()) return WouldFell(0, {&enemy}) ? Danger::NextAttack : Danger::None;
	std::vector<EnemyInstance*> attackers;
	std::ranges::copy_if(enemies, std::back_inserter(attackers), &EnemyInstance::StrikesNext);
	// Those who strike next are judged together: two unreduced attacks of 600 against 1000 hit
	// points mark both, though neither would do it alone.
	return WouldFell(harm, attackers) ? Danger::ThisTurn : Danger::None;
}

void BattleController::UpdateDangerMarks() {
	for (auto* enemy : enemies) {
		const Danger danger = DangerFrom(*enemy);
		if (std::exchange(enemy->danger, danger) != danger) battle.observer.DangerChanged(*enemy);
	}
}

// --- The picked enemy

void BattleController::PressEnemy(EnemyInstance& enemy) {
	// Has to be read before ClearLocks empties targetEnemy; otherwise a second press would pick
	// the enemy again.
	const bool wasPicked = targetEnemy == &enemy;
	ClearLocks();
	if (!wasPicked) AddLock(enemy);
}

void BattleController::AddLock(EnemyInstance& enemy) {
	// Does not replace an existing pick; whoever wants another must clear the old one first.
	if (targetEnemy || !enemy.IsActive()) return;
	targetEnemy = &enemy;
	battle.observer.TargetChanged(targetEnemy);
}

void BattleController::RemoveLock(const EnemyInstance& enemy) {
	if (targetEnemy == &enemy) ClearLocks();
}

void BattleController::ClearLocks() {
	if (std::exchange(targetEnemy, nullptr)) battle.observer.TargetChanged(nullptr);
}
