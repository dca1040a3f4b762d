/*
 * Turns the host's calls into work for the core and its modules. Settings that belong to the SDK's
 * thread are posted there, while facts and the modules' wishes change at once on the caller's.
 * Enable picks the work type, and later calls depend on it: notifiers and package sizes are
 * accepted only when the host uploads, the confirmer only when the SDK does. Speed tests go
 * through a parser before the speed module gets them.
 */
#include "publisher/analytics/analytics_interface.h"

#include "platform/log.h"

namespace analytics {

void AnalyticsInterface::SetSynchServerTimerDelay(int seconds) {
	core.Post([this, seconds] {
		if (seconds >= 0) core.options.firstQueryDelay = seconds;
	});
}

void AnalyticsInterface::EnableModuleFunctionBeforeServerStrategy(bool enable) {
	core.Post([this, enable] { core.options.enableBeforeAnswer = enable; });
}

void AnalyticsInterface::EnableNetFlowRecord(bool enable) {
	core.Post([this, enable] { traffic.isOn = enable; });
}

void AnalyticsInterface::SetAnalyticsServer(std::string url) {
	core.Post([this, url = std::move(url)] { core.options.testUrl = url; });
}

bool AnalyticsInterface::Enable(
	WorkType type, std::string userId, std::string gatewayIp, std::vector<Module*> modules) {
	// A second call must not touch isWanted; should two threads pass here together, core.Enable
	// still lets only one start.
	if (core.IsEnabled()) return false;
	// Set before the core starts, whose thread may look at the modules at once.
	for (Module* module : modules) module->isWanted = true;
	return core.Enable(type, std::move(userId), std::move(gatewayIp), std::move(modules));
}

bool AnalyticsInterface::EnableAnalytics(std::string userId, std::string gatewayIp) {
	return Enable(WorkType::Uploads, std::move(userId), std::move(gatewayIp), {&crashes, &events, &speed});
}

bool AnalyticsInterface::EnableAnalyticsWithoutNetwork(std::string userId, std::string gatewayIp) {
	return Enable(WorkType::HostUploads, std::move(userId), std::move(gatewayIp), {&crashes, &events});
}

bool AnalyticsInterface::Switch(Module& module, bool enable) {
	if (!core.IsEnabled()) {
		Log("Analytics must be enabled before its modules");
		return false;
	}
	// The exchange stores the wish and gives back the old one, so a repeated call posts nothing.
	if (module.isWanted.exchange(enable) == enable) return false;
	core.Post([&module] { module.CheckAndEnable(); });
	return true;
}

void AnalyticsInterface::SetDBPath(
	std::filesystem::path folder, std::function<void(std::optional<Error>)> done) {
	core.Post([this, folder = std::move(folder), done = std::move(done)] {
		const auto error = core.store.MoveTo(folder);
		if (done) core.platform.loop.Post([done, error] { done(error); });
	});
}

void AnalyticsInterface::Set(std::string Facts::*fact, std::string value, const char* otherwise) {
	// An empty user id becomes 10000 by way of SetUserId, but an empty contact has no substitute
	// and leaves the fact as it was.
	if (value.empty()) value = otherwise;
	if (value.empty()) return;
	core.model.facts.Update([&](Facts& facts) { facts.*fact = std::move(value); });
	// The reporter is used on the SDK's thread, so its context follows a little later than the
	// fact.
	core.Post([this] {
		if (crashes.IsEnabled()) crashes.reporter.UpdateContext();
	});
}

void AnalyticsInterface::SetBundleId(const std::string& id) {
	// SetAppKey writes the same appId, so the later call of the two wins.
	Set(&Facts::appId, id);
	Set(&Facts::bundleId, id);
}

Action AnalyticsInterface::Named(const char* name, Action action) {
	// Replaces whatever name the caller had put into the action.
	action.name = name;
	return action;
}

void AnalyticsInterface::SetRealTimeEventUploadDuration(int minutes) {
	// 10 minutes become 600 seconds; 0 and 11 are ignored.
	if (minutes >= 1 && minutes <= 10) events.realTime.SetHostInterval(minutes * 60);
}

bool AnalyticsInterface::RegisterMixDataUploadNotifier(Fn reachMaxsize) {
	// Refused before the start too, as the work type is still None then.
	if (!IsHostUploading()) return false;
	core.Post([this, notify = std::move(reachMaxsize)] { core.uploader.notifyHost = notify; });
	return true;
}

bool AnalyticsInterface::RegisterRealTimeEventDataUploadNotifier(Fn reachMaxsize) {
	if (!IsHostUploading()) return false;
	core.Post([this, notify = std::move(reachMaxsize)] { events.realTime.notifyHost = notify; });
	return true;
}

bool AnalyticsInterface::SetStrategyForMaxPkgSize(int packageSize, int storeLimit) {
	if (!IsHostUploading()) return false;
	core.Post([this, packageSize, storeLimit] {
		core.uploader.SetPackageSize(packageSize);
		core.buffer.SetStoreLimit(storeLimit);
	});
	return true;
}

void AnalyticsInterface::SetCleanBeforeMixUpload(bool clean) {
	core.Post([this, clean] { core.uploader.isCleanFirst = clean; });
}

bool AnalyticsInterface::RegisterUploadConfirmer(std::function<bool()> confirmUpload) {
	if (core.GetWorkType() != WorkType::Uploads) return false;
	core.Post([this, confirm = std::move(confirmUpload)] { core.options.confirmUpload = confirm; });
	return true;
}

bool AnalyticsInterface::Test(
	const std::vector<std::string>& texts, std::optional<SpeedTarget> (*parse)(const std::string&)) {
	std::vector<SpeedTarget> targets;
	for (const std::string& text : texts) {
		// Unreadable texts are logged and skipped; one good text among three is enough for true.
		if (auto target = parse(text))
			targets.push_back(std::move(*target));
		else
			Log("This can't be tested for speed: " + text);
	}
	if (targets.empty()) return false;
	speed.Test(std::move(targets));
	return true;
}

bool AnalyticsInterface::TestSpeedIp(const std::vector<std::string>& addresses) {
	return Test(addresses, ParseIpTarget);
}

bool AnalyticsInterface::TestSpeedDomain(const std::vector<std::string>& urls) {
	// Accepts any text, so here only an empty list gives false.
	return Test(urls, [](const std::string& url) -> std::optional<SpeedTarget> { return DomainTarget{url}; });
}

bool AnalyticsInterface::TestSpeedHost(const std::vector<std::string>& pages) {
	return Test(pages, ParseHostTarget);
}

void AnalyticsInterface::SetDayMaxSpeedTrackCount(int runs) {
	if (runs >= 0) speed.SetDayLimit(runs);
}

} // namespace analytics
