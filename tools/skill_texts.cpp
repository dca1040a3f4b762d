// Writes what each skill does from the numbers in its table, so that no text says anything else.
//
//   skill_texts TEXTS TEAMS FILE
//
// TEAMS is the table of team skills, which says who has to be together. TEXTS is a language's folder. Its
// skill_kinds.txt has a text for each kind of skill, with the numbers of the table, counted from 0, in
// braces:
//
//   {0}  {0 percent}  {0 less}             1.5; 0.3 as "30%"; 0.7 as "30%", what is missing of the whole
//   {0 times}  {0 of}                      "twice", "3 times"; "with twice its attack", for 1 nothing
//   {0 turns}                              "1 turn", "3 turns"
//   {0 element}  {0 gems}  {0 type}        "water"; "water gems", "hearts"; "fairies"
//   {0 monster}                            its name
//   {2+ gems}  {2+ type}                   all from the third number on
//   {1?yes|no}  {1>5?yes|no}  {1=2?yes|no} one of two texts, which may have braces themselves
//   {1=#2?yes|no}                          the same by whether two of the numbers are equal

#include "game/battle/rules/rule_text.h"

#include <algorithm>
#include <charconv>
#include <filesystem>
#include <fmt/format.h>
#include <fstream>
#include <iostream>
#include <map>
#include <sstream>
#include <stdexcept>

namespace {

// Filled by ReadTexts before anything is written. Every later lookup reads it, so a key that
// occurs twice has the text read last.
std::map<std::string, std::string> texts;

// Throws on an unknown key instead of returning an empty text, so a gap in a language's folder
// stops the run. The reference points into the map.
const std::string& Text(const std::string& key) {
	const auto found = texts.find(key);
	if (found == texts.end()) throw std::runtime_error("no text " + key);
	return found->second;
}

// Reads each file of the folder, in no set order. A line is split at its first tab, so later tabs
// stay in the text. Lines without a tab are skipped, which also keeps line[0] from being read on
// an empty line.
void ReadTexts(const std::filesystem::path& folder) {
	for (const auto& entry : std::filesystem::directory_iterator(folder)) {
		std::ifstream file(entry.path());
		for (std::string line; std::getline(file, line);)
			if (const auto tab = line.find('\t'); tab != std::string::npos && line[0] != '#')
				texts[line.substr(0, tab)] = line.substr(tab + 1);
	}
}

// Replaces the first occurrence only; a text without the token comes back unchanged.
std::string Replaced(std::string text, const std::string& token, const std::string& value) {
	const std::size_t place = text.find(token);
	return place == std::string::npos ? text : text.replace(place, token.size(), value);
}

// Needs at least one word. Three words give a, separator, b, "list_and", c; two have only
// "list_and" between them. The separators must bring their own spaces.
std::string Joined(const std::vector<std::string>& words) {
	// Only the first word decides whether semicolons are needed.
	const bool haveCommas = words.front().find(',') != std::string::npos;
	const std::string& between = Text(haveCommas ? "list_semicolon" : "list_comma");
	std::string text = words.front();
	for (std::size_t i = 1; i < words.size(); ++i)
		text += (i + 1 < words.size() ? between : Text("list_and")) + words[i];
	return text;
}

// Numbers serve two purposes: plain is what is shown and what picks a counted text, whole is cut
// to an integer for keys made from ids.
std::string Written(float number, const std::string& form) {
	std::string plain = fmt::format("{:g}", number);
	const std::string whole = std::to_string(int(number));
	if (form.empty()) {
		if (number >= 1000) plain.insert(plain.size() - 3, ",");
		return plain;
	}
	// Rounding to a tenth of a percent hides the inexactness of floats: 0.125 gives "12.5%".
	if (form == "percent") return fmt::format("{:g}%", std::round(number * 1000) / 10);
	if (form == "less") return fmt::format("{:g}%", std::round((1 - number) * 1000) / 10);
	// A text for exactly this number wins, such as "skill_turns_1"; otherwise "skill_turns_many"
	// gets the number for {count}. It searches the map itself because a missing special text is no
	// error here.
	const auto counted = [&](const char* name) {
		const auto own = texts.find(fmt::format("{}_{}", name, plain));
		if (own != texts.end()) return own->second;
		return Replaced(Text(fmt::format("{}_many", name)), "{count}", plain);
	};
	if (form == "times") return counted("skill_times");
	if (form == "of") return counted("skill_of");
	if (form == "turns") return counted("skill_turns");
	if (form == "element" || form == "gems" || form == "type") return Text("skill_" + form + "_" + whole);
	if (form == "monster") return Text("monster_name_" + whole);
	throw std::runtime_error("unknown form " + form);
}

// Declared early because Fill and FillPlace call each other for nested braces.
std::string Fill(std::string_view text, const std::vector<float>& numbers);

// Between two braces.
std::string FillPlace(std::string_view place, const std::vector<float>& numbers) {
	std::size_t index = 0;
	const auto [rest, error] = std::from_chars(place.data(), place.data() + place.size(), index);
	if (error != std::errc{}) throw std::runtime_error("no number in {" + std::string(place) + "}");
	place.remove_prefix(rest - place.data());
	// Throws if the table has no such number. For a list this also ensures at least one word,
	// which Joined relies on.
	const float number = numbers.at(index);

	const std::size_t question = place.find('?');
	// A question mark makes a choice only if no space comes before it; after a space it would
	// belong to the form.
	if (question != std::string_view::npos && question <= place.find(' ')) {
		bool isTrue = number != 0;
		// With nothing before the question mark, any number but 0 counts as true.
		if (question > 0) {
			const bool isNumbers = place[1] == '#';
			// For ">5?" this takes "5". For "=#2?" it takes "2?", and stof stops at the question
			// mark, giving 2 as the index of the other number.
			const float value = std::stof(std::string(place.substr(isNumbers ? 2 : 1, question - 1)));
			const float other = isNumbers ? numbers.at(std::size_t(value)) : value;
			isTrue = place[0] == '>' ? number > other : number == other;
		}
		place.remove_prefix(question + 1);
		// Looks for the bar of this choice, passing over those in nested braces: in "{1?a|b}|c"
		// the second bar divides. Without one, the whole rest is the first text.
		int depth = 0;
		std::size_t middle = 0;
		for (; middle < place.size() && (depth > 0 || place[middle] != '|'); ++middle)
			depth += place[middle] == '{' ? 1 : place[middle] == '}' ? -1 : 0;
		// The chosen text is filled with the same full list, so indexes in nested braces still
		// count from 0. The other text is never filled, so its numbers may be absent.
		if (isTrue) return Fill(place.substr(0, middle), numbers);
		return middle < place.size() ? Fill(place.substr(middle + 1), numbers) : "";
	}

	const bool isList = place.starts_with('+');
	if (isList) place.remove_prefix(1);
	if (place.starts_with(' ')) place.remove_prefix(1);
	if (!isList) return Written(number, std::string(place));
	std::vector<std::string> words;
	for (std::size_t i = index; i < numbers.size(); ++i)
		words.push_back(Written(numbers[i], std::string(place)));
	return Joined(words);
}

// Copies text up to a brace, hands the whole outer place to FillPlace and goes on after it.
// Results are not searched for braces again.
std::string Fill(std::string_view text, const std::vector<float>& numbers) {
	std::string filled;
	while (!text.empty()) {
		const std::size_t open = std::min(text.find('{'), text.size());
		filled += text.substr(0, open);
		text.remove_prefix(open);
		if (text.empty()) break;
		// The text now starts with the opening brace, so depth is 1 after the first step and
		// returns to 0 at its partner. If none is found, close ends at the size and the rest
		// counts as the place.
		std::size_t close = 0;
		for (int depth = 0; close < text.size(); ++close) {
			depth += text[close] == '{' ? 1 : text[close] == '}' ? -1 : 0;
			if (depth == 0) break;
		}
		filled += FillPlace(text.substr(1, close - 1), numbers);
		text.remove_prefix(std::min(close + 1, text.size()));
	}
	return filled;
}

// Whom a team skill asks for: "race:2", "element:5" or "monsters:46,48".
std::string Who(const std::string& condition, const std::string& count) {
	const std::size_t colon = condition.find(':');
	const std::string kind = condition.substr(0, colon), ids = condition.substr(colon + 1);
	// Monsters are listed by name and the count is not used; the other kinds put their name into
	// the text for that count, so "race:2" with count 3 uses "skill_type_2" in "team_count_3".
	if (kind == "monsters") {
		std::vector<std::string> names;
		std::istringstream list(ids);
		for (std::string id; std::getline(list, id, ',');) names.push_back(Text("monster_name_" + id));
		return Joined(names);
	}
	const std::string who = kind == "race" ? Text("skill_type_" + ids) : Text("team_element_" + ids);
	return Replaced(Text("team_count_" + count), "{who}", who);
}

// Puts before each text who has to be in the team.
void WriteTeamSkills(std::ostream& file, const std::string& table) {
	// Hides the global map of the same name within this function; Text still reads the global one.
	std::map<int, std::string> texts;
	// Only the first sentence of each team skill is used.
	for (const auto& [id, sentences] : DescribePartySkills())
		texts[id] = Fill(Text("team_kind_" + sentences[0].kind), sentences[0].numbers);
	std::ifstream lines(table);
	for (std::string line; std::getline(lines, line);) {
		if (line.empty() || line[0] == '#') continue;
		std::istringstream columns(line);
		std::string id, reserved, condition, count;
		// Columns are divided by bars. The second is read only to get past it, and anything after
		// the fourth is ignored.
		std::getline(
			std::getline(std::getline(std::getline(columns, id, '|'), reserved, '|'), condition, '|'), count);
		const auto found = texts.find(std::atoi(id.c_str()));
		if (found == texts.end()) throw std::runtime_error(table + ": no team skill " + id);
		// Uses Replaced, not Fill, since {who} and {what} have no number and FillPlace would throw
		// on them.
		const std::string who = Replaced(Text("team_with"), "{who}", Who(condition, count));
		file << "team_text_" << id << '\t' << Replaced(who, "{what}", found->second) << '\n';
	}
}

// Writes one line per skill, its sentences joined by spaces.
void Write(std::ostream& file, const char* key, const char* kinds, const RuleTexts& skills) {
	for (const auto& [id, sentences] : skills) {
		std::string text;
		for (const RuleText& sentence : sentences) {
			const std::string name = fmt::format("{}_{}", kinds, sentence.kind);
			try {
				text += (text.empty() ? "" : " ") + Fill(Text(name), sentence.numbers);
			} catch (const std::exception& error) {
				// Adds the skill and the key of its text, since the inner error knows neither.
				throw std::runtime_error(fmt::format("{}{}, {}: {}", key, id, name, error.what()));
			}
		}
		file << key << id << '\t' << text << '\n';
	}
}

} // namespace

int main(int count, char** arguments) {
	if (count != 4) {
		std::cerr << "usage: skill_texts TEXTS TEAMS FILE\n";
		return 2;
	}
	try {
		// Must come first, as everything below looks up texts.
		ReadTexts(arguments[1]);
		std::ofstream file(arguments[3]);
		file << "# Made from the tables of skills.\n";
		Write(file, "skill_text_", "skill_kind", DescribeActiveSkills());
		Write(file, "leader_text_", "leader_kind", DescribeLeaderSkills());
		WriteTeamSkills(file, arguments[2]);
		// One check at the end is enough, because a stream keeps its failed state, even from a
		// failed opening.
		if (!file.flush()) throw std::runtime_error(std::string("cannot write ") + arguments[3]);
	} catch (const std::exception& error) {
		// The stream is already closed here. Removing the file keeps a half-written one from being
		// used; one from an earlier run goes too, even if reading the texts failed.
		std::filesystem::remove(arguments[3]);
		std::cerr << arguments[1] << ": " << error.what() << '\n';
		return 1;
	}
}
