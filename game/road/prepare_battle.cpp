/*
 * Turns the player's state into the setup that a battle runs on. PrepareBattle starts from the
 * team and helper, converts each wave's units with ToEnemy and their drops with ToDrop, then adds
 * the floor's limits, a seed and the record and progress to carry along. Without a floor, the
 * fields for earlier waves, turn limit and continuing keep what PrepareTeam gave them.
 */
#include "game/road/prepare_battle.h"

#include "game/net/game_server.h"
#include "game/net/keyed_store.h"
#include "game/ui/prepare_team.h"

#include <algorithm>
#include <random>

namespace {

// The second value is the card's id for a card drop and the amount otherwise, also when a card
// drop has no card. The third is the larger number: amount 3 and count 1 give 3.
Drop ToDrop(const DropEntry& drop) {
	const bool isCard = drop.kind == GameJSON::DropKind::Card && drop.card;
	return {int(drop.kind), isCard ? drop.card->id : drop.amount, std::max(drop.amount, drop.count)};
}

EnemyUnit ToEnemy(const LevelScaledUnit& unit) {
	EnemyUnit enemy{.monsterId = unit.id,
		.level = unit.level,
		.element = unit.element,
		.maxHp = float(unit.HitPoints()),
		.attack = float(unit.Attack()),
		.defence = float(unit.Defence()),
		.attackInterval = std::max(unit.AttackInterval(), 1),
		.actsAtOnce = unit.over.atOnce,
		.attributeId = unit.attribute,
		.coins = unit.Coins(),
		.width = unit.pictureWidth,
		.height = unit.pictureHeight};
	if (unit.drop) enemy.drop = ToDrop(*unit.drop);
	// Calls itself for the next form, so a chain of forms becomes a chain of EnemyUnits and ends
	// where next is null.
	if (unit.next) enemy.secondForm = std::make_shared<const EnemyUnit>(ToEnemy(*unit.next));
	return enemy;
}

} // namespace

BattleSetup PrepareBattle(const PlayerState& player) {
	BattleSetup setup = PrepareTeam(player.ActiveTeam(), player.support);
	for (const Wave& wave : player.waves) {
		auto& units = setup.waves.emplace_back();
		for (const LevelScaledUnit& unit : wave.units) units.push_back(ToEnemy(unit));
	}
	if (const FloorPtr floor = player.floor) {
		setup.wavesBefore = KeyedStore::ReadInt(KeyedStore::wavesBefore);
		setup.turnLimit = floor->turnLimit;
		setup.continueForbidden = floor->endRule != 0;
	}
	setup.seed = BattleLuck().Range(1, 1'000'000);
	setup.battleRecord = player.battleRecord;
	setup.progressText = player.progressText;
	return setup;
}

Random& BattleLuck() {
	static Random luck(std::random_device{}());
	return luck;
}
