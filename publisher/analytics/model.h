#pragma once

#include "platform/platform.h"
#include "platform/shared.h"
#include "publisher/analytics/packet.h"

#include <map>
#include <string>
#include <string_view>
#include <variant>

namespace analytics {

// What an event tells besides its name.
using Param = std::variant<std::int64_t, double, std::string>;
using Params = std::map<std::string, Param, std::less<>>;
std::string TextOf(const Param& param);

inline constexpr const char* sdkId = "vantrel.mzq.analytics";
inline constexpr const char* sdkVersion = "1.6.2";

// Empty texts are unknown.
struct Facts {
	// The application.
	std::string appId, appVersion, build, bundleId, channel, executable;
	std::string hostAppId; // as the host calls it

	// The user, as the host knows him.
	std::string userId = "10000", guid, contact, gameAppId, userDefinedId, deviceId;

	// The device.
	std::string hardwareOs, osVersion, model, deviceName, resolution, country, language;
	std::string openUdid, vendorId, advertisingId, hardwareAddress;
	std::int64_t diskGiB = 0;

	// The network.
	std::string networkName;
	std::string gatewayIp = "unknown"; // the device's address as the server sees it

	bool isNew = false, isNewVersion = false;    // until the launch was reported
	int startCount = 0;                          // of this version
	std::optional<std::int64_t> serverTimeDelta; // seconds by which the server is ahead
};

// How long the application is used.
struct UseTimes {
	std::int64_t started = 0, minimised = 0, resumed = 0, lastRecorded = 0; // milliseconds since 1970
	std::int64_t inBackground = 0, inForeground = 0;                        // milliseconds

	void Fields(auto& field) {
		field(0, started);
		field(1, minimised);
		field(2, resumed);
		field(3, lastRecorded);
		field(4, inBackground);
		field(5, inForeground);
	}
};

// What reports say about application, device and user. Any thread may read and change the facts.
class Model {
public:
	explicit Model(Platform& platform);

	Shared<Facts> facts;
	const float systemVersion;
	const std::int32_t versionHash;
	const bool isVersionChanged; // since the previous start

	void CountStart();         // waits for the disk
	void ForgetNews();         // the same; the launch was reported
	void RefreshNetworkName(); // "WiFi", "unknown" or carrier and generation

	std::int64_t ServerTime(double seconds) const; // in milliseconds, corrected
	RequestPackage Package(int command, Bytes body = {}) const;

private:
	Platform& platform;
};

// What the host adds to its own reports of a launch or login.
Params CreateAppLaunchEventParam(Platform& platform, std::string_view identifier);

} // namespace analytics
