/*
 * Writes lists of whole numbers with a separator behind each number and reads them back, if wanted
 * with a check value at the end.
 */
#include "game/battle/rules/number_text.h"

#include <charconv>
#include <cstdint>

namespace NumberText {
namespace {

// Depends on the order of the numbers too.
int Check(std::span<const int> numbers) {
	// For 1 and 2: 17 * 31 + 1 = 528, then 528 * 31 + 2 = 16370, so the text is "1_2_16370_". The
	// remainder keeps the result within an int.
	std::uint64_t check = 17;
	for (const int number : numbers) check = (check * 31 + std::uint32_t(number)) % 200000011;
	return int(check);
}

} // namespace

std::string ListToText(std::span<const int> numbers) {
	std::string text;
	text.reserve(numbers.size() * 4);
	for (const int number : numbers) {
		text += std::to_string(number);
		text += '_';
	}
	return text;
}

std::optional<std::vector<int>> SplitInts(std::string_view text) {
	std::vector<int> numbers;
	for (std::size_t end; (end = text.find('_')) != text.npos; text.remove_prefix(end + 1)) {
		int number;
		const auto [stop, error] = std::from_chars(text.data(), text.data() + end, number);
		// The number must fill its part exactly: "12a_" and an empty part both make the whole text
		// invalid.
		if (error != std::errc() || stop != text.data() + end) return {};
		numbers.push_back(number);
	}
	return numbers;
}

std::string EncodeChecked(std::span<const int> numbers) {
	return ListToText(numbers) + std::to_string(Check(numbers)) + '_';
}

std::optional<std::vector<int>> DecodeChecked(std::string_view text) {
	auto numbers = SplitInts(text);
	if (!numbers || numbers->empty()) return {};

	const int check = numbers->back();
	numbers->pop_back();
	if (check != Check(*numbers)) return {};
	return numbers;
}

} // namespace NumberText
