#pragma once

#include "publisher/account/config_manager.h"
#include "publisher/stats/kpq.h"

#include <list>
#include <optional>
#include <string>

namespace account {

// How the open SDK is used: single reports that are sent and forgotten, and events for the publisher's
// statistics where the host runs them and the policy allows it.
class KZDataReport {
public:
	KZDataReport(Platform&, ConfigManager&, std::string appId, stats::KPQ* statistics);

	// Nothing is sent without a host. The time is in seconds, the version that of who reports.
	void ReportData(const std::string& action, std::optional<double> elapsed = {},
		const std::string& version = "ios.SDK.1.5");

	void KpqReportApi(const std::string& name);
	void KpqSetAccount(const std::string& openId);

private:
	void Start4ZQConnect();

	Platform& platform;
	ConfigManager& config;
	const std::string appId;
	stats::KPQ* const statistics;
	std::list<VantrelRequest> requests;
};

} // namespace account
