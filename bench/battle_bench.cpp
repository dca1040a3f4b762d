#include "tests/battle/battle_play.h"

#include <benchmark/benchmark.h>

// The test floor with random moves, to victory or defeat. `faster` is how many times it outruns its own
// clock.
static void WholeBattle(benchmark::State& state) {
	double played = 0;
	int seed = 0;
	for (auto _ : state) {
		auto setup = TestFloor();
		setup.seed = ++seed;
		Play play(setup);
		Random random(seed);
		while (!play.player.result && !play.player.offer) {
			if (play.IsMyTurn()) play.Drag(RandomWalk(random, 20));
			play.Step();
		}
		played += play.clock.Now();
	}
	state.counters["faster"] = benchmark::Counter(played, benchmark::Counter::kIsRate);
	state.counters["seconds"] = benchmark::Counter(played, benchmark::Counter::kAvgIterations);
}
BENCHMARK(WholeBattle)->Unit(benchmark::kMillisecond);
