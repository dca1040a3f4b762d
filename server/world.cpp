#include "server/world.h"

#include "platform/files.h"

#include <algorithm>
#include <fmt/format.h>
#include <stdexcept>

using namespace GameJSON;

bool Chance(Dice& dice, int percent) { return std::uniform_int_distribution(0, 99)(dice) < percent; }

// waves.txt

namespace {

class WordReader {
public:
	explicit WordReader(std::string_view text) : rest(text) {}

	std::string_view Peek() const {
		const std::size_t start = std::min(rest.find_first_not_of(' '), rest.size());
		return rest.substr(start, rest.find(' ', start) - start);
	}
	std::string_view Next() {
		const std::string_view word = Peek();
		rest.remove_prefix(word.data() + word.size() - rest.data());
		return word;
	}
	int Number(std::string_view what) {
		std::string_view word = Next();
		if (word.ends_with('%')) word.remove_suffix(1);
		int value = 0;
		if (!ParseNumber(word, value))
			throw std::runtime_error(fmt::format("'{}' is no number for {}", word, what));
		return value;
	}

private:
	std::string_view rest;
};

} // namespace

static UnitRecord ReadUnit(WordReader& words, std::vector<DropPlan>& drops) {
	UnitRecord unit;
	unit.monster = words.Number("a monster");
	UnitOverride over;
	bool changed = false;

	while (!words.Peek().empty()) {
		const std::string_view word = words.Next();
		const auto own = [&](int& value) {
			value = words.Number(word);
			changed = true;
		};
		if (word == "level")
			unit.level = words.Number(word);
		else if (word == "rule")
			unit.attribute = words.Number(word);
		else if (word == "pays")
			unit.pays = words.Number(word);
		else if (word == "hp")
			own(over.hp);
		else if (word == "attack")
			own(over.attack);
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
			drop.percent = words.Number("a chance");
			drops.push_back(drop);
		} else if (word == "then")
			unit.next = std::make_shared<UnitRecord>(ReadUnit(words, drops));
		else
			throw std::runtime_error(fmt::format("unknown word '{}'", word));
	}
	if (changed) unit.over = over;
	return unit;
}

WavePlan ReadWave(std::string_view text) {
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

// GameWorld

static std::vector<std::string> Lines(const std::filesystem::path& file) {
	const auto text = ReadTextFile(file);
	if (!text) throw std::runtime_error("Cannot read " + file.string());
	return master::ReadLines(*text);
}

static std::map<int, std::vector<WavePlan>> ReadWaves(const std::filesystem::path& file) {
	std::map<int, std::vector<WavePlan>> waves;
	for (const std::string& line : Lines(file)) {
		try {
			const std::size_t colon = line.find(':');
			int floor = 0;
			if (colon == std::string::npos || !ParseNumber(std::string_view(line).substr(0, colon), floor))
				throw std::runtime_error("no floor");
			waves[floor].push_back(ReadWave(std::string_view(line).substr(colon + 1)));
		} catch (const std::exception& error) {
			throw std::runtime_error(fmt::format("{}: {} in \"{}\"", file.string(), error.what(), line));
		}
	}
	return waves;
}

GameWorld::GameWorld(const std::filesystem::path& folder) {
	const auto read = [&](const char* name) { return Lines(folder / (std::string(name) + ".txt")); };
	tables.monsters = read("monsters");
	tables.skills = read("skills");
	tables.teamSkills = read("team_skills");
	tables.combineSkills = read("combine_skills");
	tables.stages = read("stages");
	eventZones = read("event_zones");

	monsters = ReadTable<master::Monster>(*tables.monsters);
	skills = ReadTable<master::Skill>(*tables.skills);
	stages = ReadTable<master::Stage>(*tables.stages);
	floors = ReadTable<master::Floor>(read("floors"));
	waves = ReadWaves(folder / "waves.txt");
	for (const std::string& line : read("neighbours"))
		if (Neighbour neighbour; ReadLine(line, neighbour)) neighbours[neighbour.uid] = neighbour;

	std::set<int> evolved;
	for (const auto& [id, monster] : monsters) evolved.insert(monster.evolvesInto);
	for (const auto& [id, monster] : monsters)
		if (!evolved.contains(id)) baseMonsters.push_back(&monster);

	for (const auto& [id, floor] : floors)
		if (stages.contains(floor.stage) && waves.contains(id)) road.push_back(&floor);
	std::stable_sort(road.begin(), road.end(), [&](const master::Floor* a, const master::Floor* b) {
		const auto place = [&](const master::Floor* floor) {
			const master::Stage& stage = stages.at(floor->stage);
			return std::tuple(stage.area, stage.order, floor->slot);
		};
		return place(a) < place(b);
	});
	if (road.empty()) throw std::runtime_error("No floor to play in " + folder.string());
}

std::vector<const master::Floor*> GameWorld::OpenFloors(const std::set<int>& cleared) const {
	const auto end = std::find_if(
		road.begin(), road.end(), [&](const master::Floor* floor) { return !cleared.contains(floor->id); });
	return {road.begin(), end == road.end() ? end : end + 1};
}

bool GameWorld::IsStageCleared(int stage, const std::set<int>& cleared) const {
	return std::all_of(road.begin(), road.end(),
		[&](const master::Floor* floor) { return floor->stage != stage || cleared.contains(floor->id); });
}
