/*
 * Sends a simulated player through the game world floor by floor and checks that it is neither too
 * hard nor too easy for him. Each visit yields a report, which becomes a row of a text table and
 * later counts towards the totals that are held against limits. The texts must be loaded first,
 * since the table looks up the names of areas, stages and floors. The table is written before the
 * totals are checked, so it is there to explain a failure.
 */
#include "game/core/game_text.h"
#include "platform/platform.h"
#include "tests/net/journey.h"

#include <fmt/format.h>
#include <fstream>
#include <gtest/gtest.h>
#include <iostream>

namespace {

// One line for each floor in the order in which he came there.
class Diary {
public:
	explicit Diary(const GameWorld& world) : world(world) {
		text =
			"How an average player fares who takes along what he wins on the way.\n\n"
			"Day: of play, with all stamina used. Level: his, and of his best monster. Try: the one that he "
			"won.\n"
			"Won: of so many battles there; alone: with care and without a helper. Turns, and the least hit "
			"points he had: of those that he"
			" won. Blow: the most that one turn took or one strike would.\n";
	}

	void Add(const FloorReport& report) {
		const master::Floor& floor = *report.floor;
		const master::Stage& stage = world.stages.at(floor.stage);
		// Compares with the stage of the previous row and stores the new one in a single step. A
		// stage to which he returns after another one therefore gets a second heading.
		if (std::exchange(lastStage, stage.id) != stage.id) {
			const std::string area = GameText::Get(fmt::format("area_name_{}", stage.area));
			const std::string title = fmt::format("{}: {}", area, GameText::Get(stage.name));
			text += fmt::format(
				"\n{:<44} day  level  monster  try   won  alone  turns  least  blow     coins  diamonds\n",
				title);
		}
		// The least hit points are taken from won battles, so without a victory there is no figure
		// to show; otherwise 0.4 becomes 40%.
		const std::string hp = report.victories > 0 ? fmt::format("{:.0f}%", report.lowest * 100) : "-";
		const std::string share = fmt::format("{}/{}", report.victories, report.battles);
		text += fmt::format("  {:>3} {:<38} {:>3}  {:>5}  {:>7}  {:>3}  {:>5}  {:>5}  {:>5.1f}  {:>5}  "
							"{:>3.0f}%  {:>8}  {:>8}\n",
			floor.id, GameText::Get(floor.name), report.day, report.playerLevel, report.cardLevel,
			report.tries > 0 ? std::to_string(report.tries) : "-", share, report.alone, report.turns, hp,
			report.blow * 100, report.coins, report.diamonds);
	}

	void Write(bool alsoHere) const {
		if (alsoHere) std::cout << text;
		const auto folder = ResourceFolder().parent_path() / "shots";
		std::filesystem::create_directories(folder);
		std::ofstream(folder / "world.txt") << text;
	}

private:
	const GameWorld& world;
	std::string text;
	int lastStage = 0;
};

// An unset variable gives the usual value; a set one goes through atoi, which makes 0 of text that
// doesn't start with a number.
int Setting(const char* name, int usual) {
	const char* text = std::getenv(name);
	return text ? std::atoi(text) : usual;
}

} // namespace

// Plays the whole world as an average player would. JOURNEY=20 plays each floor so often, for a closer look;
// JOURNEY_SEED=2 is another player, JOURNEY_DAY=3 begins so many days later in the week. The table of all
// floors lies in build/shots/world.txt.
TEST(Journey, LeadsThroughTheWholeWorld) {
	TextTable::Load(TextTable::ReadFolder(ResourceFolder() / "texts/en"));
	const int battles = Setting("JOURNEY", 2);
	Traveller traveller(Setting("JOURNEY_SEED", 1), Setting("JOURNEY_DAY", 0));
	const auto areaOf = [&](const master::Floor& floor) {
		return traveller.World().stages.at(floor.stage).area;
	};

	Diary diary(traveller.World());
	std::vector<FloorReport> reports;
	std::set<int> visited;
	// Only waits in a row count, as each visit sets them back to 0. Eight of them pass every day
	// of the week, so a floor that opens on one weekday still gets its turn.
	for (int idleDays = 0; idleDays < 8;) {
		// What is new at the fair comes first.
		auto open = traveller.OpenFloors();
		// Stable, so that within the floors of area 8 and within the others the order given by the
		// traveller remains.
		std::ranges::stable_partition(open, [&](const master::Floor& floor) { return areaOf(floor) == 8; });
		const auto next = std::ranges::find_if(open, [&](const master::Floor& floor) {
			return !visited.contains(floor.id) && traveller.IsOpenForLong(floor);
		});
		if (next == open.end()) {
			traveller.WaitADay();
			++idleDays;
			continue;
		}
		idleDays = 0;
		// Marked whatever the outcome, so a floor that he fails to win isn't tried again and has
		// just one report.
		visited.insert(next->id);
		reports.push_back(traveller.Visit(*next, battles));
		diary.Add(reports.back());
	}
	diary.Write(std::getenv("JOURNEY"));

	EXPECT_EQ(visited.size(), traveller.World().floors.size()) << "some can never be reached";
	int dangers = 0, late = 0, slept = 0, won = 0, alone = 0, poor = 0, rich = 0;
	for (const FloorReport& report : reports) {
		const std::string name = GameText::Get(report.floor->name);
		EXPECT_NE(report.tries, 0) << name << " stops him for good";
		// One sign is enough: a floor won at the first try with 2/2 battles still counts if he
		// once fell to 35% of his hit points.
		dangers += report.tries != 1 || report.victories < report.battles || report.lowest < 0.4f;
		late += report.tries > 3;
		// A floor without a victory can't count as effortless, whatever its lowest value says.
		slept += report.victories > 0 && report.lowest > 0.97f;
		won += report.victories;
		alone += report.alone;
		poor += report.coins < 2000;
		rich += report.coins > 150'000;
		if (report.floor->id >= 101 && report.floor->id <= 104) {
			EXPECT_EQ(report.tries, 1) << name << " beats a newcomer";
		}
		// Floors 101 to 104 must fall at the first try, 105 to 107 at the second at the latest. A
		// floor never won has 0 tries and would pass this limit, but the check for 0 above catches
		// it.
		const bool isFirstHour = report.floor->id >= 101 && report.floor->id <= 107;
		if (isFirstHour) {
			EXPECT_LE(report.tries, 2) << name << " is too hard for the first hour";
			EXPECT_LE(report.blow, 0.5f) << name << " strikes too hard at once";
		}
	}
	// The limits are whole numbers, rounded down: 90 floors with 2 battles each make 180 fought,
	// of which 135 must be won and 120 won alone, while at most 2 floors may take more than three
	// tries.
	const int count = int(reports.size()), fought = count * battles;
	EXPECT_GE(dangers, count / 10) << "floors that brought him into danger";
	EXPECT_LE(late, count / 40) << "floors that took him more than three tries";
	EXPECT_LE(slept, count / 20) << "floors that cost him nothing";
	EXPECT_GE(won, fought * 3 / 4) << "battles that he wins with a helper";
	EXPECT_GE(alone, fought * 2 / 3) << "battles that he wins with care and without one";
	EXPECT_LE(poor, count / 10) << "floors to which he came without coins";
	EXPECT_LE(rich, count / 10) << "floors to which he came with more than he could use";
	EXPECT_GT(reports.back().day, 7) << "days that the world lasts with all stamina used";
}
