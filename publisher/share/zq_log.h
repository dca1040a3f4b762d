#pragma once

#include "platform/platform.h"

#include <string_view>

namespace share {

// Tells on the console and in "ZQApi.log" why something could not be shared. Never pass tokens or accounts.
class ZQApiLog {
public:
	explicit ZQApiLog(const Platform& platform) : platform(platform) {}
	void Write(std::string_view text, const char* file = __builtin_FILE(), int line = __builtin_LINE());

private:
	bool Begin();

	const Platform& platform;
	bool hasBegun = false;
};

} // namespace share
