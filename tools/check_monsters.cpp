// Reads the table of monsters as the game does, and says in which line it doesn't hold together.
//
//   check_monsters TABLE DRAWINGS
//
// DRAWINGS is the list that gives every monster its picture.

#include "game/data/master.h"
#include "platform/files.h"

#include <algorithm>
#include <fmt/format.h>
#include <iostream>
#include <map>
#include <set>
#include <sstream>

namespace {

// Keeps its line for the complaints that can be made only when the whole table is known.
struct Entry {
	int line = 0;
	master::Monster monster;
};

// Counted and not thrown, so that one run tells of all mistakes; main returns 1 if there are any.
int mistakes = 0;

void Complain(const std::string& file, int line, const std::string& why) {
	std::cerr << fmt::format("{}:{}: {}\n", file, line, why);
	++mistakes;
}

std::string Read(const std::string& file) {
	const auto text = ReadTextFile(file);
	if (!text) Complain(file, 0, "cannot be read");
	return text.value_or("");
}

std::set<int> ReadDrawn(const std::string& file) {
	std::set<int> drawn;
	std::istringstream lines(Read(file));
	for (std::string line; std::getline(lines, line);) {
		std::istringstream words(line);
		// Lines that don't begin with a number, such as remarks, are passed over.
		if (int id = 0; words >> id) drawn.insert(id);
	}
	return drawn;
}

} // namespace

int main(int count, char** arguments) {
	if (count != 3) {
		std::cerr << "usage: check_monsters TABLE DRAWINGS\n";
		return 2;
	}
	const std::string table = arguments[1], drawings = arguments[2];
	constexpr int columns = 47;

	std::map<int, Entry> monsters;
	std::istringstream lines(Read(table));
	int number = 0;
	for (std::string line; std::getline(lines, line);) {
		++number;
		if (line.empty() || line[0] == '#') continue;
		Entry entry{.line = number};
		// 46 bars make 47 fields. A line with another count isn't parsed, and like one with a bad
		// field it doesn't get into monsters, so references to it are reported as missing too.
		const auto fields = std::ranges::count(line, '|') + 1;
		if (fields != columns)
			Complain(table, number, fmt::format("{} fields instead of {}", fields, columns));
		else if (!ReadLine(line, entry.monster))
			Complain(table, number, "a field is no number");
		else if (const int id = entry.monster.id; !monsters.emplace(id, std::move(entry)).second)
			Complain(table, number, fmt::format("monster {} is there twice", id));
	}

	// References are checked after the table is read, as a monster may evolve into one further
	// down. An evolvesInto of 0 means that it doesn't evolve.
	const std::set<int> drawn = ReadDrawn(drawings);
	for (const auto& [id, entry] : monsters) {
		const master::Monster& monster = entry.monster;
		if (!drawn.contains(id)) Complain(table, entry.line, fmt::format("{} has no line for it", drawings));
		if (monster.evolvesInto != 0 && !monsters.contains(monster.evolvesInto))
			Complain(
				table, entry.line, fmt::format("it evolves into {}, which is missing", monster.evolvesInto));
		for (const int material : monster.materials)
			if (!monsters.contains(material))
				Complain(table, entry.line, fmt::format("its material {} is missing", material));
	}
	return mistakes ? 1 : 0;
}
