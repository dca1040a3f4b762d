#include "tests/views/view_stage.h"

#include <benchmark/benchmark.h>

#include <malloc.h>

#include <chrono>
#include <cstdlib>
#include <new>

static std::size_t allocations = 0;

[[gnu::noinline]] void* operator new(std::size_t size) {
	++allocations;
	if (void* memory = std::malloc(size)) return memory;
	throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

namespace {

std::size_t UsedMemory() { return mallinfo2().uordblks; }

// Seven enemies, and a board that clears as a whole, row by row.
BattleSetup FullestFloor() {
	BattleSetup setup = TrialFloor();
	setup.waves = {std::vector(7, setup.waves[0][0])};
	for (EnemyUnit& enemy : setup.waves[0]) {
		enemy.maxHp = 1e9f;
		enemy.attackInterval = 99;
	}
	for (int row = 0; row < PuzzleBoard::normalRows; ++row) {
		for (int column = 0; column < PuzzleBoard::columns; ++column) setup.board.push_back({row + 1, 2});
	}
	return setup;
}

} // namespace

// The whole turn after a full clear, with all that flies; without drawing.
static void FullestTurn(benchmark::State& state) {
	using Clock = std::chrono::steady_clock;
	ViewStage stage(FullestFloor(), Display::None);
	double worst = 0, total = 0;
	int frames = 0;
	std::size_t most = 0;
	for (auto _ : state) {
		stage.WaitForTurn();
		auto& board = stage.Rules().board;
		for (PuzzleGem* gem : board.gems) gem->SetFace(1 + PuzzleGem::RowOf(gem->cell), 2);
		board.PickGem(0);
		board.EnterCell(1, 0);
		board.ReleaseDrag();
		while (!stage.Rules().stage.IsInputFree()) {
			const auto start = Clock::now();
			const std::size_t before = allocations;
			stage.engine.Step(frameLength);
			const double took = std::chrono::duration<double, std::milli>(Clock::now() - start).count();
			worst = std::max(worst, took);
			total += took;
			most = std::max(most, allocations - before);
			++frames;
		}
	}
	state.counters["frame_ms"] = total / frames;
	state.counters["worst_frame_ms"] = worst;
	state.counters["most_allocations"] = double(most);
}
BENCHMARK(FullestTurn)->Unit(benchmark::kMillisecond)->Iterations(20);

// A hundred battles one after the other; what the last ninety have left behind.
static void HundredBattles(benchmark::State& state) {
	ViewStage stage(TrialFloor(), Display::None);
	std::size_t before = 0;
	for (auto _ : state) {
		for (int battle = 0; battle < 100; ++battle) {
			if (battle == 10) before = UsedMemory();
			stage.WaitForTurn();
			stage.MoveWell();
			stage.WaitForTurn();
			stage.engine.LoadScene("trial");
			stage.Run(0.1f);
		}
	}
	state.counters["left_kB"] = (double(UsedMemory()) - double(before)) / 1024;
}
BENCHMARK(HundredBattles)->Unit(benchmark::kMillisecond)->Iterations(1);
