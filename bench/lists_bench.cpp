/*
 * Measures one frame of a grid list with 500 cards while the wheel keeps it moving up and down.
 * The list is registered as a screen of its own and opened through UiStage, so the cast to its
 * class relies on that screen being the current one.
 */
#include "game/net/game_server.h"
#include "game/ui/framework/grid_list_screen.h"
#include "game/ui/framework/screen_manager.h"
#include "tests/ui/ui_stage.h"

#include <benchmark/benchmark.h>

namespace {

class FiveHundredCards : public GridListScreen {
public:
	std::vector<IconData> BuildEntries() override {
		std::vector<IconData> cards;
		// Ids repeat after 40 cards and levels after 20: entry 45 has id 6 and level 6.
		for (int i = 0; i < 500; ++i) cards.emplace_back(std::make_shared<Card>(1 + i % 40, 1 + i % 20));
		return cards;
	}
	void ConfigureCell(const IconData&, CardCell& cell) override {
		cell.ShowSortValue(CardCell::Value::Level);
	}
	void OnCellTapped(const IconData&, CardCell&) override {}
};

} // namespace

// A frame of a list that the wheel turns as fast as it can; without drawing.
static void ScrolledFrame(benchmark::State& state) {
	UiStage stage;
	Prefab::Register("screen/100001", [](GameObject& root) { root.Add<FiveHundredCards>(); });
	stage.Show(100001);
	const auto& screen = static_cast<FiveHundredCards&>(*ScreenManager::CurrentScreen());
	float notches = -1, scrolled = 0;
	for (auto _ : state) {
		const float before = screen.ScrollPosition();
		// The direction changes only near the ends and is kept in between, so the list never rests
		// at one.
		if (screen.ScrollPosition() < 100) notches = -1;
		if (screen.ScrollPosition() > 12000) notches = 1;
		stage.engine.input.wheel.Raise({300, 400}, notches);
		stage.engine.Step(frameLength, false);
		scrolled += std::abs(screen.ScrollPosition() - before);
	}
	// Tells whether the list really moved; a value near 0 would mean that a resting list was
	// timed.
	state.counters["pixels_a_frame"] = scrolled / float(state.iterations());
}
BENCHMARK(ScrolledFrame)->Unit(benchmark::kMicrosecond);
