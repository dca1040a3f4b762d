#include "game/net/game_catalogue.h"

#include <benchmark/benchmark.h>

// A login answer with as many monsters as the game will ever have: from its text to the tables.
static void LoadMasterTables(benchmark::State& state) {
	GameJSON::Tables tables;
	tables.monsters.emplace();
	for (int id = 1; id <= state.range(0); ++id) {
		tables.monsters->push_back(ToLine(master::Monster{.id = id,
			.rarity = id % 6 + 1,
			.cost = 12,
			.racialType = id % 9 + 1,
			.element = id % 5 + 1,
			.maxLevel = 99,
			.expFactor = 3,
			.mergeExp = {400, 60},
			.salePrice = {250, 40},
			.hp = {190, 2500},
			.attack = {95, 1270},
			.recovery = {20, 160},
			.enemyHp = {150, 95},
			.materials = {56, 57, 58},
			.text = "monster_text_" + std::to_string(id)}));
	}
	const std::string answer = WriteJson(ToJson(tables));

	for (auto _ : state) {
		GameCatalogue catalogue;
		catalogue.LoadTables(FromJson<GameJSON::Tables>(*ParseJson(answer)));
		benchmark::DoNotOptimize(catalogue.monsters.size());
	}
}
BENCHMARK(LoadMasterTables)->Arg(5000)->Unit(benchmark::kMillisecond);
