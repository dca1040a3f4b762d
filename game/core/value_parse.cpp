/*
 * Turns loose text into typed values and strips text of forbidden characters. The number parsers
 * share one template that trims, drops a plus and falls back to the default. The indexed versions
 * fetch a piece, or an empty view past the end, and hand it to the same parsers, so a missing
 * piece and an empty one give the same result. The filters walk UTF-8 one character at a time and
 * put each to the same test.
 */
#include "game/core/value_parse.h"

#include "game/data/fields.h"
#include "platform/text.h"

namespace ValueParse {

static std::string_view Trim(std::string_view text) {
	static constexpr std::string_view blanks = " \t\r\n";
	const std::size_t start = text.find_first_not_of(blanks);
	if (start == std::string_view::npos) return {};
	return text.substr(start, text.find_last_not_of(blanks) + 1 - start);
}

template <class T> static T Parse(std::string_view text, T fallback) {
	text = Trim(text);
	// Number parsing takes a minus but no plus, so "+5" would give the fallback without this. One
	// plus is dropped, no more: "++5" still fails.
	if (text.starts_with('+')) text.remove_prefix(1);
	T value;
	return ParseNumber(text, value) ? value : fallback;
}

// Not trimmed, unlike the numbers: a text of blanks is kept as it is.
std::string ParseString(std::string_view text, std::string_view fallback) {
	return std::string(text.empty() ? fallback : text);
}

int ParseInt(std::string_view text, int fallback) { return Parse(text, fallback); }
float ParseFloat(std::string_view text, float fallback) { return Parse(text, fallback); }

bool ParseBool(std::string_view text, bool fallback) {
	const std::string word = Lower(Trim(text));
	if (word == "1" || word == "true") return true;
	if (word == "0" || word == "false") return false;
	return fallback;
}

static std::string_view At(std::span<const std::string> parts, std::size_t index) {
	return index < parts.size() ? std::string_view(parts[index]) : std::string_view();
}

std::string StringAt(std::span<const std::string> parts, std::size_t index, std::string_view fallback) {
	return ParseString(At(parts, index), fallback);
}
int IntAt(std::span<const std::string> parts, std::size_t index, int fallback) {
	return ParseInt(At(parts, index), fallback);
}
float FloatAt(std::span<const std::string> parts, std::size_t index, float fallback) {
	return ParseFloat(At(parts, index), fallback);
}
bool BoolAt(std::span<const std::string> parts, std::size_t index, bool fallback) {
	return ParseBool(At(parts, index), fallback);
}

} // namespace ValueParse

namespace TextFilter {

bool IsFilteredChar(char32_t c) {
	// Private places in which phone keyboards put their emoji.
	static constexpr struct {
		char32_t first, last;
	} emoji[] = {{0xE001, 0xE05A}, {0xE101, 0xE15A}, {0xE201, 0xE253}, {0xE401, 0xE44C}, {0xE501, 0xE537}};
	// These ranges lie inside the last allowed range below, so they have to be ruled out first.
	for (const auto& range : emoji) {
		if (c >= range.first && c <= range.last) return true;
	}
	// Nothing above 0xFFFD is allowed, so every character of four bytes is filtered, newer emoji
	// among them.
	const bool allowed = c == 0 || c == '\t' || c == '\n' || c == '\r' || (c >= 0x20 && c <= 0xD7FF) ||
						 (c >= 0xE000 && c <= 0xFFFD);
	return !allowed;
}

// One character of UTF-8 and its length; broken bytes count as forbidden characters of their own.
static std::pair<char32_t, std::size_t> Decode(std::string_view text) {
	const auto lead = static_cast<unsigned char>(text[0]);
	if (lead < 0x80) return {lead, 1};
	// Bytes from 0x80 to 0xC1 can't begin a character: they continue one or would start an
	// overlong form.
	const std::size_t length = lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : lead >= 0xC2 ? 2 : 0;
	// 0xFFFF is outside the allowed ranges, so a broken byte gets filtered, and the length of 1
	// lets the walk go on at the next byte.
	if (length == 0 || length > text.size() || !IsUtf8(text.substr(0, length))) return {0xFFFF, 1};
	// Keeps the lead's own bits: for three bytes the mask is 0x0F, so E2 82 AC gives 2, then 0x82,
	// then 0x20AC.
	char32_t character = lead & (0xFF >> (length + 1));
	for (std::size_t i = 1; i < length; ++i) character = character << 6 | (text[i] & 0x3F);
	return {character, length};
}

bool HasFilteredChar(std::string_view text) {
	while (!text.empty()) {
		const auto [character, length] = Decode(text);
		if (IsFilteredChar(character)) return true;
		text.remove_prefix(length);
	}
	return false;
}

std::string RemoveFilteredChars(std::string_view text) {
	std::string kept;
	while (!text.empty()) {
		const auto [character, length] = Decode(text);
		if (!IsFilteredChar(character)) kept += text.substr(0, length);
		text.remove_prefix(length);
	}
	return kept;
}

} // namespace TextFilter
