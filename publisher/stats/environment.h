#pragma once

#include "platform/platform.h"

#include <string>

namespace stats {

// What the events tell about the device and the game; it doesn't change while they run.
struct Environment {
	explicit Environment(Platform& platform);

	std::string platform, osVersion, language, resolution, deviceId, hardwareAddress, timeZone, appVersion,
		model;
	std::string advertisingId, vendorId; // empty on systems that have none
};

// "WIFI" or "CellNetwork"; empty without a network.
std::string ConnectionName(const Network& network);

// 1.10 is newer than 1.9.
bool IsOlder(std::string_view version, std::string_view than);

} // namespace stats
