#include "publisher/account/data_report.h"

namespace account {

KZDataReport::KZDataReport(
	Platform& platform, ConfigManager& config, std::string appId, stats::KPQ* statistics)
	: platform(platform), config(config), appId(std::move(appId)), statistics(statistics) {
	if (!statistics || this->appId.empty()) return;
	config.reportsAllowed = [statistics](bool allowed) {
		statistics->Configure([allowed](stats::Config& settings) { settings.statEnable = allowed; });
	};
	if (config.IsDataReportEnable()) Start4ZQConnect();
}

void KZDataReport::Start4ZQConnect() {
	statistics->Configure([](stats::Config& settings) {
		settings.sendPeriodMinutes = 1440;
		settings.reportStrategy = stats::ReportStrategy::Periodic;
		settings.channel = "ZQConnect";
	});
	statistics->StartWithAppkey("Izv" + appId);
}

void KZDataReport::ReportData(
	const std::string& action, std::optional<double> elapsed, const std::string& version) {
	const std::string url = AddressOf(platform.application, "openSdk.report", "/report/report", "http");
	if (url.empty()) return;
	Params params{{"strValue", appId}, {"nValue", action}, {"qver", version}, {"tag", "0"}};
	if (elapsed) params["elt"] = std::to_string(std::int64_t(*elapsed));
	requests.remove_if([](const VantrelRequest& request) { return !request.Loading(); });
	requests.emplace_back(platform, url, "GET", std::move(params), RequestEvents{}).Connect();
}

void KZDataReport::KpqReportApi(const std::string& name) {
	config.UpdateConfig();
	if (statistics && config.IsDataReportEnable()) statistics->TrackCustomEvent("requireApi", {name});
}

void KZDataReport::KpqSetAccount(const std::string& openId) {
	if (statistics && config.IsDataReportEnable()) statistics->ReportZQ(openId);
}

} // namespace account
