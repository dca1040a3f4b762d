/*
 * Joins the crash reporter to the core. The constructor registers the strategy's type, takes the
 * server's answers into reporter.strategy and lets the core ask whether the last run crashed.
 * While enabled, the module captures crashes and renews the reporter's context at intervals and on
 * leaving. UploadHistory sends the user info first, then either unsent crashes or, if needed, a
 * question for a strategy.
 */
#include "publisher/analytics/crash_module.h"

#include "publisher/analytics/analytics.h"

namespace analytics {

namespace {

constexpr int userInfoCommand = 110;
constexpr double contextInterval = 60; // seconds

struct UserInfo {
	std::string guid, program, imei, hardwareAddress;
	std::map<std::string, Bytes> values;

	void Fields(auto& field) {
		field(0, guid);
		field(1, program);
		field(2, imei);
		field(3, hardwareAddress);
		field(4, values);
	}
};

} // namespace

CrashModule::CrashModule(Analytics& analytics)
	: Module(analytics, CrashModuleKey), reporter(analytics, uploadUrl) {
	uploadUrl = analytics.settings.url;
	analytics.store.Register<CrashStrategy>(CrashStrategyType);
	analytics.strategies.On(CrashAnswer, [this](ByteView body) {
		this->analytics.store.Replace(
			reporter.strategy, std::make_shared<CrashStrategy>(FromTlv<CrashStrategy>(body)));
	});
	// Replaces the core's default, which says no; Start uses it to skip the query's delay.
	analytics.didLastRunCrash = [this] { return reporter.IsLastCloseByCrash(); };
	left = analytics.left.Connect([this] {
		if (IsEnabled()) reporter.UpdateContext();
	});
}

void CrashModule::OnEnable() {
	// A strategy already in memory stays, so switching off and on again doesn't fall back to the
	// stored one.
	if (!reporter.strategy) reporter.strategy = analytics.store.FindOnly<CrashStrategy>(CrashStrategyType);
	analytics.platform.crash.Install();
	reporter.TakeLastCrash();
	reporter.UpdateContext();
	contextRefresh = analytics.loop.Every(contextInterval, [this] { reporter.UpdateContext(); });
}

void CrashModule::OnDisable() {
	contextRefresh = {};
	analytics.platform.crash.Uninstall();
}

void CrashModule::UploadHistory() {
	// The flag is set only on delivery, so a failed attempt is repeated at the next call.
	if (!isUserInfoSent) SendUserInfo();
	if (reporter.crashes.HasUnsent())
		reporter.UploadCrashes();
	else if (NeedsStrategy())
		analytics.strategies.Ask(StrategyQuery::Crashes, uploadUrl);
}

void CrashModule::SendUserInfo() {
	const auto facts = analytics.model.facts.Get();
	// openUdid stands in while no guid is known; imei isn't set and goes out empty.
	UserInfo info{.guid = facts->guid.empty() ? facts->openUdid : facts->guid,
		.program = facts->executable,
		.hardwareAddress = facts->hardwareAddress};
	// Without a crash in the last run the map stays empty.
	if (reporter.IsLastCloseByCrash()) {
		const auto add = [&](const char* key, int value) {
			info.values[key] = ToBytes(std::to_string(value));
		};
		const CrashStore& crashes = reporter.crashes;
		add("CrashCount", crashes.Count(CrashCounter::Crashes));
		add("UploadSucessCount", crashes.Count(CrashCounter::Uploaded));
		add("HandlerCount", crashes.Count(CrashCounter::HandlerCrashes));
		add("HandlerFailCount", crashes.Count(CrashCounter::HandlerFailures));
		add("UploadTimes", crashes.Count(CrashCounter::Uploads));
		add("UploadSuccessTimes", crashes.Count(CrashCounter::SuccessfulUploads));
		add("StartCount", facts->startCount);
	}
	analytics.transport.Send({
		.request = analytics.model.Package(userInfoCommand, ToTlv(info)),
		.onEnd = [this](Outcome outcome,
					 const ResponsePackage&) { isUserInfoSent |= outcome == Outcome::Delivered; },
	});
}

} // namespace analytics
