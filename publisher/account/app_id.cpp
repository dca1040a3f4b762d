#include "publisher/account/app_id.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cstdint>
#include <fmt/format.h>

namespace account {

namespace {

struct Pair {
	std::uint32_t zq, connection;
};
// Registered before the two forms became one number.
constexpr Pair pairs[] = {
	{0x25397024, 100393032},
	{0x8990AC34, 100393033},
	{0x075BCD15, 100383924},
	{0x17E59D9F, 201293},
	{0x4142A106, 100393105},
};

std::optional<std::uint32_t> Number(std::string_view digits, int base) {
	std::uint32_t number = 0;
	const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number, base);
	if (digits.empty()) return 0;
	return error == std::errc() ? std::optional(number) : std::nullopt;
}

bool Are(std::string_view text, int (*kind)(int)) {
	return std::ranges::all_of(text, [&](unsigned char c) { return kind(c) != 0; });
}

} // namespace

bool IsConnectionAppId(std::string_view text) { return text.size() <= 10 && Are(text, std::isdigit); }

bool IsMZQAppId(std::string_view text) {
	return text.size() == 10 && text.starts_with("ZQ") && Are(text.substr(2), std::isxdigit);
}

std::optional<AppIds> ConvertAppId(std::string_view text) {
	const bool isConnection = IsConnectionAppId(text);
	if (!isConnection && !IsMZQAppId(text)) return {};
	const auto number = isConnection ? Number(text, 10) : Number(text.substr(2), 16);
	if (!number) return {};
	Pair ids{*number, *number};
	const auto known = std::ranges::find(pairs, *number, isConnection ? &Pair::connection : &Pair::zq);
	if (known != std::end(pairs)) ids = *known;
	return AppIds{fmt::format("{}", ids.connection), fmt::format("ZQ{:08X}", ids.zq)};
}

} // namespace account
