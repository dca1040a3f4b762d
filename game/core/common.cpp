/*
 * Turns numbers, times and colours into text for the screens, and answers small questions about
 * addresses and files. Times left and times passed are reckoned from ServerClock, while the age of
 * a file comes from the file system's own clock.
 */
#include "game/core/common.h"

#include "game/core/game_constants.h"
#include "game/core/game_text.h"
#include "game/core/server_clock.h"

#include <fmt/format.h>
#include <regex>

std::string Common::FormatNumber(int number) {
	std::string text = std::to_string(number);
	const std::size_t first = number < 0 ? 1 : 0;
	// Goes from the end in steps of three: 1234567 gets a comma at 4, then at 1. The sign is left
	// out of the count, so -123 gets none.
	for (std::size_t at = text.size(); at > first + 3;) text.insert(at -= 3, 1, ',');
	return text;
}

std::string Common::FormatDuration(int seconds) {
	// Units are cut, not rounded: 59 seconds give 0 minutes and 7199 give 1 hour.
	if (seconds <= 0) return GameText::Get("time_none");
	if (seconds < 3600) return GameText::Format("time_minutes", {{"count", seconds / 60}});
	if (seconds < 86400) return GameText::Format("time_hours", {{"count", seconds / 3600}});
	return GameText::Format("time_days", {{"count", seconds / 86400}});
}

std::string Common::GetTimeLeftText(int unixTime) { return FormatDuration(unixTime - GetServerUnixTime()); }

bool Common::HasTimePassed(int unixTime) { return unixTime <= GetServerUnixTime(); }

std::string Common::GetKindText(SortKey key) {
	return GameText::Get("sort_" + std::to_string(static_cast<int>(key)));
}

bool Common::IsMailAddress(std::string_view text) {
	static const std::regex pattern(R"([\w.+-]{1,64}@[\w-]{1,63}(\.[\w-]{1,63}){1,8})");
	// The length is tested first, so longer texts never reach the pattern, which has to match the
	// whole text.
	return text.size() <= 254 && std::regex_match(text.begin(), text.end(), pattern);
}

std::string Common::ColorToHex(Colour colour) {
	// Rounded, since the cast would cut: 0.321 gives 81.9 and so 82, written as 52.
	const Colour bytes = glm::round(glm::clamp(colour, 0.0f, 1.0f) * 255.0f);
	return fmt::format("#{:02x}{:02x}{:02x}{:02x}", static_cast<int>(bytes.r), static_cast<int>(bytes.g),
		static_cast<int>(bytes.b), static_cast<int>(bytes.a));
}

std::string Common::ColorText(std::string_view text, Colour colour) {
	return fmt::format("<color={}>{}</color>", ColorToHex(colour), text);
}

std::string Common::ColorText255(std::string_view text, int red, int green, int blue) {
	return ColorText(text, Colour(red, green, blue, 255) / 255.0f);
}

int Common::GetServerUnixTime() { return ServerClock::Instance().Now(); }
std::tm Common::GetServerNow() { return ServerClock::Instance().UtcNow(); }
std::tm Common::GetServerLocalNow() { return ServerClock::Instance().LocalNow(); }

bool Common::IsFileFresh(const std::filesystem::path& path) {
	std::error_code error;
	const auto written = std::filesystem::last_write_time(path, error);
	// A file whose time can't be read, such as a missing one, counts as not fresh.
	if (error) return false;
	const std::chrono::duration<double> age = std::filesystem::file_time_type::clock::now() - written;
	return age.count() <= GameConstants::FileFreshLimit();
}
