/*
 * Puts the machine into words by looking its model identifier up in a table of prefixes, which
 * gives a family, and then taking that family's fixed hardware phrases. These are joined with what
 * the system reports at the moment of the call, such as cores, memory and cache sizes. Nothing is
 * kept between calls, so each description does its own lookup.
 */
#include "publisher/share/device_info.h"

#include <algorithm>
#include <charconv>
#include <fmt/format.h>
#include <string_view>
#include <thread>
#include <unistd.h>

namespace share {

namespace {

using enum DeviceFamily;

struct Model {
	std::string_view prefix;
	DeviceFamily family;
	std::string_view name; // none for the newest
};
constexpr Model models[] = {
	{"iPhone1,1", iPhone2G, "iPhone(WiFi,GSM)"},
	{"iPhone1,2", iPhone3G, "iPhone 3G(WiFi,GSM,WCDMA)"},
	{"iPhone2,1", iPhone3GS, "iPhone 3GS(WiFi,GSM,WCDMA)"},
	{"iPhone3,1", iPhone4, "iPhone 4(WiFi,GSM,WCDMA)"},
	{"iPhone3,2", iPhone4, "iPhone 4 Proto(WiFi,GSM,WCDMA,CDMA2000)"},
	{"iPhone3,3", iPhone4, "iPhone 4(WiFi,GSM,WCDMA,CDMA2000)"},
	{"iPhone4,1", iPhone4S, "iPhone 4S(WiFi,GSM,WCDMA,CDMA2000)"},
	{"iPhone5,1", iPhone5, "iPhone 5(WiFi,GSM,WCDMA,LTE)"},
	{"iPhone5,2", iPhone5, "iPhone 5(WiFi,GSM,WCDMA,CDMA2000,LTE)"},
	{"iPod1,1", iPodTouch1, "iPod Touch 1th(WiFi)"},
	{"iPod2,1", iPodTouch2, "iPod Touch 2th(WiFi)"},
	{"iPod3,1", iPodTouch3, "iPod Touch 3th(WiFi)"},
	{"iPod4,1", iPodTouch4, "iPod Touch 4th(WiFi)"},
	{"iPod5,1", iPodTouch5, "iPod Touch 5th(WiFi)"},
	{"iPad1,1", iPad1, "iPad(WiFi)"},
	{"iPad1,2", iPad1, "iPad(WiFi,GSM,WCDMA)"},
	{"iPad2,1", iPad2, "iPad 2(WiFi)"},
	{"iPad2,2", iPad2, "iPad 2(WiFi,GSM,WCDMA)"},
	{"iPad2,3", iPad2, "iPad 2(WiFi,CDMA2000)"},
	{"iPad2,4", iPad2, "iPad 2"},
	{"iPad2,5", iPadMini, "iPad Mini(WiFi)"},
	{"iPad2,6", iPadMini, "iPad Mini"},
	{"iPad2,7", iPadMini, "iPad Mini(GSM,CDMA2000)"},
	{"iPad3,1", iPad3, "new iPad(WiFi)"},
	{"iPad3,2", iPad3, "new iPad(WiFi,GSM,WCDMA,LTE)"},
	{"iPad3,3", iPad3, "new iPad(WiFi,GSM,WCDMA,CDMA2000,LTE)"},
	{"iPad3,4", iPad4, ""},
	{"iPad3,5", iPad4, ""},
	{"iPad3,6", iPad4, ""},
};

struct Hardware {
	std::string_view processor, memory, bus;
};
constexpr Hardware arm6 = {"clock:412MHz(max:620MHz),ARMV6", "clock:133MHz,LPDDR,16bit",
					   "32bit-wide clock:103MHz"},
				   arm7 = {"clock:600MHz(max:833MHz),ARMV7", "clock:200MHz,LPDDR,32bit",
					   "32bit-wide clock:100MHz"},
				   a4 = {"clock:800MHz(max:1GHz),ARMV7,A4", "clock:200MHz,LPDDR,2*32bit",
					   "64bit-wide clock:100MHz"},
				   a5 = {"clock:800MHz(max:1GHz),ARMV7,A5", "clock:400MHz,LPDDR2,2*32bit",
					   "64bit-wide clock:200MHz"};

// The views point into string literals, so a result may be copied and kept freely.
Hardware HardwareOf(DeviceFamily family) {
	switch (family) {
	case iPhone2G:
	case iPhone3G:
	case iPodTouch1:
	case iPodTouch2: return arm6;
	case iPhone3GS:
	case iPodTouch3: return arm7;
	case iPhone4:
	case iPodTouch4: return a4;
	case iPhone4S:
	case iPodTouch5: return a5;
	case iPhone5:
		return {"clock:1.3GHz(max:1.3GHz),ARMV7s,A6", "clock:533MHz,LPDDR2,2*32bit", "64bit-wide clock:?MHz"};
	// Only the processor's clock differs from the shared a4 phrases; memory and bus are the same.
	case iPad1: return {"clock:1GHz(max:1GHz),ARMV7,A4", a4.memory, a4.bus};
	case iPad2: return {"clock:1GHz(max:1GHz),ARMV7,A5", a5.memory, "64bit-wide clock:250MHz"};
	case iPad3:
		return {"clock:1GHz(max:1GHz),ARMV7,A5X", "clock:400MHz,LPDDR2,4*32bit", "64bit-wide clock:250MHz"};
	// Families without phrases get three empty views. DCPU then ends after the measured part, as
	// in "2core ".
	case iPad4:
	case iPadMini:
	case Unknown: break;
	}
	return {};
}

const Model* ModelOf(const Device& device) {
	// The first match wins, so a prefix that begins another one would have to stand after it. The
	// comma keeps "iPad11,1" from matching "iPad1,1".
	const auto known = std::ranges::find_if(
		models, [&](const Model& model) { return device.model.starts_with(model.prefix); });
	return known == std::end(models) ? nullptr : known;
}

} // namespace

double SystemVersion(const Device& device) {
	double version = 0;
	const std::string& text = device.systemVersion;
	// Reading stops at the second dot. A text that doesn't start with a number leaves 0, which
	// IsiOS7plus takes for an old system.
	std::from_chars(text.data(), text.data() + text.size(), version);
	return version;
}

DeviceFamily DeviceInfo::Family() const {
	const Model* model = ModelOf(device);
	return model ? model->family : Unknown;
}

std::string DeviceInfo::DModel() const {
	const Model* model = ModelOf(device);
	// A model missing from the table and one with an empty name read alike, but the identifier
	// that follows tells them apart: "unknown<iPad3,4>".
	const std::string_view name = model && !model->name.empty() ? model->name : "unknown";
	return fmt::format("{}<{}>", name, device.model);
}

std::string DeviceInfo::DSystem() const { return device.systemName + " " + device.systemVersion; }

std::string DeviceInfo::DCPU() const {
	// The standard lets hardware_concurrency return 0 when the count can't be found out, so
	// "0core" is a possible text.
	return fmt::format("{}core {}", std::thread::hardware_concurrency(), HardwareOf(Family()).processor);
}

std::string DeviceInfo::DMemory() const {
	// Measured once, so that both figures belong to the same moment.
	const DeviceUsage usage = device.Measure();
	// Negative figures become 0 before the shift, which divides by 1048576: 1073741824 bytes give
	// 1024.
	const auto megabytes = [](double bytes) { return std::int64_t(std::max(bytes, 0.0)) >> 20; };
	return fmt::format("{}M(user:{}M) {}", megabytes(usage.memory), megabytes(usage.freeMemory),
		HardwareOf(Family()).memory);
}

std::string DeviceInfo::DBus() const { return std::string(HardwareOf(Family()).bus); }

std::string DeviceInfo::DCache() const {
	// sysconf answers -1 for what it doesn't know, which is shown as 0. The sizes below are
	// shifted to kilobytes, 32768 to 32, while the line size stays in bytes.
	const auto size = [](int name) { return std::max(::sysconf(name), 0L); };
	return fmt::format("line:{} L1(I):{}K L1(D):{}K L2:{}K", size(_SC_LEVEL1_DCACHE_LINESIZE),
		size(_SC_LEVEL1_ICACHE_SIZE) >> 10, size(_SC_LEVEL1_DCACHE_SIZE) >> 10,
		size(_SC_LEVEL2_CACHE_SIZE) >> 10);
}

} // namespace share
