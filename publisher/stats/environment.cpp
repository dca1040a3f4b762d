#include "publisher/stats/environment.h"

#include "platform/text.h"

#include <charconv>
#include <fmt/format.h>

namespace stats {

namespace {

constexpr const char* firstWithIdentifiers = "6.0"; // system version

std::string VersionOf(const Application& application) {
	for (const char* key : {"CFBundleShortVersionString", "CFBundleVersion"}) {
		if (std::string version = application.Info(key); !version.empty()) return version;
	}
	return "unknown";
}

// "02:00:0A:..." of "02000a...".
std::string WithColons(std::string_view digits) {
	std::string text;
	for (std::size_t i = 0; i < digits.size(); i += 2) {
		if (i > 0) text += ':';
		text += Upper(digits.substr(i, 2));
	}
	return text;
}

// The number before the first dot, which is taken away.
int TakeNumber(std::string_view& version) {
	int number = 0;
	std::from_chars(version.data(), version.data() + version.size(), number);
	version.remove_prefix(std::min(version.find('.'), version.size() - 1) + 1);
	return number;
}

} // namespace

Environment::Environment(Platform& machine)
	: platform(machine.device.systemName), osVersion(machine.device.systemVersion),
	  language(machine.device.language),
	  resolution(fmt::format("{}x{}", machine.device.screenWidth, machine.device.screenHeight)),
	  deviceId(machine.device.installationId), hardwareAddress(WithColons(machine.device.hardwareAddress)),
	  timeZone(machine.device.timeZone), appVersion(VersionOf(machine.application)),
	  model(machine.device.model) {
	if (IsOlder(osVersion, firstWithIdentifiers)) return;
	advertisingId = machine.device.advertisingId;
	vendorId = machine.device.vendorId;
}

std::string ConnectionName(const Network& network) {
	switch (network.Kind()) {
	case NetworkKind::WiFi: return "WIFI";
	case NetworkKind::Cellular: return "CellNetwork";
	case NetworkKind::None: break;
	}
	return {};
}

bool IsOlder(std::string_view version, std::string_view than) {
	while (!version.empty() || !than.empty()) {
		const int own = version.empty() ? 0 : TakeNumber(version),
				  other = than.empty() ? 0 : TakeNumber(than);
		if (own != other) return own < other;
	}
	return false;
}

} // namespace stats
