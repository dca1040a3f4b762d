#include "game/battle/skills/effect_skills.h"

#include "game/battle/rules/battle.h"

#include <algorithm>

bool FieldStatusSkill::CanUse() const { return !IsAmong(battle.rules.teamEffects); }

void FieldStatusSkill::Activate(PlayerMonsterInstance& user) {
	battle.observer.PlaySound("skillBoost");
	battle.rules.AddTeamEffect(Make(user), true);
}

bool StrikeFieldSkill::CanUse() const { return battle.team.hp >= 2; }

void StrikeFieldSkill::Activate(PlayerMonsterInstance& user) {
	battle.rules.HitAllEnemies({.amount = battle.team.hp * factor, .element = element, .attacker = &user});
	if (FieldStatusSkill::CanUse()) FieldStatusSkill::Activate(user);
}

bool EnemyStatusSkill::CanUse() const {
	return battle.skills.enemyStatusBlocks == 0 &&
		   std::ranges::none_of(ActiveEnemies(),
			   [this](const EnemyInstance* enemy) { return !enemy->isHidden && IsAmong(enemy->statuses); });
}

void EnemyStatusSkill::Activate(PlayerMonsterInstance& user) {
	battle.observer.PlaySound("change");
	for (auto* enemy : ActiveEnemies()) {
		auto status = Make(user);
		if (!enemy->isHidden && status->Affects(*enemy)) enemy->AddStatus(std::move(status));
	}
	battle.time.StartCoroutine(battle.stage.UnlockInputAfter(battle.TakeHold(), 0.35f));
}
