#pragma once

#include "platform/device.h"

#include <string>

namespace share {

double SystemVersion(const Device&); // 7.1 for "7.1.2"

// From then on the messenger apps share one board and log players in without it.
inline bool IsiOS7plus(const Device& device) { return SystemVersion(device) > 6.9; }

enum class DeviceFamily {
	Unknown,
	iPhone2G,
	iPhone3G,
	iPhone3GS,
	iPhone4,
	iPhone4S,
	iPhone5,
	iPodTouch1,
	iPodTouch2,
	iPodTouch3,
	iPodTouch4,
	iPodTouch5,
	iPad1,
	iPad2,
	iPad3,
	iPad4,
	iPadMini,
};

// The machine in words. What isn't known of its model is left out.
class DeviceInfo {
public:
	explicit DeviceInfo(Device& device) : device(device) {}

	DeviceFamily Family() const;
	std::string DModel() const;  // "iPad Mini(WiFi)<iPad2,5>"
	std::string DSystem() const; // "iPhone OS 7.1"
	std::string DCPU() const;
	std::string DMemory() const;
	std::string DBus() const;
	std::string DCache() const;
	bool Is568hScreen() const { return device.screenHeight == 568; }

private:
	Device& device;
};

} // namespace share
