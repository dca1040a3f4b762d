#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace analytics {

struct Url {
	std::string host;
	std::uint16_t port = 80;
	std::string target; // path and query; "/" when there is none
};

// None without a scheme or host, or with control characters.
std::optional<Url> ParseUrl(std::string_view text);

} // namespace analytics
