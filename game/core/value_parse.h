#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

// Typed values out of texts; what doesn't parse is the default.
namespace ValueParse {

std::string ParseString(std::string_view text, std::string_view fallback = {});
int ParseInt(std::string_view text, int fallback = 0);
float ParseFloat(std::string_view text, float fallback = 0);
bool ParseBool(std::string_view text, bool fallback = false); // 1, 0, true or false in any case

// The same of one piece of a split line; a missing piece is the default.
std::string StringAt(std::span<const std::string> parts, std::size_t index, std::string_view fallback = {});
int IntAt(std::span<const std::string> parts, std::size_t index, int fallback = 0);
float FloatAt(std::span<const std::string> parts, std::size_t index, float fallback = 0);
bool BoolAt(std::span<const std::string> parts, std::size_t index, bool fallback = false);

} // namespace ValueParse

// Characters that names and messages can't hold: controls and emoji.
namespace TextFilter {

bool IsFilteredChar(char32_t character);
bool HasFilteredChar(std::string_view text);
std::string RemoveFilteredChars(std::string_view text);

} // namespace TextFilter
