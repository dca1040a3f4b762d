/*
 * Converts between bytes, their text forms and the Unicode encodings, and holds small helpers for
 * splitting, ASCII case and hashing. CharacterLength decides what counts as UTF-8: the check, the
 * decoder and the UTF-16 measures all step through text by its answer. The decoder and the
 * measures take a refused byte as one character of its own, which keeps their counts in agreement.
 * UTF-16 is converted by way of UTF-32.
 */
#include "platform/text.h"

#include <algorithm>
#include <array>
#include <iconv.h>
#include <nettle/base64.h>

namespace {

// The percent sign is among these, so text that is already escaped gets escaped again: "%41"
// becomes "%2541".
constexpr std::string_view escapedEverywhere = "\"#%<>[\\]^{|}`";
// With letters and digits, these are the unreserved characters of RFC 3986.
constexpr std::string_view plainEverywhere = "-_.~";

bool IsAsciiAlphanumeric(char c) {
	return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
}

int HexValue(char c) {
	if (c >= '0' && c <= '9') return c - '0';
	if (c >= 'a' && c <= 'f') return c - 'a' + 10;
	if (c >= 'A' && c <= 'F') return c - 'A' + 10;
	// Callers test for the negative result or clamp it to 0.
	return -1;
}

template <class Plain> std::string Escape(std::string_view text, Plain isPlain) {
	constexpr std::string_view digits = "0123456789ABCDEF";
	std::string result;
	for (const char c : text) {
		if (isPlain(c)) {
			result += c;
			continue;
		}
		// char may be signed; without the cast a byte from 0x80 up would give a negative index
		// into digits.
		const auto byte = static_cast<unsigned char>(c);
		result += {'%', digits[byte >> 4], digits[byte & 15]};
	}
	return result;
}

// Bytes of the character that begins here; 0 when it is no UTF-8.
std::size_t CharacterLength(std::string_view text) {
	// The text must not be empty, as its first byte is read at once.
	const auto at = [&](std::size_t i) { return static_cast<unsigned char>(text[i]); };
	const unsigned char first = at(0);
	if (first < 0x80) return 1;
	const std::size_t length = first >= 0xf0 ? 4 : first >= 0xe0 ? 3 : 2;
	// 0x80 to 0xbf only continue a character, 0xc0 and 0xc1 could only begin an overlong form, and
	// above 0xf4 the code would pass U+10FFFF.
	if (first < 0xc2 || first > 0xf4 || text.size() < length) return 0;
	for (std::size_t i = 1; i < length; ++i) {
		if ((at(i) & 0xc0) != 0x80) return 0;
	}
	const unsigned char second = at(1);
	// Some first bytes narrow the range of the second. E0 9F BF would spell U+07FF, which fits in
	// two bytes; ED A0 80 would be the surrogate U+D800; F4 90 80 80 would be U+110000.
	const bool overlong = (first == 0xe0 && second < 0xa0) || (first == 0xf0 && second < 0x90);
	const bool surrogate = first == 0xed && second > 0x9f;
	const bool beyond = first == 0xf4 && second > 0x8f;
	return overlong || surrogate || beyond ? 0 : length;
}

template <class Unsigned> Unsigned Fnv(std::string_view text, Unsigned hash, Unsigned prime) {
	// Xor before multiply, as in FNV-1a, with the product wrapping round. The cast keeps bytes
	// from 0x80 up from being sign-extended, which would change the hash where char is signed.
	for (const char c : text) hash = (hash ^ static_cast<unsigned char>(c)) * prime;
	return hash;
}

} // namespace

std::string ToBase64(ByteView bytes) {
	// The length includes the padding but no terminating zero, which the raw encoder doesn't
	// write.
	std::string text(BASE64_ENCODE_RAW_LENGTH(bytes.size()), '\0');
	nettle_base64_encode_raw(text.data(), bytes.size(), reinterpret_cast<const std::uint8_t*>(bytes.data()));
	return text;
}

std::optional<Bytes> FromBase64(std::string_view text) {
	constexpr std::string_view alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
	Bytes bytes;
	std::array<char, 4> group;
	std::size_t count = 0;
	for (const char c : text) {
		// Line breaks, spaces and other foreign characters are skipped and don't count towards a
		// group.
		if (c != '=' && alphabet.find(c) == alphabet.npos) continue;
		group[count++ % 4] = c;
		if (count % 4 != 0) continue;
		unsigned value = 0;
		for (const char digit : group)
			value = value << 6 | (digit == '=' ? 0 : unsigned(alphabet.find(digit)));
		for (const int shift : {16, 8, 0}) bytes.push_back(std::byte(value >> shift));
	}
	// Empty text and an incomplete last group are refused, so missing padding is an error. Past
	// this line group has been filled, and the next line may read it.
	if (count == 0 || count % 4 != 0) return {};
	bytes.resize(bytes.size() - (group[2] == '=' ? 2 : group[3] == '=' ? 1 : 0));
	return bytes;
}

std::string ToHex(ByteView bytes) {
	constexpr std::string_view digits = "0123456789abcdef";
	std::string text;
	text.reserve(bytes.size() * 2);
	for (const std::byte byte : bytes)
		text += {digits[std::size_t(byte >> 4)], digits[std::size_t(byte & std::byte{15})]};
	return text;
}

Bytes FromHex(std::string_view text) {
	Bytes bytes((text.size() + 1) / 2);
	for (std::size_t i = 0; i < text.size(); ++i)
		bytes[i / 2] |= std::byte(std::max(HexValue(text[i]), 0) << (i % 2 ? 0 : 4));
	return bytes;
}

std::string PercentEscape(std::string_view text, std::string_view also) {
	return Escape(text, [&](char c) {
		// Leaves a slash, question mark or ampersand alone unless also names it. Bytes from 0x80
		// up are escaped whether char is signed or not: they fail either the first or the second
		// comparison.
		return c > ' ' && c < 0x7f && escapedEverywhere.find(c) == escapedEverywhere.npos &&
			   also.find(c) == also.npos;
	});
}

std::string PercentEscapeAll(std::string_view text) {
	return Escape(text,
		[](char c) { return IsAsciiAlphanumeric(c) || plainEverywhere.find(c) != plainEverywhere.npos; });
}

std::string PercentUnescape(std::string_view text) {
	std::string result;
	for (std::size_t i = 0; i < text.size(); ++i) {
		// A percent sign without two hex digits after it stays as it is: "%zz%41" becomes "%zzA".
		// A plus sign is not turned into a space.
		const bool isEscape =
			text[i] == '%' && i + 2 < text.size() && HexValue(text[i + 1]) >= 0 && HexValue(text[i + 2]) >= 0;
		result += isEscape ? char(HexValue(text[i + 1]) << 4 | HexValue(text[i + 2])) : text[i];
		if (isEscape) i += 2;
	}
	return result;
}

bool IsUtf8(std::string_view text) {
	while (!text.empty()) {
		const std::size_t length = CharacterLength(text);
		if (length == 0) return false;
		text.remove_prefix(length);
	}
	return true;
}

std::optional<std::string> FromGb18030(ByteView bytes) {
	const iconv_t converter = iconv_open("UTF-8", "GB18030");
	if (converter == iconv_t(-1)) return {};
	// Room for the longest result: two bytes of GB18030 become at most three of UTF-8, and four
	// become at most four.
	std::string result(bytes.size() * 3 + 4, '\0');
	char* from = const_cast<char*>(AsText(bytes).data());
	char* to = result.data();
	std::size_t fromLeft = bytes.size(), toLeft = result.size();
	const bool converted = iconv(converter, &from, &fromLeft, &to, &toLeft) != std::size_t(-1);
	iconv_close(converter);
	// Malformed or cut-off input gives nothing, not the part converted so far.
	if (!converted) return {};
	result.resize(result.size() - toLeft);
	return result;
}

std::u32string ToUtf32(std::string_view utf8) {
	std::u32string characters;
	while (!utf8.empty()) {
		const std::size_t length = CharacterLength(utf8);
		char32_t code = static_cast<unsigned char>(utf8[0]);
		if (length == 0) code = 0xfffd;
		// Strips the length marks from the first byte. For E2 82 AC the mask is 0x0f, leaving 2;
		// the next bytes add 0x02 and 0x2c, which makes 0x20AC.
		if (length > 1) code &= 0x7f >> length;
		for (std::size_t i = 1; i < length; ++i) code = code << 6 | (utf8[i] & 0x3f);
		characters += code;
		// A refused byte yields one U+FFFD, and reading goes on at the very next byte.
		utf8.remove_prefix(std::max<std::size_t>(length, 1));
	}
	return characters;
}

std::string ToUtf8(std::u32string_view characters) {
	std::string utf8;
	for (const char32_t code : characters) {
		const int more = code < 0x80 ? 0 : code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
		// The shifted mask sets one leading bit more than there are following bytes. U+20AC has
		// two, so the first byte is 0xe0 | 2, and 82 AC follow.
		utf8 += more == 0 ? char(code) : char((0xff00 >> (more + 1) & 0xff) | code >> 6 * more);
		for (int left = more; left-- > 0;) utf8 += char(0x80 | (code >> 6 * left & 0x3f));
	}
	return utf8;
}

std::u16string ToUtf16(std::string_view utf8) {
	std::u16string wide;
	for (const char32_t code : ToUtf32(utf8)) {
		if (code >= 0x10000)
			wide += {char16_t(0xd7c0 + (code >> 10)), char16_t(0xdc00 + (code & 0x3ff))};
		else
			wide += char16_t(code);
	}
	return wide;
}

std::string FromUtf16(std::u16string_view wide) {
	std::u32string characters;
	for (std::size_t i = 0; i < wide.size(); ++i) {
		char32_t code = wide[i];
		const bool isHigh = code >= 0xd800 && code < 0xdc00;
		const bool isPair = isHigh && i + 1 < wide.size() && wide[i + 1] >= 0xdc00 && wide[i + 1] < 0xe000;
		if (isPair)
			code = 0x10000 + ((code - 0xd800) << 10) + (wide[++i] - 0xdc00);
		else if (code >= 0xd800 && code < 0xe000)
			code = 0xfffd;
		characters += code;
	}
	return ToUtf8(characters);
}

std::size_t Utf16Length(std::string_view utf8) {
	std::size_t units = 0;
	while (!utf8.empty()) {
		const std::size_t length = std::max<std::size_t>(CharacterLength(utf8), 1);
		// Only four-byte characters lie above U+FFFF and need a surrogate pair.
		units += length == 4 ? 2 : 1;
		utf8.remove_prefix(length);
	}
	return units;
}

std::string Utf16Prefix(std::string_view utf8, std::size_t units) {
	std::size_t end = 0;
	while (end < utf8.size()) {
		const std::size_t length = std::max<std::size_t>(CharacterLength(utf8.substr(end)), 1);
		const std::size_t width = length == 4 ? 2 : 1;
		// A pair is never split: with one unit left, a character that needs two ends the prefix.
		if (width > units) break;
		units -= width;
		end += length;
	}
	return std::string(utf8.substr(0, end));
}

std::vector<std::string> Split(std::string_view text, char separator) {
	std::vector<std::string> parts;
	for (std::size_t end = text.find(separator); end != text.npos; end = text.find(separator)) {
		parts.emplace_back(text.substr(0, end));
		text.remove_prefix(end + 1);
	}
	// The rest is added even when empty, so there is one part more than separators: "a,,b" gives
	// three, and empty text gives one empty part.
	parts.emplace_back(text);
	return parts;
}

std::string Lower(std::string_view text) {
	std::string result(text);
	// Only ASCII letters change; the bytes of longer UTF-8 characters lie outside the range and
	// stay whole.
	for (char& c : result) c = c >= 'A' && c <= 'Z' ? char(c + 32) : c;
	return result;
}

std::string Upper(std::string_view text) {
	std::string result(text);
	for (char& c : result) c = c >= 'a' && c <= 'z' ? char(c - 32) : c;
	return result;
}

std::uint32_t Hash32(std::string_view text) { return Fnv<std::uint32_t>(text, 2166136261u, 16777619u); }

std::uint64_t Hash64(std::string_view text) {
	return Fnv<std::uint64_t>(text, 14695981039346656037ull, 1099511628211ull);
}
