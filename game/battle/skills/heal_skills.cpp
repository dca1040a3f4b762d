/*
 * Shows a heal at once and changes the team's hit points 0.6 seconds later, under a battle hold.
 */
#include "game/battle/skills/heal_skills.h"

void HealSkill::Heal(float amount) {
	battle.observer.PlaySound("heal");
	battle.observer.ShowEffect({.name = "heal", .seconds = 0.6f, .amount = amount});
	Run(HealLater(amount));
}

Coroutine HealSkill::HealLater(float amount) {
	BattleHold hold = battle.TakeHold();
	co_await Seconds(0.6f);
	battle.rules.ChangeTeamHp(amount, false);
	co_await Seconds(0.1f);
	hold.Release();
	battle.state.WriteSnapshot();
}

void TeamHealSkill::Activate(PlayerMonsterInstance& user) {
	// A factor above 1000 means a full heal, exactly the missing hit points.
	Heal(factor > 1000 ? battle.team.maxHp - battle.team.hp : user.stats.recovery * factor);
}
