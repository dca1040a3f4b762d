/*
 * Parses and writes JSON and reads single members of objects leniently. ParseJson measures the
 * nesting before the library builds anything, and broken text gives an empty result. The getters
 * find their member through Member and read numbers in texts through Parse; a value of an
 * unsuitable type gives the fallback instead of an exception.
 */
#include "platform/json.h"

#include <charconv>
#include <cmath>

namespace {

const Json* Member(const Json& object, const char* key) {
	if (!object.is_object()) return nullptr;
	const auto member = object.find(key);
	return member == object.end() ? nullptr : &*member;
}

// The whole text has to be the number: "12" is 12, while "12px", " 12", an empty text or one out
// of range gives the fallback.
template <class T> T Parse(const std::string& text, T fallback) {
	T value{};
	const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
	return error == std::errc() && end == text.data() + text.size() ? value : fallback;
}

} // namespace

// Copying and writing recurse: what nests deeper than any record of ours would end the game.
static bool IsTooDeep(std::string_view text) {
	// The 64th open bracket passes, the 65th doesn't. Whether brackets match is left to the
	// parser.
	constexpr int mostLevels = 64;
	int level = 0;
	bool isText = false;
	for (std::size_t i = 0; i < text.size(); ++i) {
		const char c = text[i];
		// Steps over the escaped character, so that an escaped quote doesn't end the text.
		// Brackets within texts don't count.
		if (isText && c == '\\')
			++i;
		else if (c == '"')
			isText = !isText;
		else if (!isText && (c == '[' || c == '{') && ++level > mostLevels)
			return true;
		else if (!isText && (c == ']' || c == '}'))
			--level;
	}
	return false;
}

std::optional<Json> ParseJson(std::string_view text) {
	if (IsTooDeep(text)) return {};
	// With false for exceptions, broken text comes back as a discarded value.
	Json json = Json::parse(text, nullptr, false);
	if (json.is_discarded()) return {};
	return json;
}

std::string WriteJson(const Json& json) { return json.dump(-1, ' ', false, Json::error_handler_t::replace); }

std::int64_t JsonInteger(const Json& object, const char* key, std::int64_t fallback) {
	const Json* member = Member(object, key);
	if (!member) return fallback;
	if (member->is_number_integer()) return member->get<std::int64_t>();
	if (member->is_number_float()) {
		const double number = member->get<double>();
		// Converting a double beyond 64 bits is undefined, and 9e18 lies just below that limit.
		// NaN fails the comparison too. Fractions are cut: -2.9 becomes -2.
		return std::abs(number) < 9e18 ? std::int64_t(number) : fallback;
	}
	if (member->is_string()) return Parse(member->get_ref<const std::string&>(), fallback);
	return fallback;
}

double JsonNumber(const Json& object, const char* key, double fallback) {
	const Json* member = Member(object, key);
	if (!member) return fallback;
	if (member->is_number()) return member->get<double>();
	if (member->is_string()) return Parse(member->get_ref<const std::string&>(), fallback);
	return fallback;
}

bool JsonFlag(const Json& object, const char* key, bool fallback) {
	const Json* member = Member(object, key);
	if (member && member->is_boolean()) return member->get<bool>();
	// Numbers and numeric texts count as true unless zero. The text "true" is no number and gives
	// the fallback, which passes through as 1 or 0.
	return JsonNumber(object, key, fallback) != 0;
}

std::string JsonText(const Json& object, const char* key, std::string_view fallback) {
	const Json* member = Member(object, key);
	if (!member) return std::string(fallback);
	if (member->is_string()) return member->get<std::string>();
	if (member->is_number()) return WriteJson(*member);
	return std::string(fallback);
}
