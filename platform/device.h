#pragma once

#include <cstdint>
#include <string>

// What changes while the game runs. Unknown is -1.
struct DeviceUsage {
	double memory = -1, freeMemory = -1; // bytes
	double disk = -1, freeDisk = -1;     // bytes of the volume that holds the game's data
	double processor = -1;               // percent, since the last measure
	double battery = -100;               // percent
};

// What the machine says about itself. Real addresses and serial numbers are never read: the identifiers are
// random, made at the first start, and outlive every wipe.
class Device {
public:
	virtual ~Device() = default;
	virtual DeviceUsage Measure() = 0;

	std::string systemName = "iPhone OS", systemVersion = "7.1";
	std::string model, name;                         // "x86_64", host name
	std::string locale, language, country, timeZone; // "en_GB", "en", "GB", "Europe/London"
	int screenWidth = 0, screenHeight = 0;           // pixels; the engine sets them when its window opens
	std::string installationId, vendorId, advertisingId, hardwareAddress;
};
