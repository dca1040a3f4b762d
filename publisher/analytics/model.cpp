#include "publisher/analytics/model.h"

#include "platform/text.h"

#include <cstdlib>
#include <fmt/format.h>
#include <sys/utsname.h>

namespace analytics {

namespace {

constexpr const char* versionHashKey = "ana_ver_hash";
constexpr const char* usedBeforeKey = "znw_not_first_usage";
constexpr const char* startCountKey = "ana_start_count";
constexpr const char* versionStartCountKey = "ana_ver_start";

std::string NetworkName(const Network& network) {
	switch (network.Kind()) {
	case NetworkKind::None: return "unknown";
	case NetworkKind::Cellular: return "unkown;3G"; // as servers know a carrier without a name
	case NetworkKind::WiFi: return "WiFi";
	}
	return {};
}

std::string Resolution(const Device& device) {
	return fmt::format("{}*{}", device.screenWidth, device.screenHeight);
}

std::string ProcessorType() {
	utsname system{};
	return uname(&system) == 0 ? system.machine : "";
}

std::int64_t DiskGiB(Device& device) { return std::int64_t(device.Measure().disk / (1 << 30)); }

std::int32_t VersionHash(const Application& application) {
	std::uint32_t hash = Hash32(sdkVersion);
	for (const char* key : {"CFBundleVersion", "com.vantrel.klx.uuid"}) {
		if (const std::string text = application.Info(key); !text.empty()) hash += Hash32(text);
	}
	return std::int32_t(hash);
}

} // namespace

Model::Model(Platform& platform)
	: systemVersion(std::strtof(platform.device.systemVersion.c_str(), nullptr)),
	  versionHash(VersionHash(platform.application)),
	  isVersionChanged(platform.sdkPreferences.Number(versionHashKey) != versionHash), platform(platform) {
	const Application& application = platform.application;
	Device& device = platform.device;
	Facts known;
	known.bundleId = application.Info("CFBundleIdentifier");
	known.appId = application.Info("APPKEY_KESTRO");
	if (known.appId.empty()) known.appId = known.bundleId;
	known.appVersion = application.Info("CFBundleVersion");
	known.build = application.Info("com.vantrel.klx.uuid");
	known.channel = application.Info("CHANNEL_KESTRO");
	known.executable = Utf16Prefix(application.Info("CFBundleExecutable"), 16);

	known.osVersion = device.systemVersion;
	known.model = device.model;
	const bool isComplete =
		!device.model.empty() && !device.systemName.empty() && !device.systemVersion.empty();
	known.hardwareOs = isComplete
						   ? fmt::format("{};{}{}", device.model, device.systemName, device.systemVersion)
						   : "unknown";
	known.deviceName = device.name;
	known.resolution = Resolution(device);
	known.country = device.country;
	known.language = device.language;
	known.openUdid = device.installationId;
	if (systemVersion < 7) known.hardwareAddress = device.hardwareAddress;
	if (systemVersion >= 6) {
		known.vendorId = device.vendorId;
		known.advertisingId = device.advertisingId;
	}
	known.networkName = NetworkName(platform.network);
	known.isNew = !platform.sdkPreferences.Flag(usedBeforeKey);
	known.isNewVersion = isVersionChanged;
	facts.Set(std::move(known));
}

void Model::CountStart() {
	Preferences& store = platform.sdkPreferences;
	const auto next = [&](const char* key, bool goesOn) {
		const int count = (goesOn ? int(store.Number(key)) : 0) + 1;
		store.SetNumber(key, count);
		return count;
	};
	next(startCountKey, store.Has(versionHashKey));
	const int ofVersion = next(versionStartCountKey, !isVersionChanged);
	store.SetNumber(versionHashKey, versionHash);
	store.Save();
	const std::int64_t disk = DiskGiB(platform.device);
	facts.Update([&](Facts& known) {
		known.startCount = ofVersion;
		known.diskGiB = disk;
	});
}

void Model::ForgetNews() {
	facts.Update([](Facts& known) { known.isNew = known.isNewVersion = false; });
	platform.sdkPreferences.SetFlag(usedBeforeKey, true);
	platform.sdkPreferences.Save();
}

void Model::RefreshNetworkName() {
	std::string name = NetworkName(platform.network);
	facts.Update([&](Facts& known) { known.networkName = std::move(name); });
}

std::int64_t Model::ServerTime(double seconds) const {
	return std::int64_t((seconds + double(facts->serverTimeDelta.value_or(0))) * 1000);
}

RequestPackage Model::Package(int command, Bytes body) const {
	const auto known = facts.Get();
	return {
		.productId = known->appId,
		.productVersion = known->appVersion,
		.sdkId = sdkId,
		.sdkVersion = sdkVersion,
		.command = command,
		.body = std::move(body),
		.hardwareOs = known->hardwareOs,
		.userId = known->userId,
		.build = known->build,
		.hostAppId = known->hostAppId,
		.bundleId = known->bundleId,
	};
}

std::string TextOf(const Param& param) {
	return std::visit([](const auto& value) { return fmt::format("{}", value); }, param);
}

Params CreateAppLaunchEventParam(Platform& platform, std::string_view identifier) {
	Device& device = platform.device;
	Params params{{"A9", "Apple"}, {"A14", DiskGiB(device)},
		{"A15", std::int64_t(device.Measure().memory / (1 << 20))}};
	const auto add = [&](const char* key, std::string text) {
		if (!text.empty()) params[key] = std::move(text);
	};
	std::string address = Upper(device.hardwareAddress);
	for (std::size_t place = 2; place < address.size(); place += 3) address.insert(place, ":");
	add("A6", address);
	add("A8", std::string(identifier));
	add("A10", device.model);
	add("A16", ProcessorType());
	add("A17", Resolution(device));
	add("A19", NetworkName(platform.network));
	add("A23", platform.application.Info("CHANNEL_KESTRO"));
	add("A24", platform.application.Info("CFBundleVersion"));
	return params;
}

} // namespace analytics
