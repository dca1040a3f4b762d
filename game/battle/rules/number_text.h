#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Lists of whole numbers as short texts: "1_2_3_".
namespace NumberText {

std::string ListToText(std::span<const int> numbers);

// Reads a stored list. What follows the last separator is not part of it; nothing if a part is no number.
std::optional<std::vector<int>> SplitInts(std::string_view text);

// A stored list that ends in a check value. It is read back unaltered or not at all.
std::string EncodeChecked(std::span<const int> numbers);
std::optional<std::vector<int>> DecodeChecked(std::string_view text);

} // namespace NumberText
