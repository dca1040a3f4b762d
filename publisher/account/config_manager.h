#pragma once

#include "platform/plist.h"
#include "publisher/account/api_base.h"

#include <filesystem>
#include <functional>

namespace account {

// What the publisher's policy server allows. It is kept in a file and asked for again once a day.
class ConfigManager {
public:
	ConfigManager(Platform&, std::string appId);

	void RequestConfig(); // nothing is sent without a host
	void UpdateConfig();  // the same when the policy is out of date

	bool IsDataReportEnable() const;
	std::function<void(bool)> reportsAllowed; // told after every answer

	Plist::Map config;

private:
	void LoadLocalConfig();
	void SaveLocalConfig();
	void OnAnswer(const APIResponse&);

	Platform& platform;
	const std::string appId;
	const std::filesystem::path path;
	APIBase apiRequest;
};

} // namespace account
