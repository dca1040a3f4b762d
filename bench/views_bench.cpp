#include "tests/views/view_stage.h"

#include <benchmark/benchmark.h>

#include <malloc.h>

#include <cstdlib>
#include <ctime>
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

std::size_t UsedMemory() { return mallinfo2().uordblks + mallinfo2().hblkhd; }

// What this thread has worked, in milliseconds.
double Worked() {
	timespec time{};
	clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
	return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

// Seven enemies that last, and ask for combos.
BattleSetup FullestFloor() {
	BattleSetup setup = TrialFloor();
	setup.waves = {std::vector(7, setup.waves[0][0])};
	for (EnemyUnit& enemy : setup.waves[0]) {
		enemy.maxHp = 1e9f;
		enemy.attackInterval = 99;
		enemy.attributeId = 56;
	}
	return setup;
}

} // namespace

// The whole turn after a full clear, with forty flights at once; without drawing. `worst_frame_ms` is what
// the worst frame of a turn takes, in the middle of all turns: the first ones still load pictures and sounds.
static void FullestTurn(benchmark::State& state) {
	ViewStage stage(FullestFloor(), Display::None);
	std::vector<double> worst;
	std::vector<std::size_t> most;
	double total = 0;
	int frames = 0;
	for (auto _ : state) {
		stage.WaitForTurn();
		auto& board = stage.Rules().board;
		for (PuzzleGem* gem : board.gems) gem->SetFace(1 + PuzzleGem::RowOf(gem->cell), 2);
		board.PickGem(0);
		board.EnterCell(1, 0);
		board.ReleaseDrag();
		const auto& members = stage.Rules().rules.members;
		for (int i = 0; i < 40; ++i) {
			const auto& member = *members[i % members.size()];
			stage.trial->view->MemberCharged(member, member.stats.element, {i % 6, i % 5});
		}
		worst.push_back(0);
		most.push_back(0);
		for (; !stage.Rules().stage.IsInputFree(); ++frames) {
			const double start = Worked();
			const std::size_t before = allocations;
			stage.engine.Step(frameLength);
			const double took = Worked() - start;
			total += took;
			worst.back() = std::max(worst.back(), took);
			most.back() = std::max(most.back(), allocations - before);
		}
	}
	std::ranges::sort(worst);
	std::ranges::sort(most);
	state.counters["frame_ms"] = total / frames;
	state.counters["worst_frame_ms"] = worst[worst.size() / 2];
	state.counters["most_allocations"] = double(most[most.size() / 2]);
}
BENCHMARK(FullestTurn)->Unit(benchmark::kMillisecond)->Iterations(20);

// What a hundred battles to their end leave behind, after some that load all there is.
static void HundredBattles(benchmark::State& state) {
	BattleSetup setup = TrialFloor();
	for (auto& member : setup.team) member->attack = 2000;
	ViewStage stage(setup, Display::None);
	const auto play = [&stage](int battles) {
		for (int i = 0; i < battles; ++i) {
			const Ref<TrialBattle> battle = stage.trial;
			stage.RunUntil([&] {
				if (battle && stage.Rules().stage.IsInputFree()) stage.MoveWell();
				return !battle;
			});
		}
	};
	play(20);
	const std::size_t before = UsedMemory();
	for (auto _ : state) play(100);
	state.counters["left_kB"] = (double(UsedMemory()) - double(before)) / 1024;
}
BENCHMARK(HundredBattles)->Unit(benchmark::kMillisecond)->Iterations(1);
