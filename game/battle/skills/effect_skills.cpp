/*
 * Calls in a relief for the user, or builds a status with Make and puts it on the battle or on its
 * enemies. As a rule, an effect of the same kind bars the skill until it is gone.
 */
#include "game/battle/skills/effect_skills.h"

#include "game/battle/rules/battle.h"

#include <algorithm>

void ReliefSkill::Activate(PlayerMonsterInstance& user) {
	constexpr float seconds = 1; // until the other stands in the row
	battle.time.StartCoroutine(battle.stage.UnlockInputAfter(battle.TakeHold(), seconds));
	battle.rules.Relieve(user);
}

bool FieldStatusSkill::CanUse() const {
	const int kind = Kind();
	// Kind 0 bars nothing, so such effects may pile up.
	return std::ranges::none_of(
		battle.rules.teamEffects, [=](const auto& effect) { return kind != 0 && effect->kind == kind; });
}

void FieldStatusSkill::Activate(PlayerMonsterInstance& user) {
	battle.observer.PlaySound("skillBoost");
	battle.rules.AddTeamEffect(Make(user), true);
}

bool StrikeFieldSkill::CanUse() const { return battle.team.hp >= 2; }

void StrikeFieldSkill::Activate(PlayerMonsterInstance& user) {
	battle.rules.HitAllEnemies({.amount = battle.team.hp * factor, .element = element, .attacker = &user});
	// This skill's own CanUse asks only for hit points, so a running effect of the kind has to be
	// ruled out here.
	if (FieldStatusSkill::CanUse()) FieldStatusSkill::Activate(user);
}

bool EnemyStatusSkill::CanUse() const {
	const int kind = Kind();
	return battle.skills.enemyStatusBlocks == 0 &&
		   std::ranges::none_of(ActiveEnemies(), [=](const EnemyInstance* enemy) {
			   return !enemy->isHidden && kind != 0 && enemy->HasStatus(kind);
		   });
}

ActiveSkill::Obstacle EnemyStatusSkill::GetObstacle() const {
	return battle.skills.enemyStatusBlocks == 0 ? Obstacle::SameEffect : Obstacle::Other;
}

void EnemyStatusSkill::Activate(PlayerMonsterInstance& user) {
	battle.observer.PlaySound("change");
	for (auto* enemy : ActiveEnemies()) {
		// One status for each enemy, as it keeps state about its holder.
		auto status = Make(user);
		if (!enemy->isHidden && status->Affects(*enemy))
			enemy->StartCoroutine(enemy->AddStatusAfter(0.2f, std::move(status)));
	}
	// Longer than the 0.2 seconds after which the statuses arrive.
	battle.time.StartCoroutine(battle.stage.UnlockInputAfter(battle.TakeHold(), 0.35f));
}
