#pragma once

#include <cstdint>
#include <filesystem>
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// All texts that the player reads, by key.
class TextTable {
public:
	// One text a line: key, tabulator, text with \n for line breaks. Blank lines and those with # are
	// skipped.
	static void Load(std::string_view file);
	// A language's files, one a subject, as one.
	static std::string ReadFolder(const std::filesystem::path&);
	// A key without a text is logged and comes back itself.
	static std::string Lookup(std::string_view key);
	static bool Has(std::string_view key);
};

// What stands for a token: a text or a number.
struct TextValue {
	std::string text;
	TextValue(std::string text) : text(std::move(text)) {}
	TextValue(std::string_view text) : text(text) {}
	TextValue(const char* text) : text(text) {}
	TextValue(int number) : text(std::to_string(number)) {}
};

class GameText {
public:
	using Values = std::vector<std::pair<std::string_view, TextValue>>;

	// Never empty: a key without a text shows itself.
	static std::string Get(std::string_view key);
	// Format("card_box_full_text", {{"count", 50}}) puts 50 where the text says {count}.
	static std::string Format(std::string_view key, const Values& values);

	// "1 day", "3 days": the key for one, and for many the plural key or the first with "_many".
	static std::string FormatCount(int count, std::string_view unitKey, std::string_view pluralKey = {});
	// How far two Unix times lie apart, in days, hours or minutes, whichever came first.
	static std::string FormatTimeDistance(std::int64_t time, std::int64_t reference);
	// From now on, in whole days by the calendar: on a Friday, three until Monday. Of the last day, as many
	// hours or minutes as are surely left.
	static std::string FormatTimeUntil(std::int64_t time);
	// The same for whoever waits for it: then he doesn't come too early.
	static std::string FormatWaitUntil(std::int64_t time);
};
