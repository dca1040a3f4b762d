/*
 * Loads the game's texts into one table and builds sentences from them. ReadFolder joins a
 * folder's files, Load replaces the table with the result, and GameText looks keys up there, fills
 * in tokens and words counts and times. The time functions end in FormatCount, which picks the key
 * for none, one or many. Before Load, each key shows itself.
 */
#include "game/core/game_text.h"

#include "game/core/common.h"
#include "game/core/server_clock.h"
#include "game/core/watchdog.h"
#include "platform/files.h"

#include <algorithm>
#include <cstdlib>
#include <set>
#include <unordered_map>

// Lets the map search by string_view without building a string for each lookup.
struct KeyHash {
	using is_transparent = void;
	std::size_t operator()(std::string_view key) const { return std::hash<std::string_view>()(key); }
};

// Made on first use, so it is ready even for code that runs before main.
static std::unordered_map<std::string, std::string, KeyHash, std::equal_to<>>& Texts() {
	static std::unordered_map<std::string, std::string, KeyHash, std::equal_to<>> texts;
	return texts;
}

// Goes on behind what it put in, so a replacement that contains the searched text is not replaced
// again. `what` must not be empty, or the loop would not end.
static void ReplaceAll(std::string& text, std::string_view what, std::string_view by) {
	for (std::size_t at = text.find(what); at != std::string::npos; at = text.find(what, at + by.size())) {
		text.replace(at, what.size(), by);
	}
}

void TextTable::Load(std::string_view file) {
	Texts().clear();
	while (!file.empty()) {
		// The last line may lack its line break; then find gives npos and the file's size is its
		// end.
		const std::size_t end = std::min(file.find('\n'), file.size());
		const std::string_view line = file.substr(0, end);
		const std::size_t tab = line.find('\t');
		if (tab != std::string_view::npos && !line.starts_with('#')) {
			std::string text(line.substr(tab + 1));
			ReplaceAll(text, "\\n", "\n");
			// Of two lines with one key the later wins. Further tabulators stay in the text.
			Texts().insert_or_assign(std::string(line.substr(0, tab)), std::move(text));
		}
		file.remove_prefix(std::min(end + 1, file.size()));
	}
}

std::string TextTable::ReadFolder(const std::filesystem::path& folder) {
	// Sorted by path, so that which file wins a doubled key doesn't depend on the order the disk
	// lists them in.
	std::set<std::filesystem::path> files;
	std::error_code error;
	// With an error code a missing folder gives an empty text instead of an exception.
	for (const auto& entry : std::filesystem::directory_iterator(folder, error)) {
		if (entry.path().extension() == ".txt") files.insert(entry.path());
	}
	std::string text;
	// The added line break keeps a file's last line apart from the next file's first.
	for (const auto& file : files) text += ReadTextFile(file).value_or("") + "\n";
	return text;
}

std::string TextTable::Lookup(std::string_view key) {
	const auto found = Texts().find(key);
	if (found != Texts().end()) return found->second;
	Watchdog::LogSecondLevel("no text for \"" + std::string(key) + "\"");
	return std::string(key);
}

bool TextTable::Has(std::string_view key) { return Texts().contains(key); }

std::string GameText::Get(std::string_view key) {
	std::string text = TextTable::Lookup(key);
	// A key that is listed with an empty text passes Lookup, so it is caught here.
	return text.empty() ? std::string(key) : text;
}

std::string GameText::Format(std::string_view key, const Values& values) {
	std::string text = Get(key);
	// Tokens are filled in one after another, so a value that contains a later token has that
	// filled in too.
	for (const auto& [token, value] : values) ReplaceAll(text, "{" + std::string(token) + "}", value.text);
	return text;
}

std::string GameText::FormatCount(int count, std::string_view unitKey, std::string_view pluralKey) {
	const int shown = std::abs(count);
	const std::string none = std::string(unitKey) + "_none"; // some languages count nothing in another way
	if (shown == 0 && TextTable::Has(none)) return Get(none);
	// With "unit_day", 1 takes "unit_day" and 3 takes "unit_day_many"; 0 without a "_none" text
	// takes the singular key. The sign is dropped.
	std::string key(shown < 2 || pluralKey.empty() ? unitKey : pluralKey);
	if (shown >= 2 && pluralKey.empty()) key += "_many";
	return Format(key, {{"count", Common::FormatNumber(shown)}});
}

std::string GameText::FormatTimeDistance(std::int64_t time, std::int64_t reference) {
	const std::int64_t seconds = std::abs(time - reference);
	// Rounds down to whole units: 90000 seconds are 1 day, 7199 are 1 hour.
	if (seconds >= 86400) return FormatCount(static_cast<int>(seconds / 86400), "unit_day");
	if (seconds >= 3600) return FormatCount(static_cast<int>(seconds / 3600), "unit_hour");
	return FormatCount(static_cast<int>(seconds / 60), "unit_minute");
}

static constexpr std::int64_t minute = 60, hour = 60 * minute, day = 24 * hour;

std::string GameText::FormatTimeUntil(std::int64_t time) {
	const std::int64_t now = Common::GetServerUnixTime(), left = time - now;
	// Below two hours minutes say more: 5400 seconds are 90 minutes, not 1 hour.
	if (left > 0 && left < 2 * hour) return FormatCount(static_cast<int>(left / minute), "unit_minute");
	if (left <= day) return FormatTimeDistance(time, now);
	const ServerClock& clock = ServerClock::Instance();
	// An end on Sunday at 23:59:59 so counts as Monday, three days from Friday.
	const std::int64_t next = time + 1; // a day's last second is its end
	return FormatCount(clock.DayOf(next) - clock.DayOf(now), "unit_day");
}

std::string GameText::FormatWaitUntil(std::int64_t time) {
	const std::int64_t now = Common::GetServerUnixTime(), left = time - now;
	if (left > day) return FormatTimeUntil(time);
	// Rounds up by adding a unit less one second: 61 seconds become 120, told as 2 minutes, and
	// 7201 become 10800, told as 3 hours.
	const std::int64_t unit = left > 2 * hour - minute ? hour : minute;
	// The cap keeps 23.5 hours at 1 day; rounded past a day, they would be counted by the calendar
	// and could become 2.
	return FormatTimeUntil(std::min(time + unit - 1, now + day));
}
