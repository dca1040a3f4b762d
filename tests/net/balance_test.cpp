#include "tests/net/journey.h"

#include "game/core/game_text.h"
#include "platform/files.h"
#include "platform/platform.h"

#include <fmt/format.h>
#include <gtest/gtest.h>
#include <iostream>

// Plays the whole world as an average player would. The table of all floors lies in build/shots/world.txt.
// JOURNEY=20 plays each floor so often, for a closer look.
TEST(Journey, LeadsThroughTheWholeWorld) {
	TextTable::Load(TextTable::ReadFolder(ResourceFolder() / "texts/en"));
	const char* asked = std::getenv("JOURNEY");
	const int battles = asked ? std::max(std::atoi(asked), 1) : 2;
	const char* seed = std::getenv("JOURNEY_SEED");
	Traveller traveller(seed ? std::atoi(seed) : 7);

	std::string table;
	std::set<int> visited;
	for (int idleDays = 0; idleDays < 8;) {
		const auto open = traveller.OpenFloors();
		const auto next = std::ranges::find_if(open, [&](const master::Floor& floor) {
			return !visited.contains(floor.id) && traveller.IsOpenForLong(floor);
		});
		if (next == open.end()) {
			traveller.WaitADay();
			++idleDays;
			continue;
		}
		idleDays = 0;
		visited.insert(next->id);
		const FloorReport report = traveller.Visit(*next, battles);
		table += fmt::format("{:4} {:28} {:3} {:3} {:3} {:2} {:2}/{:2} {:5.1f} {:4.0f}% {:8} {:4} {:4}\n",
			next->id, GameText::Get(next->name), report.day, report.playerLevel, report.cardLevel,
			report.tries, report.victories, report.battles, report.turns, report.lowest * 100, report.coins,
			report.diamonds, report.cards);
	}
	std::cout << table;
}
