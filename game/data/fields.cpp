/*
 * Holds the conversions of single values behind the readers and writers. The JSON ones change a
 * member only if the JSON has a usable type; the line ones report failure instead, which spoils
 * the whole line.
 */
#include "game/data/fields.h"

#include "platform/log.h"

#include <fmt/format.h>

void JsonReader::Read(const Json& json, int& value) const {
	// Starting from the old value brings it back unchanged when the JSON is of no use. A fraction
	// is cut, 7.9 to 7, and 1e12 becomes the largest int.
	double number = value;
	Read(json, number);
	value = ClampToInt(number);
}

void JsonReader::Read(const Json& json, double& value) const {
	if (json.is_number())
		value = json.get<double>();
	else if (json.is_boolean())
		value = json.get<bool>();
	else if (json.is_string())
		ParseNumber(json.get_ref<const std::string&>(), value);
}

void JsonReader::Read(const Json& json, bool& value) const {
	if (json.is_boolean())
		value = json.get<bool>();
	else if (json.is_number())
		value = json.get<double>() != 0;
}

void JsonReader::Read(const Json& json, std::string& value) const {
	if (json.is_string())
		value = json.get_ref<const std::string&>();
	else if (json.is_number())
		value = json.dump();
}

bool LineReader::Read(std::string_view text, bool& value) {
	value = text == "1";
	// An empty column is a valid false; other texts fail.
	return value || text == "0" || text.empty();
}

bool LineReader::Read(std::string_view text, std::string& value) {
	value = text;
	return true;
}

bool LineReader::Read(std::string_view text, std::vector<int>& value) {
	value.clear();
	while (!text.empty()) {
		const std::size_t end = std::min(text.find(','), text.size());
		// One bad piece fails the whole list, as in "1,,2", where SplitNumbers would skip it.
		if (!ParseNumber(text.substr(0, end), value.emplace_back())) return false;
		// The last piece has no comma behind it, so the step is held to what is left. A comma at
		// the very end adds no number.
		text.remove_prefix(std::min(end + 1, text.size()));
	}
	return true;
}

void LineWriter::Write(float value) { line += fmt::format("{}", value); }

// A text must not break the line it stands in, nor read as an absent one.
void LineWriter::Write(const std::string& value) {
	// The text becomes " -", since LineReader takes a lone "-" as absent and would leave the
	// member untouched.
	if (value == "-") line += ' ';
	for (const char c : value) line += c == '|' || c == '\n' || c == '\r' ? ' ' : c;
}

void LineWriter::Write(const std::vector<int>& value) { line += JoinNumbers(value); }

void LogBadLine(std::string_view line) { Log(fmt::format("skipped a bad line: {}", line.substr(0, 60))); }

std::string JoinNumbers(const std::vector<int>& numbers, char separator) {
	std::string text;
	for (const int number : numbers) {
		if (!text.empty()) text += separator;
		text += std::to_string(number);
	}
	return text;
}

std::vector<int> SplitNumbers(std::string_view text, char separator) {
	std::vector<int> numbers;
	while (!text.empty()) {
		const std::size_t end = std::min(text.find(separator), text.size());
		if (int number; ParseNumber(text.substr(0, end), number)) numbers.push_back(number);
		text.remove_prefix(std::min(end + 1, text.size()));
	}
	return numbers;
}
