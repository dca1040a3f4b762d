/*
 * Turns the numbers of active skills into hits and leaves it to the rules to apply them. Plain
 * strikes are done within Activate, while AnimatedSkill and ThresholdSkill run a coroutine that
 * takes a BattleHold at once and gives it up when the volley or the strike is over. ThresholdSkill
 * pays its cost before it measures its force.
 */
#include "game/battle/skills/attack_skills.h"

namespace {

constexpr float settleTime = 1.3f; // until whoever a volley has struck falls

} // namespace

void StrikeSkill::Activate(PlayerMonsterInstance& user) {
	const Hit hit{.amount = force == Force::Fixed ? amount : user.Attack() * amount,
		.element = user.stats.element,
		.attacker = &user,
		.subtractDefence = subtractDefence,
		.ignoreAttribute = ignoreAttribute};
	if (targets == Targets::One) {
		battle.rules.HitTarget(hit);
		return;
	}
	battle.rules.HitAllEnemies(hit);
}

void AnimatedSkill::Activate(PlayerMonsterInstance& user) { Run(Strike(user)); }

Coroutine AnimatedSkill::Strike(PlayerMonsterInstance& user) {
	BattleHold hold = battle.TakeHold();
	const Hit hit{
		.amount = user.Attack(), .element = user.stats.element, .attacker = &user, .kind = skillHit};
	// The enemy struck latest. Its fall is put off, since the next hit may go to it again.
	EnemyInstance* last = nullptr;
	for (int i = 0; i < hitCount; ++i) {
		if (auto* target = battle.rules.DamageTarget(hit)) {
			battle.rules.ShootEnemyWith(*target, hit);
			// Whoever was given up for the next one falls while the volley goes on.
			if (last && last != target) battle.time.StartCoroutine(last->DefeatAfter(0.3f));
			last = target;
		}
		co_await Seconds(0.15f);
	}
	if (last) battle.time.StartCoroutine(last->DefeatAfter(settleTime));
	// The hold moves on into this coroutine, so it outlasts Strike by the time the last enemy
	// needs to fall.
	battle.time.StartCoroutine(battle.stage.UnlockInputAfterCheck(std::move(hold), settleTime));
}

bool ThresholdSkill::CanUse() const { return battle.team.hp >= 2; }

void ThresholdSkill::Activate(PlayerMonsterInstance& user) {
	battle.observer.PlaySound("clip_37");
	battle.observer.ShowEffect({.name = "sacrifice", .member = &user, .seconds = 1.15f});
	Run(Strike(user));
}

Coroutine ThresholdSkill::Strike(PlayerMonsterInstance& user) {
	BattleHold hold = battle.TakeHold();
	co_await Seconds(1.15f);

	// Paid before the force is measured: with 1000 hit points, costRatio 0.5 and factor 10, TeamHp
	// gives 500 * 10 = 5000.
	if (costRatio >= 0) battle.rules.DamageTeamDirect(-costRatio * battle.team.hp);

	Hit hit{.attacker = &user, .subtractDefence = subtractDefence, .ignoreAttribute = ignoreAttribute};
	if (measure == Measure::EnemyHp) {
		// hit carries no amount here. FixDamage fills in the damage for each enemy, and only while
		// this block holds the connection.
		const Connection fixed = battle.events.enemyHit.Connect([this](EnemyHit& hit) { FixDamage(hit); });
		battle.rules.HitAllEnemies(hit);
	} else {
		hit.amount = factor * (measure == Measure::CasterAttack ? user.Attack() : battle.team.hp);
		battle.rules.HitAllEnemies(hit);
	}
	battle.observer.PlaySound("strike");
	hold.Release();
}

// Neither defence nor element changes a share of the enemy's own hit points.
void ThresholdSkill::FixDamage(EnemyHit& hit) { hit.damage = hit.plainDamage = factor * hit.target.stats.hp; }

void PulseStrikeSkill::Activate(PlayerMonsterInstance& user) {
	std::vector<float> amounts;
	for (const auto* enemy : battle.rules.enemies) amounts.push_back(enemy->stats.hp * share);
	battle.rules.HitAllEnemiesEach(
		amounts, {.attacker = &user, .subtractDefence = false, .ignoreAttribute = true});
}

void HealthRatioStrikeSkill::Activate(PlayerMonsterInstance& user) {
	const auto& team = battle.team;
	// With most 8000 and 250 of 1000 hit points left, the amount is 2000.
	battle.rules.HitEnemiesInTurn(
		{.amount = most * team.hp / team.maxHp, .element = element, .attacker = &user});
}
