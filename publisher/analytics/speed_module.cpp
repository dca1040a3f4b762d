/*
 * Runs speed tests on worker threads and brings their results back to the SDK's thread. Targets
 * come from the server's strategy answer, which is also kept in the store, or from the host
 * through Test. Both go through Start, which hands over each result as soon as it is there.
 * OnResult puts it into the record buffer, then reports the traffic of a server's run or records
 * an event for the host.
 */
#include "publisher/analytics/speed_module.h"

#include "platform/log.h"
#include "publisher/analytics/analytics.h"

#include <fmt/format.h>

namespace analytics {

namespace {

constexpr int mostOperations = 5;
constexpr std::size_t mostTests = 100; // in one run
constexpr const char* dayKey = "AnaSpeedTrackCountDayKey";
constexpr const char* countKey = "AnaSpeedTrackCountDayVal";

} // namespace

SpeedModule::SpeedModule(Analytics& analytics, EventModule& events)
	: Module(analytics, SpeedModuleKey), events(events),
	  test(std::make_shared<SpeedTest>(analytics.platform.network, analytics.platform.clock)),
	  operations(analytics.platform.workers, mostOperations) {
	// The store refuses to save types that aren't registered and skips them when it reads, so this
	// comes before any use of them.
	analytics.store.Register<IpResult>(IpResultType);
	analytics.store.Register<PageResult>(DomainResultType);
	analytics.store.Register<PageResult>(HostResultType);
	analytics.store.Register<SpeedTargets>(SpeedTargetsType);
	analytics.strategies.On(SpeedAnswer, [this](ByteView body) {
		this->analytics.store.Replace(targets, std::make_shared<SpeedTargets>(FromTlv<SpeedTargets>(body)));
	});
}

// Ends the test under way. Workers share ownership of the test, so the flag they look at outlives
// the module.
SpeedModule::~SpeedModule() { test->isCancelled = true; }

void SpeedModule::OnEnable() {
	if (!targets) targets = analytics.store.FindOnly<SpeedTargets>(SpeedTargetsType);
}

void SpeedModule::UploadHistory() {
	if (analytics.uploader.WantsUploadAtStart())
		analytics.uploader.Upload();
	else if (NeedsStrategy() && !analytics.strategies.CanAskForAll()) // else the event module asks
		analytics.strategies.Ask(StrategyQuery::Speed, uploadUrl);
}

// The count belongs to the day kept beside it. On another day it reads as 0, so nothing has to
// reset it at midnight.
int SpeedModule::RunsToday() const {
	const Preferences& store = analytics.platform.sdkPreferences;
	const bool isToday = store.Text(dayKey) == analytics.platform.clock.LocalDay();
	return isToday ? int(store.Number(countKey)) : 0;
}

void SpeedModule::CountRun() {
	// Read before the day is overwritten: otherwise yesterday's 4 runs would pass for today's and
	// make 5 instead of 1.
	const int runs = RunsToday() + 1;
	Preferences& store = analytics.platform.sdkPreferences;
	store.SetText(dayKey, analytics.platform.clock.LocalDay());
	store.SetNumber(countKey, runs);
	store.Save();
}

void SpeedModule::RunTests() {
	if (isRunning || !analytics.IsOnline() || !targets) return;
	if (targets->addresses.empty() && targets->urls.empty() && targets->domains.empty()) return;
	// A negative limit means no limit, and then runs aren't counted either; 0 forbids them. A run
	// counts from its start, even if it is cut short.
	if (dayLimit >= 0) {
		if (RunsToday() >= dayLimit) return;
		CountRun();
	}
	std::vector<SpeedTarget> all(targets->addresses.begin(), targets->addresses.end());
	for (const std::string& url : targets->urls) all.push_back(DomainTarget{url});
	all.insert(all.end(), targets->domains.begin(), targets->domains.end());
	all.insert(all.end(), targets->hosts.begin(), targets->hosts.end());
	// Cuts from the end, so hosts go first: 60 addresses, 30 URLs and 20 hosts lose the last 10
	// hosts.
	if (all.size() > mostTests) all.resize(mostTests);
	// Set before the work is queued and cleared by its last message, so two runs for the server
	// never overlap. Tests for the host neither look at it nor change it.
	isRunning = true;
	Start(std::move(all), Occasion::Answer);
}

void SpeedModule::Test(std::vector<SpeedTarget> wanted) { Start(std::move(wanted), Occasion::Host); }

// The tests may still be under way when all this is gone.
void SpeedModule::Start(std::vector<SpeedTarget> wanted, Occasion occasion) {
	// Called on a worker. The message goes over the platform's loop, where the weak pointer shows
	// whether the module still exists; until then nothing may be reached through this.
	const auto tell = [this, &loop = analytics.platform.loop, isAlive = std::weak_ptr(isAlive)](Fn fn) {
		loop.Post([this, isAlive, fn = std::move(fn)] {
			if (!isAlive.expired()) analytics.Post(fn);
		});
	};
	const auto run = [this, tell, occasion, wanted = std::move(wanted), test = test,
						 &clock = analytics.platform.clock] {
		for (const SpeedTarget& target : wanted) {
			// Leaving here also skips the reset of isRunning, which doesn't matter, as only the
			// destructor cancels.
			if (test->isCancelled) return;
			// Taken before the test, so the record bears the time of its start.
			const double time = clock.Now();
			const auto result = std::visit(
				[&](const auto& known) -> std::shared_ptr<SpeedResult> { return test->Run(known); }, target);
			tell([this, result, time, occasion] { OnResult(result, time, occasion); });
		}
		if (occasion == Occasion::Answer) tell([this] { isRunning = false; });
	};
	operations.Add(run, occasion == Occasion::Answer ? Priority::High : Priority::Normal);
}

void SpeedModule::OnResult(const std::shared_ptr<SpeedResult>& result, double time, Occasion occasion) {
	if (result->result != 0) Log("A speed test failed: " + result->trouble);
	const auto facts = analytics.model.facts.Get();
	// The division drops the part below 1000: 1234567 becomes 1234000.
	result->time = analytics.model.ServerTime(time) / 1000 * 1000;
	result->gatewayIp = facts->gatewayIp;
	result->networkName = facts->networkName;
	analytics.buffer.Add(result);
	if (occasion == Occasion::Answer) {
		const bool isWiFi = analytics.platform.network.Kind() == NetworkKind::WiFi;
		// A test that failed before it sent anything has moved no bytes and is not reported as
		// traffic.
		if (result->sent + result->received > 0)
			analytics.transport.traffic.Raise({isWiFi, result->sent, result->received, time});
		return;
	}
	const char* name = result->type == IpResultType       ? "plv_ipSpeed"
					   : result->type == DomainResultType ? "plv_domainSpeed"
														  : "plv_hostSpeed";
	events.Record({.name = name,
					  .isSucceeded = result->result == 0,
					  .elapse = int(result->Elapse()),
					  .size = result->sent + result->received,
					  .params = result->EventParams(*facts)},
		Delivery::RealTime);
}

} // namespace analytics
