#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace account {

// One application's two names: a decimal number in the open API, and "ZQ" with eight hexadecimal digits in
// the ZQ app.
struct AppIds {
	std::string connection, zq;
};

bool IsConnectionAppId(std::string_view text); // also an empty text, which is number 0
bool IsMZQAppId(std::string_view text);

// Both forms of either one; none when the text is neither.
std::optional<AppIds> ConvertAppId(std::string_view text);

} // namespace account
