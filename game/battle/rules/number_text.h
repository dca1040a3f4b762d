#pragma once

#include <array>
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

// Pairs, or other groups of equally many numbers, behind their count: "2_1_10_2_20_".
template <std::size_t N> std::string GroupsToText(const std::vector<std::array<int, N>>& groups) {
	std::vector<int> numbers{int(groups.size())};
	for (const auto& group : groups) numbers.insert(numbers.end(), group.begin(), group.end());
	return ListToText(numbers);
}
template <std::size_t N> std::optional<std::vector<std::array<int, N>>> SplitGroups(std::string_view text) {
	const auto numbers = SplitInts(text);
	if (!numbers || numbers->empty() || numbers->size() % N != 1 % N) return {};
	std::vector<std::array<int, N>> groups(numbers->size() / N);
	if (numbers->front() != int(groups.size())) return {};
	for (std::size_t i = 0; i < N * groups.size(); ++i) groups[i / N][i % N] = (*numbers)[i + 1];
	return groups;
}

// A stored list that ends in a check value. It is read back unaltered or not at all.
std::string EncodeChecked(std::span<const int> numbers);
std::optional<std::vector<int>> DecodeChecked(std::string_view text);

} // namespace NumberText
