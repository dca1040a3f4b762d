#pragma once

#include "engine/maths.h"

#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

// Small helpers that every screen needs.
class Common {
public:
	// Texts and numbers.
	static std::string FormatNumber(int number); // 12,345
	static std::string FormatDuration(int seconds);
	static std::string GetTimeLeftText(int unixTime);
	static bool HasTimePassed(int unixTime);
	static std::string GetKindText(int sortMode);                            // 1-20
	static std::string GetGradeText(int racialType, bool withSuffix = true); // 1-9
	static std::string TruncateText(std::string_view text, std::size_t letters);
	static std::string ExpandTimeTag(std::string text); // {time} becomes now, with the server's time zone
	static bool IsMailAddress(std::string_view text);

	// Mark-up of text labels.
	static std::string ColorToHex(Colour colour);
	static std::string ColorText(std::string_view text, Colour colour);
	static std::string ColorText255(std::string_view text, int red, int green, int blue);

	// Seconds since 1970, as the server counts them.
	static int GetServerUnixTime();
	static double GetServerNow();

	// Pictures on disk.
	static bool IsFileFresh(const std::filesystem::path& path);
};
