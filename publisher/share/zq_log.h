#pragma once

#include "platform/platform.h"

#include <source_location>
#include <string_view>

namespace share {

// Tells on the console and in "ZQApi.log" why something could not be shared. Never pass tokens or accounts.
class ZQApiLog {
public:
	explicit ZQApiLog(const Platform& platform) : platform(platform) {}
	void Write(std::string_view text, std::source_location where = std::source_location::current());

private:
	bool Begin();

	const Platform& platform;
	bool hasBegun = false;
};

} // namespace share
