/*
 * Turns the tallies of a battle into one JSON object, with totals at the top and a list each for
 * members and waves.
 */
#include "game/road/battle_figures.h"

namespace {

// What was never counted is null.
Json Lowest(int value) { return value == Span().lowest ? Json() : Json(value); }
// Gives the lowest and highest as a pair, so hits from 120 to 900 become 120 and 900. A span still
// at its starting value has null for its lowest.
Json Range(const Span& span) { return {Lowest(span.lowest), span.highest}; }

Json CountMember(const BattleTallies::Member& member) {
	return {{"damage", member.damage}, {"skill_damage", member.skillDamage}, {"hits", Range(member.hits)},
		{"attack_hits", Range(member.attackHits)}, {"skill_hits", Range(member.skillHits)},
		{"strikes", member.strikes}, {"strikes_on_all", member.strikesOnAll}, {"skills", member.skillUses}};
}

Json CountWave(const BattleTallies::Wave& wave) {
	return {{"start_hp", wave.startHp}, {"lowest_hp", Lowest(wave.lowestHp)}, {"attack", wave.highestAttack},
		{"combo", wave.bestCombo}, {"hurt", wave.highestHurt}, {"enemy_attacks", wave.enemyAttacks}};
}

} // namespace

Json CountBattle(const BattleTallies& all) {
	Json figures = {{"damage", all.damage}, {"hit_count", all.hitCount}, {"hits", Range(all.hits)},
		{"turn_damage", all.bestTurnDamage}, {"last_wave_damage", all.lastWaveDamage}, {"healed", all.healed},
		{"heal_count", all.healCount}, {"heals", Range(all.heals)}, {"hurt", all.hurt},
		{"hurt_count", all.hurtCount}, {"hurts", Range(all.hurts)}, {"lowest_hp", Lowest(all.lowestHp)},
		{"attack", all.highestAttack}, {"bonus", all.bestMultiplier}, {"enemies", all.enemiesMet},
		{"defeated", all.enemiesDefeated}, {"coins", all.coinsOffered}, {"enemy_attacks", all.enemyAttacks},
		{"steps", all.cellSteps}, {"waves_finished", all.wavesFinished}, {"defeats", all.defeats},
		{"continues", all.continues}, {"seconds", all.playTime}};
	// The list comes into being with its first entry, so without members the key is absent rather
	// than empty.
	for (const auto& member : all.members) figures["members"].push_back(CountMember(member));
	for (const auto& wave : all.waves) figures["waves"].push_back(CountWave(wave));
	return figures;
}
