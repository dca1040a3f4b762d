#include "publisher/account/config_manager.h"

#include "platform/kept_file.h"

namespace account {

namespace {

constexpr const char* reportKey = "DataReportEnable";
constexpr const char* savedAtKey = "ConfigTimeStamp";
constexpr const char* hoursKey = "ConfigTimeFrequency";

struct ServerKey {
	const char *server, *own;
	bool isText;
};
constexpr ServerKey serverKeys[] = {
	{"Common_ta_enable", reportKey, false},
	{"Common_frequency", hoursKey, false},
	{"Common_SSO", "CommonSSo", false},
	{"Common_SSO_LumraVersion", "CommonSSoLumraVersion", true},
	{"Common_SSO_LumraSchema", "CommonSSOLumraSchema", true},
};

double Number(const Plist::Map& config, const char* key) {
	const auto found = config.find(key);
	if (found == config.end()) return 0;
	if (const auto* flag = found->second.As<bool>()) return *flag;
	if (const auto* integer = found->second.As<std::int64_t>()) return double(*integer);
	const auto* real = found->second.As<double>();
	return real ? *real : 0;
}

Plist FromJson(const Json& value) {
	if (value.is_string()) return {value.get<std::string>()};
	if (value.is_number_integer()) return {value.get<std::int64_t>()};
	return {value.get<double>()};
}

} // namespace

ConfigManager::ConfigManager(Platform& platform, std::string appId)
	: config{{reportKey, {true}}, {"SafariEnable", {true}}, {"WebViewEnable", {true}}, {savedAtKey, {0.0}},
		  {hoursKey, {24.0}}, {"CommonSSo", {std::int64_t(1)}},
		  {"CommonSSoLumraVersion", {std::string("3.5.0")}},
		  {"CommonSSOLumraSchema", {std::string("newlumrasdk")}}},
	  platform(platform), appId(std::move(appId)), path(platform.folders.sdk / "KZSdkConfig.plist"),
	  apiRequest(platform, "GET", [this](const APIResponse& response) { OnAnswer(response); }) {
	LoadLocalConfig();
}

void ConfigManager::LoadLocalConfig() {
	const auto bytes = ReadKeptFile(path, 1 << 20);
	const auto stored = bytes ? ReadPlist(*bytes) : std::nullopt;
	if (const auto* map = stored ? stored->As<Plist::Map>() : nullptr) config = *map;
}

void ConfigManager::SaveLocalConfig() {
	config[savedAtKey] = {platform.clock.Now()};
	WriteKeptFile(path, WritePlist({config}), FileMode::Everyone);
}

bool ConfigManager::IsDataReportEnable() const { return Number(config, reportKey) != 0; }

void ConfigManager::UpdateConfig() {
	if (platform.clock.Now() - Number(config, savedAtKey) > Number(config, hoursKey) * 3600) RequestConfig();
}

void ConfigManager::RequestConfig() {
	const std::string url =
		AddressOf(platform.application, "openSdk.connect", "/zqconnectopen/openapi/policy_conf", "http");
	if (!url.empty()) apiRequest.OpenUrl(url, {.appId = appId}, {{"client_id", appId}});
}

void ConfigManager::OnAnswer(const APIResponse& response) {
	const Json& answer = response.jsonResponse;
	if (response.retCode != 0 || !answer.is_object()) return;
	const auto ret = answer.find("ret");
	if (ret != answer.end() && ret->is_number() && *ret != 0) return;

	bool isChanged = false;
	for (const ServerKey& key : serverKeys) {
		const auto value = answer.find(key.server);
		if (value == answer.end() || !(key.isText ? value->is_string() : value->is_number())) continue;
		config[key.own] = FromJson(*value);
		isChanged = true;
	}
	if (isChanged) SaveLocalConfig();
	if (reportsAllowed) reportsAllowed(IsDataReportEnable());
}

} // namespace account
