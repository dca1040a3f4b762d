/*
 * Measures the engine without a display: a frame with many suspended coroutines, a frame with
 * short-lived effects, and a pick among colliders. Each benchmark makes its own Game first,
 * because objects are created without being told their engine.
 */
#include "engine/engine.h"
#include "platform/fake.h"

#include <benchmark/benchmark.h>

namespace {

class Waiter : public Component {
public:
	Coroutine Wait() {
		while (true) co_await Seconds(1000);
	}
};

class Spark : public Component {
public:
	// Glow takes 0.1 s to grow and 0.1 s to fade, which is just the 0.2 s until the object is
	// destroyed.
	void Start() override {
		StartCoroutine(Glow());
		Destroy(Object(), 0.2f);
	}
	Coroutine Glow() {
		Tween(this).Scale(2, 0.1f);
		co_await Seconds(0.1f);
		Tween(this).Fade(0, 0.1f);
	}
};

// The engine is built on the platform, so the platform has to be declared first.
struct Game {
	FakePlatform platform;
	Engine engine{platform, Display::None};
};

} // namespace

static void WaitingSequences(benchmark::State& state) {
	Game game;
	auto& host = GameObject::Create("host").Add<Waiter>();
	for (int i = 0; i < state.range(0); ++i) host.StartCoroutine(host.Wait());
	for (auto _ : state) game.engine.Step(frameLength);
}
// The run with 0 gives the price of an empty frame; what 10000 adds is the waiting.
BENCHMARK(WaitingSequences)->Arg(0)->Arg(10000)->Unit(benchmark::kMicrosecond);

// Ten effects a frame, each with a sequence, two tweens and its own end.
static void ShortEffects(benchmark::State& state) {
	Game game;
	auto& board = GameObject::Create("board");
	for (int i = 0; i < state.range(0); ++i) GameObject::Create("gem", board).Add<Sprite>();
	// Sparks overlap between frames: ten are added each time and live 0.2 s, so their number
	// levels off after the first frames.
	for (auto _ : state) {
		for (int i = 0; i < 10; ++i) {
			auto& spark = GameObject::Create("spark");
			spark.Add<Sprite>();
			spark.Add<Spark>();
		}
		game.engine.Step(frameLength);
	}
}
BENCHMARK(ShortEffects)->Arg(0)->Arg(5000)->Unit(benchmark::kMicrosecond);

static void PickAmongColliders(benchmark::State& state) {
	Game game;
	for (int i = 0; i < state.range(0); ++i) {
		auto& quad = GameObject::Create("quad");
		// Twenty to a row: 400 quads make a square of 20 by 20, and quad 45 is at (5, 2).
		quad.SetPosition({i % 20, i / 20, 0});
		quad.Add<BoxCollider>().SetSize({1, 1, 0});
	}
	for (auto _ : state) benchmark::DoNotOptimize(Pick({{5.5f, 5.5f, -10}, {0, 0, 1}}));
}
BENCHMARK(PickAmongColliders)->Arg(400)->Unit(benchmark::kMicrosecond);
