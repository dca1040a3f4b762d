#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Lists of whole numbers as short texts: "1,2,3," in requests, "1_2_3_" in whatever is stored.
namespace NumberText {

std::string JoinInts(std::span<const int> numbers);
std::string JoinFloatsAsInts(std::span<const float> numbers); // cut toward zero
std::string ListToText(std::span<const int> numbers);

// Reads a stored list. What follows the last separator is not part of it; nothing if a part is no number.
std::optional<std::vector<int>> SplitInts(std::string_view text);

// A stored list that ends in a check value. It is read back unaltered or not at all.
std::string EncodeChecked(std::span<const int> numbers);
std::optional<std::vector<int>> DecodeChecked(std::string_view text);

} // namespace NumberText
