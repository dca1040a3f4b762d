/*
 * Overwrites an enemy's coins and drop with the reward listed for a chosen monster, and saves just
 * that monster's id, because Restore looks the reward up again through Init.
 */
#include "game/battle/rules/enemy_trait.h"

#include "game/battle/rules/enemy_instance.h"

#include <algorithm>

std::unique_ptr<EnemyTrait> EnemyTrait::Create(int kind) {
	if (kind == MonsterDataTrait::kind) return std::make_unique<MonsterDataTrait>();
	return {};
}

void MonsterDataTrait::Init(int id, const Rewards& rewards, EnemyInstance& enemy) {
	monsterId = id;
	const auto reward = std::ranges::find(rewards, monsterId, &MonsterReward::monsterId);
	if (reward == rewards.end()) return;
	// Base 100 and growth 10 give 140 at level 5, and the plain base at level 1.
	enemy.stats.coins = reward->coinsBase + reward->coinsGrowth * (enemy.stats.unit->level - 1);
	enemy.stats.drop = reward->drop;
}

void MonsterDataTrait::Save(WordWriter& words) const {
	words.Add(kind);
	words.Add(monsterId);
}

void MonsterDataTrait::Restore(WordReader& words, const Rewards& rewards, EnemyInstance& enemy) {
	Init(words.Next(), rewards, enemy);
}
