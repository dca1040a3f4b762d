/*
 * Answers questions about the device and the application from the engine's platform. Apart from
 * the offset to UTC, which is kept, values are read anew at each call.
 */
#include "game/bridge/system_information.h"

#include "engine/engine.h"
#include "platform/platform.h"

#include <cmath>
#include <fmt/format.h>
#include <limits>

namespace {

// Needs a running engine, and so does whatever asks through it.
Platform& Machine() { return Engine::Get().platform; }

} // namespace

namespace Native::SystemInformation {

std::string GetLocale() { return Machine().device.locale; }

std::string GetDeviceInfo() {
	const Device& device = Machine().device;
	return fmt::format("{} {}|{}|{}|{}|{}x{}", device.systemName, device.systemVersion, device.model,
		device.locale, GetApplicationVersion(), device.screenWidth, device.screenHeight);
}

std::string GetDeviceUniqueIdentifier() { return Machine().device.installationId; }

std::string GetSystemVersion() { return Machine().device.systemVersion; }

std::string GetModel() { return Machine().device.model; }

std::string GetApplicationVersion() { return Machine().application.Info("CFBundleVersion"); }

int GetDeviceNumber() { return 0; }

std::string GetAppConfigURL() { return Machine().application.Setting("game.entry"); }

bool CheckDeviceGeneration() { return Machine().application.NumberSetting("device.low_end") != 0; }

double DiskFreeSpaces() {
	const double bytes = Machine().device.Measure().freeDisk;
	// A negative measure means that the free space is unknown. Otherwise bytes become megabytes of
	// 1,048,576: 524,288,000 bytes give 500.
	return bytes < 0 ? std::numeric_limits<double>::max()
					 : bytes / (1 << 20); // unknown must not stop a download
}

void OnApplicationIsReady() {}

} // namespace Native::SystemInformation

int DeviceTime::GetUtcOffsetHours() {
	// Worked out at the first call and kept until the program ends, so a later change of the time
	// zone is not seen. 7200 seconds give 2.
	static const int hours = int(std::lround(Machine().clock.UtcOffset() / 3600));
	return hours;
}
