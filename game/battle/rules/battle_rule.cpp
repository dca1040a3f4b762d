/*
 * Gives battle rules their common tools: running sequences, scaling attacks, softening a team hit
 * before it lands and shooting enemies. They write straight into the event or the members they are
 * given.
 */
#include "game/battle/rules/battle_rule.h"

#include "game/battle/rules/battle.h"

#include <algorithm>

namespace {

// The unnamed pointer lives in the coroutine's frame and keeps the rule alive until the sequence
// ends.
Coroutine RunWithItsRule(std::shared_ptr<BattleRule>, Coroutine sequence) { co_await std::move(sequence); }

} // namespace

void BattleRule::Run(Coroutine sequence) {
	battle.time.StartCoroutine(RunWithItsRule(shared_from_this(), std::move(sequence)));
}

bool BattleRule::ScaleAttacks(float factor, const Choice& isChosen) {
	bool scaled = false;
	for (const auto& member : battle.rules.members) {
		// Members with practically no attack this turn are left out and don't make the result
		// true.
		if (member->stats.attackTarget <= 0.1f || (isChosen && !isChosen(*member))) continue;
		member->stats.attackTarget *= factor;
		member->StartCountUp();
		scaled = true;
	}
	if (scaled) battle.rules.attacksChanged = true;
	return scaled;
}

void BattleRule::SoftenBySkill(TeamHitIncoming& hit, float factor) {
	if (hit.hitKind & (UncutTeamHit | PastSkillGuards)) return;
	if (!hit.preview) battle.observer.PlaySound("guard");
	hit.damage *= factor;
}

bool BattleRule::SoftenByLeader(TeamHitIncoming& hit, float factor) {
	if (hit.hitKind & (UncutTeamHit | PastLeaderGuards)) return false;
	if (!hit.preview) battle.observer.PlaySound("guard");
	hit.damage *= factor;
	return true;
}

bool BattleRule::Survive(TeamHitIncoming& hit, float hpRatio) {
	const float hp = battle.team.hp - hit.drained;
	// Damage is negative. With 100 of 100 hit points, 20 drained and a ratio of 0.5, a hit of -150
	// becomes -79 and leaves 1.
	if (hit.noReaction || hp + hit.damage > 0 || hp < battle.team.maxHp * hpRatio) return false;
	hit.damage = 1 - hp;
	return true;
}

std::vector<EnemyInstance*> BattleRule::ActiveEnemies() const {
	std::vector<EnemyInstance*> active;
	std::ranges::copy_if(battle.rules.enemies, std::back_inserter(active), &EnemyInstance::IsActive);
	return active;
}

void BattleRule::Shoot(const std::vector<EnemyInstance*>& targets, const Hit& hit) {
	for (auto* enemy : targets) {
		battle.rules.DamageEnemyDirect(*enemy, hit);
		battle.rules.ShootEnemyWith(*enemy, hit);
		// One hold per target, so that each defeat releases its own.
		battle.time.StartCoroutine(enemy->DefeatThenRelease(battle.TakeHold(), 1));
	}
}
