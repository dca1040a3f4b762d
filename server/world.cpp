/*
 * Reads the authored tables and waves.txt once, then answers which floors a player may enter, what
 * enemies drop and when events run. Each step of loading builds on earlier ones: waves need the
 * monsters, bosses and homes need the waves, and the order of the floors needs stages and waves.
 * That order gives each floor the one before it, on which the answers about open, seen and
 * furthest floors rest. Nothing about a player is kept here: his cleared floors and the time come
 * in with each question.
 */
#include "server/world.h"

#include "game/data/floor_lock.h"
#include "platform/files.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <sstream>
#include <stdexcept>

using namespace GameJSON;

static constexpr int eventArea = 8;

// The dice give 0 to 99, so 25 is true for 0 to 24, 0 for none of them and 100 for all.
bool Chance(Dice& dice, int percent) { return std::uniform_int_distribution(0, 99)(dice) < percent; }

// waves.txt

namespace {

class WordReader {
public:
	explicit WordReader(std::string_view text) : rest(text) {}

	// At the end of the text the word is empty, which callers take as the sign to stop. Without
	// the min, substr would throw there.
	std::string_view Peek() const {
		const std::size_t start = std::min(rest.find_first_not_of(' '), rest.size());
		return rest.substr(start, rest.find(' ', start) - start);
	}
	std::string_view Next() {
		const std::string_view word = Peek();
		// The word is a view into rest, so the distance between the two pointers counts the
		// skipped spaces, too: "  hp 5" loses four characters.
		rest.remove_prefix(word.data() + word.size() - rest.data());
		return word;
	}
	// A percent sign is dropped, so "50%" and "50" both give 50. Whoever cares about the
	// difference has to Peek first.
	int Number(std::string_view what) {
		std::string_view word = Next();
		if (word.ends_with('%')) word.remove_suffix(1);
		int value = 0;
		if (!ParseNumber(word, value))
			throw std::runtime_error(fmt::format("'{}' is no number for {}", word, what));
		return value;
	}

private:
	// Only a view: the text must outlive the reader.
	std::string_view rest;
};

class WaveReader {
public:
	WaveReader(const std::map<int, master::Monster>& monsters, const FloorStrength& strength)
		: monsters(monsters), strength(strength) {}

	// Enemies are parted by commas. One is added before its words are read, so a wave has at least
	// one enemy, which Strongest relies on.
	WavePlan Read(std::string_view text) const {
		WavePlan wave;
		while (true) {
			const std::size_t comma = text.find(',');
			WordReader words(text.substr(0, comma));
			EnemyPlan& enemy = wave.emplace_back();
			enemy.unit = ReadUnit(words, enemy.drops);
			if (comma == std::string_view::npos) break;
			text.remove_prefix(comma + 1);
		}
		if (wave.size() > 7) throw std::runtime_error("more than seven enemies");
		return wave;
	}

private:
	const master::Monster& FindMonster(int id) const {
		const auto found = monsters.find(id);
		if (found == monsters.end()) throw std::runtime_error(fmt::format("there is no monster {}", id));
		return found->second;
	}

	// A monster's number comes first, then words in free order up to the comma. After "then" the
	// call reads the rest as the next form, so words that follow it belong to that form. The drops
	// of all forms land in the one list of the enemy.
	UnitRecord ReadUnit(WordReader& words, std::vector<DropPlan>& drops) const {
		UnitRecord unit;
		const master::Monster& monster = FindMonster(unit.monster = words.Number("a monster"));
		unit.level = strength.level;
		UnitOverride over;
		// Shares start from those of the floor and are multiplied: a floor with hp 150 and an
		// enemy with "hp 50%" make 0.75.
		float hp = strength.hp, attack = strength.attack;
		bool changed = false;

		while (!words.Peek().empty()) {
			const std::string_view word = words.Next();
			const auto own = [&](int& value) {
				value = words.Number(word);
				changed = true;
			};
			// An amount of its own, or a share of what is usual.
			const auto ownOrShare = [&](int& value, float& share) {
				if (words.Peek().ends_with('%'))
					share *= float(words.Number(word)) / 100;
				else
					own(value);
			};
			if (word == "level")
				unit.level = words.Number(word);
			else if (word == "rule")
				unit.attribute = words.Number(word);
			else if (word == "pays")
				unit.pays = FindMonster(words.Number(word)).id;
			else if (word == "hp")
				ownOrShare(over.hp, hp);
			else if (word == "attack")
				ownOrShare(over.attack, attack);
			else if (word == "defence")
				own(over.defence);
			else if (word == "turns")
				own(over.turns);
			else if (word == "punctual")
				over.atOnce = changed = true;
			else if (word == "card" || word == "coins") {
				DropPlan drop;
				drop.kind = word == "card" ? DropKind::Card : DropKind::Amount;
				drop.what = words.Number(word);
				// Looked up only for its exception: a card of an unknown monster stops the loading
				// here, not in the middle of a game.
				if (drop.kind == DropKind::Card) FindMonster(drop.what);
				drop.percent = words.Number("a chance");
				drops.push_back(drop);
			} else if (word == "then")
				unit.next = std::make_shared<UnitRecord>(ReadUnit(words, drops));
			else
				throw std::runtime_error(fmt::format("unknown word '{}'", word));
		}
		// Runs after all words are read, since "level" may come last and decides what is usual. An
		// amount of its own, 0 or more, stays as it is. Otherwise a usual 250 with a share of 0.75
		// becomes 187.5, rounded to 188, and at least 1.
		const auto scale = [&](int& value, int usual, float share) {
			if (value >= 0 || share == 1) return;
			value = std::max(int(std::lround(float(usual) * share)), 1);
			changed = true;
		};
		scale(over.hp, monster.enemyHp.At(unit.level), hp);
		scale(over.attack, monster.enemyAttack.At(unit.level), attack);
		// Coins follow the monster named by "pays", if there is one, but at the level of this
		// unit.
		scale(over.coins, FindMonster(unit.pays != 0 ? unit.pays : unit.monster).coins.At(unit.level),
			strength.coins);
		// Without an override the unit keeps the plain values of its monster and level.
		if (changed) unit.over = over;
		return unit;
	}

	const std::map<int, master::Monster>& monsters;
	// Both are references to what the caller holds, so a reader must not outlive them. ReadWaves
	// makes a new one for each line.
	const FloorStrength& strength;
};

} // namespace

// Starts from the defaults, so a second such line for a floor replaces the first as a whole.
// "level 5 hp 150" gives level 5 and hp 1.5, with attack and coins left at 1.
static FloorStrength ReadStrength(std::string_view text) {
	FloorStrength strength;
	WordReader words(text);
	while (!words.Peek().empty()) {
		const std::string_view word = words.Next();
		const int number = words.Number(word);
		if (word == "level")
			strength.level = number;
		else if (word == "hp" || word == "attack" || word == "coins")
			(word == "hp"          ? strength.hp
				: word == "attack" ? strength.attack
								   : strength.coins) = float(number) / 100;
		else
			throw std::runtime_error(fmt::format("unknown word '{}'", word));
	}
	return strength;
}

// GameWorld

static std::string ReadAll(const std::filesystem::path& file) {
	const auto text = ReadTextFile(file);
	if (!text) throw std::runtime_error("Cannot read " + file.string());
	return *text;
}

// "12: …" adds a wave to floor 12, "12 level 5 …" sets its strength. The strength works only on
// waves further down, since each wave is reckoned out as soon as it is read. Empty lines and those
// with # are passed over but counted.
static std::map<int, std::vector<WavePlan>> ReadWaves(
	const std::filesystem::path& file, const std::map<int, master::Monster>& monsters) {
	std::map<int, std::vector<WavePlan>> waves;
	std::map<int, FloorStrength> strengths;
	std::istringstream lines(ReadAll(file));
	int number = 0;
	for (std::string line; std::getline(lines, line);) {
		++number;
		if (line.empty() || line.front() == '#') continue;
		try {
			const std::size_t end = line.find_first_of(": ");
			int floor = 0;
			if (end == std::string::npos || !ParseNumber(std::string_view(line).substr(0, end), floor))
				throw std::runtime_error("no floor");
			const std::string_view rest = std::string_view(line).substr(end + 1);
			if (line[end] == ':')
				waves[floor].push_back(WaveReader(monsters, strengths[floor]).Read(rest));
			else
				strengths[floor] = ReadStrength(rest);
		} catch (const std::exception& error) {
			// Thrown again with file and line, so that whoever writes the waves finds the place.
			throw std::runtime_error(fmt::format("{}:{}: {}", file.string(), number, error.what()));
		}
	}
	return waves;
}

// Compares the hp that the enemies really have, with their override, and takes the first among
// equals. Forms that come after "then" don't count.
static int Strongest(const WavePlan& wave, const std::map<int, master::Monster>& monsters) {
	const auto hp = [&](const EnemyPlan& enemy) {
		const UnitRecord& unit = enemy.unit;
		return unit.over && unit.over->hp >= 0 ? unit.over->hp
											   : monsters.at(unit.monster).enemyHp.At(unit.level);
	};
	return std::ranges::max_element(wave, {}, hp)->unit.monster;
}

GameWorld::GameWorld(const std::filesystem::path& folder) {
	const auto read = [&](const char* name) {
		return master::ReadLines(ReadAll(folder / (std::string(name) + ".txt")));
	};
	// The raw lines are kept because they are sent as they are; the maps below are read from the
	// same lines.
	tables.monsters = read("monsters");
	tables.skills = read("skills");
	tables.teamSkills = read("team_skills");
	tables.combineSkills = read("combine_skills");
	tables.stages = read("stages");
	tables.lentCards = read("lent_cards");
	eventZones = read("event_zones");

	monsters = ReadTable<master::Monster>(*tables.monsters);
	skills = ReadTable<master::Skill>(*tables.skills);
	stages = ReadTable<master::Stage>(*tables.stages);
	lentCards = ReadTable<master::LentCard>(*tables.lentCards);
	floors = ReadTable<master::Floor>(read("floors"));
	waves = ReadWaves(folder / "waves.txt", monsters);
	// The strongest enemy of the last wave is shown as the boss. A floor without waves keeps what
	// its table says.
	for (auto& [id, floor] : floors)
		if (const auto found = waves.find(id); found != waves.end())
			floor.boss = Strongest(found->second.back(), monsters);
	for (const std::string& line : read("neighbours"))
		if (Neighbour neighbour; ReadLine(line, neighbour)) neighbours[neighbour.uid] = neighbour;

	baseMonsters = master::BaseMonsters(monsters);
	for (const bool paid : {false, true}) toDraw[paid] = master::MonstersToDraw(monsters, paid);
	// Needs waves, floors and monsters, all of them filled above.
	tables.homes = FindHomes();

	// A floor without a known stage or without waves can't be played and stays out of everything
	// below. The pointers lead into the floors of this very object, so a copy of the world would
	// still point into the first one.
	for (const auto& [id, floor] : floors)
		if (stages.contains(floor.stage) && waves.contains(id)) floorsInOrder.push_back(&floor);
	if (floorsInOrder.empty()) throw std::runtime_error("No floor to play in " + folder.string());
	// Stable, so floors that share a slot stay in the order of their ids.
	std::ranges::stable_sort(floorsInOrder, {}, [&](const master::Floor* floor) {
		const master::Stage& stage = stages.at(floor->stage);
		return std::tuple(stage.area, stage.order, stage.id, floor->slot);
	});
	// Within a stage each floor follows the last one. The first floor of a stage follows the last
	// floor on the road, or nothing if it lies beside it. With floors 1 and 2, a tower floor 9 and
	// then floor 3 of the next stage, 2 waits for 1, 9 for nothing but its guard, and 3 for 2.
	const master::Floor *last = nullptr, *lastOnRoad = nullptr;
	for (const master::Floor* floor : floorsInOrder) {
		const bool isBeside = IsBesideRoad(*floor);
		const master::Floor* before = last && last->stage == floor->stage ? last
									  : isBeside                          ? nullptr
																		  : lastOnRoad;
		floorBefore[floor->id] = before ? before->id : 0;
		last = floor;
		if (!isBeside) lastOnRoad = floor;
	}
}

std::vector<DropPlan> GameWorld::DropsOf(const EnemyPlan& enemy) const {
	if (!enemy.drops.empty()) return enemy.drops;
	// Its own card: common monsters often, buns gladly, rare ones hardly ever.
	static constexpr int chances[] = {0, 25, 20, 8, 3, 1, 1};
	// The chances go by rarity: 2 gives 20 percent, and whatever lies above 6 counts as 6.
	constexpr int spirit = 9, chanceOfSpirit = 40;
	const master::Monster& monster = monsters.at(enemy.unit.pays != 0 ? enemy.unit.pays : enemy.unit.monster);
	return {{DropKind::Card, monster.id,
		monster.racialType == spirit ? chanceOfSpirit : chances[std::clamp(monster.rarity, 0, 6)]}};
}

// Lists for each card up to six floors where it is easiest to get. Chances on a floor are added
// up: two enemies with 25 each, at 5 stamina, make 10 for each point.
std::vector<std::string> GameWorld::FindHomes() const {
	constexpr std::size_t most = 6;
	std::map<int, std::map<int, int>> chances; // by monster and floor, added up
	for (const auto& [floor, plans] : waves) {
		// Waves may name a floor that isn't in the table; floors.at would throw for it below.
		if (!floors.contains(floor)) continue;
		for (const WavePlan& wave : plans)
			for (const EnemyPlan& enemy : wave)
				for (const DropPlan& drop : DropsOf(enemy))
					if (drop.kind == DropKind::Card) chances[drop.what][floor] += drop.percent;
	}
	std::vector<std::string> lines;
	for (const auto& [monster, byFloor] : chances) {
		std::vector<std::pair<float, int>> ranked; // chance for each point of stamina, floor
		// Negative, so that plain sorting puts the best first and, among equals, the lower floor.
		// A floor that costs nothing counts as one point.
		for (const auto& [floor, chance] : byFloor)
			ranked.emplace_back(-float(chance) / float(std::max(floors.at(floor).stamina, 1)), floor);
		std::ranges::sort(ranked);
		if (ranked.size() > most) ranked.resize(most);
		master::Home home{.id = monster};
		for (const auto& [chance, floor] : ranked) home.floors.push_back(floor);
		lines.push_back(ToLine(home));
	}
	return lines;
}

// The stage must exist. Callers pass floors out of floorsInOrder, where that has been checked.
bool GameWorld::IsBesideRoad(const master::Floor& floor) const {
	const master::Stage& stage = stages.at(floor.stage);
	return stage.kind != int(master::StageKind::Normal) || stage.area == 0 || stage.area == eventArea;
}

bool GameWorld::IsOpen(const master::Floor& floor, const std::set<int>& cleared) const {
	// 0 stands for no condition, so it counts as cleared.
	const auto isCleared = [&](int id) { return id == 0 || cleared.contains(id); };
	if (floor.locks > 0 && floor.guard == 0 && !floor.unlocked) return false; // nothing opens it
	// What was cleared once stays open, even if its guard isn't cleared.
	return cleared.contains(floor.id) || (isCleared(floor.guard) && isCleared(floorBefore.at(floor.id)));
}

std::vector<master::Floor> GameWorld::SeenFloors(const std::set<int>& cleared) const {
	std::vector<master::Floor> seen;
	std::set<int> openStages;
	for (const master::Floor* floor : floorsInOrder) {
		const bool isOpen = IsOpen(*floor, cleared);
		if (isOpen) openStages.insert(floor->stage);
		// A closed floor shows only if it has a lock and an earlier floor of its stage is open.
		// This relies on the order of the list.
		if (!isOpen && (floor->locks == 0 || !openStages.contains(floor->stage))) continue;
		seen.push_back(*floor);
		// Changed in the copy alone; the floors of the world are the same for all players.
		seen.back().unlocked = isOpen;
		const int before = floorBefore.at(floor->id);
		// The floor before is done or there is none, so the lock shown is the one for a missing
		// guard.
		if (!isOpen && (before == 0 || cleared.contains(before)))
			seen.back().locks = FloorLock::waitsForGuard;
	}
	return seen;
}

// The last open one in the order wins. If none on the road is open, it is the very first floor of
// the list.
const master::Floor& GameWorld::Frontier(const std::set<int>& cleared) const {
	const master::Floor* furthest = floorsInOrder.front();
	for (const master::Floor* floor : floorsInOrder)
		if (!IsBesideRoad(*floor) && IsOpen(*floor, cleared)) furthest = floor;
	return *furthest;
}

std::set<int> GameWorld::FirstOnRoad(int count) const {
	std::set<int> first;
	for (const master::Floor* floor : floorsInOrder)
		if (int(first.size()) < count && !IsBesideRoad(*floor)) first.insert(floor->id);
	return first;
}

// A stage without playable floors counts as cleared, so it can't hold back its area.
bool GameWorld::IsStageCleared(int stage, const std::set<int>& cleared) const {
	return std::ranges::all_of(floorsInOrder,
		[&](const master::Floor* floor) { return floor->stage != stage || cleared.contains(floor->id); });
}

// Hidden stages aren't asked for. An area without stages counts as cleared.
bool GameWorld::IsAreaCleared(int area, const std::set<int>& cleared) const {
	return std::ranges::all_of(stages, [&](const auto& entry) {
		const master::Stage& stage = entry.second;
		return stage.area != area || stage.kind == int(master::StageKind::Hidden) ||
			   IsStageCleared(stage.id, cleared);
	});
}

// Events

int DayOf(int time) {
	const std::time_t seconds = time;
	std::tm local{};
	localtime_r(&seconds, &local);
	// The offset goes in before dividing, so days change at local midnight: one hour east of UTC,
	// 84600 becomes 88200, which is day 1 already.
	return static_cast<int>((time + local.tm_gmtoff) / dayLength);
}

// mktime sorts out days beyond the month, so day 31 becomes the 1st of February, and finds out by
// itself whether summer time holds.
int BeginOfDay(int day) {
	std::tm local{};
	local.tm_year = 70;
	local.tm_mday = 1 + day;
	local.tm_isdst = -1;
	return static_cast<int>(std::mktime(&local));
}

// Day 10, a Sunday, gives 10 - 13 % 7 = 4, the Monday of its week; day 4 gives itself.
int MondayOf(int time) {
	const int day = DayOf(time);
	return day - (day + 3) % 7; // 1970 began on a Thursday
}

// From Monday, 1, to Sunday, 7; 0 for always.
static master::EventZone InTheWeekOf(int now, master::EventZone zone) {
	if (zone.start == 0) return zone;
	int monday = MondayOf(now);
	// The last day belongs to the event: with days 2 to 4 it ends at midnight before Friday, and
	// from then on the dates are those of next week.
	if (now >= BeginOfDay(monday + zone.end)) monday += 7; // it is over
	zone.start = BeginOfDay(monday + zone.start - 1);
	// The last second that still counts, as RunningEvents compares with <=.
	zone.end = BeginOfDay(monday + zone.end) - 1;
	return zone;
}

std::vector<std::string> GameWorld::EventZonesAt(int now) const {
	std::vector<std::string> lines;
	for (const auto& [id, zone] : ReadTable<master::EventZone>(eventZones))
		lines.push_back(ToLine(InTheWeekOf(now, zone)));
	return lines;
}

// Reads the dated lines back, so players are shown the same hours that the server goes by. An end
// of 0 means no end.
std::set<int> GameWorld::RunningEvents(int now) const {
	std::set<int> running;
	for (const auto& [id, zone] : ReadTable<master::EventZone>(EventZonesAt(now)))
		if (now >= zone.start && (zone.end == 0 || now <= zone.end)) running.insert(id);
	return running;
}

// Stages without a zone are open at any time.
bool GameWorld::IsEventOpen(const master::Stage& stage, int now) const {
	return stage.eventZone == 0 || RunningEvents(now).contains(stage.eventZone);
}
