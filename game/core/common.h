#pragma once

#include "engine/maths.h"
#include "game/core/sort_key.h"

#include <ctime>
#include <filesystem>
#include <string>
#include <string_view>

// Small helpers that every screen needs.
class Common {
public:
	static std::string FormatNumber(int number); // 12,345
	static std::string FormatDuration(int seconds);
	static std::string GetTimeLeftText(int unixTime);
	static bool HasTimePassed(int unixTime);
	static std::string GetKindText(SortKey key);
	static bool IsMailAddress(std::string_view text);

	// Mark-up of text labels.
	static std::string ColorToHex(Colour colour);
	static std::string ColorText(std::string_view text, Colour colour);
	static std::string ColorText255(std::string_view text, int red, int green, int blue);

	// Now as the server counts it: seconds since 1970, the date in UTC, and the clock on its wall.
	static int GetServerUnixTime();
	static std::tm GetServerNow();
	static std::tm GetServerLocalNow();

	// Written within the last day, or what the server sets for that.
	static bool IsFileFresh(const std::filesystem::path& path);
};
