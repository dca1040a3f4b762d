/*
 * Draws a random way through a cave, or hands out the fixed one, and finds the halts on it. Cells
 * and tags grow in step, so an index from Halts fits both.
 */
#include "game/battle/views/stage/route.h"

using Cell = PlayerState::Route::Cell;

static int SignOf(int value) { return (value > 0) - (value < 0); }

Route::Way Route::Draw(int waves, Random& random) {
	constexpr int step = 3, gatedWave = 2, leastForGate = 5;
	Way way{{{0, 0, -7}, {0, 0, -5}}, {pass, pass}};
	const auto add = [&way](Cell cell, const char* tag) {
		way.cells.push_back(cell);
		way.tags.emplace_back(tag);
	};
	bool isPulledBack = false; // behind a gate
	for (int wave = 0; wave < waves; ++wave) {
		const Cell base = way.cells.back(), before = way.cells[way.cells.size() - 2];
		const bool goesUp = random.Range(0, 20) % 2 == 0;
		// The number is drawn at the first wave too, so each wave takes two from the generator,
		// but the first leg runs straight on.
		const bool turns = random.Range(0, 5) % 2 == 0 && wave > 0;
		const bool hasGate = wave == gatedWave && waves >= leastForGate;
		int dx = step * SignOf(base.x - before.x), dz = step * SignOf(base.z - before.z);
		if (turns) {
			const int side = goesUp ? step : -step;
			// From a sideways leg the way turns ahead, never towards negative z, so it can't cross
			// itself.
			std::tie(dx, dz) = dx != 0 ? std::pair(0, step) : std::pair(side, 0);
		}
		// The last one lets itself be awaited.
		const int longer = wave == waves - 1 ? 2 : 1, longerAfter = wave >= waves - 2 ? 2 : 1;
		if (hasGate) {
			add({base.x + dx, 0, base.z + dz}, gate);
			add({base.x + 3 * dx, 0, base.z + 3 * dz}, pass);
			isPulledBack = true;
			continue;
		}
		// The gate's leg is 9 cells long, so the stop after it moves closer: straight on it lies 3
		// - 2 = 1 cell past the last waypoint, after a turn 3 - 1 = 2.
		const int back = std::exchange(isPulledBack, false) ? (turns ? 1 : 2) : 0;
		for (const int steps : {longer, 2 * longerAfter})
			add({base.x + steps * dx - back * SignOf(dx), 0, base.z + steps * dz - back * SignOf(dz)},
				steps == longer ? stop : pass);
	}
	return way;
}

const Route::Way& Route::OfFirstBattle() {
	static const Way way{
		{{0, 0, 0}, {0, 0, 2}, {0, 0, 4}, {2, 0, 4}, {5, 0, 4}, {5, 1, 9}, {5, 1, 13}, {5, 1, 20}},
		{pass, stop, pass, stop, pass, pass, gate, pass}};
	return way;
}

std::vector<int> Route::Halts(const Way& way) {
	std::vector<int> halts;
	for (std::size_t i = 0; i < way.tags.size(); ++i)
		if (way.tags[i] != pass) halts.push_back(int(i));
	return halts;
}
