#include "tests/battle/battle_play.h"

#include <benchmark/benchmark.h>

// The test floor as a decent player plays it, without his thinking. `faster` is how many times it outruns its
// own clock, `won` the share of victories.
static void WholeBattle(benchmark::State& state) {
	double played = 0, won = 0;
	int seed = 0;
	for (auto _ : state) {
		auto setup = TestFloor();
		setup.seed = ++seed;
		Play play(setup);
		Random random(seed);
		while (!play.player.result && !play.player.offer) {
			if (play.IsMyTurn()) {
				state.PauseTiming();
				const auto walk = GoodWalk(play.battle->board, random, 100);
				state.ResumeTiming();
				play.Drag(walk);
			}
			play.Step();
		}
		played += play.clock.Now();
		won += play.player.result && play.player.result->cleared;
	}
	state.counters["faster"] = benchmark::Counter(played, benchmark::Counter::kIsRate);
	state.counters["won"] = benchmark::Counter(won, benchmark::Counter::kAvgIterations);
	state.counters["seconds"] = benchmark::Counter(played, benchmark::Counter::kAvgIterations);
}
BENCHMARK(WholeBattle)->Unit(benchmark::kMillisecond);
