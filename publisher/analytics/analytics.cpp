/*
 * Runs the SDK's core on its own thread, from the start through app switches to the shutdown.
 * Enable claims the one start on the caller's thread, then posts Start, which loads the known
 * strategy, lets the modules check whether they run and, unless the host uploads, asks the server.
 * App signals are posted over as OnResume and OnLeave, which keep the use times and raise launched
 * and left. Stop and OnLeave both end in Flush.
 */
#include "publisher/analytics/analytics.h"

#include "publisher/analytics/url.h"

namespace analytics {

namespace {

constexpr double launchDelay = 5;     // seconds, for the server's strategy to come
constexpr double longestAbsence = 60; // seconds; who stays away longer starts anew

std::string Otherwise(std::string text, const std::string& other) { return text.empty() ? other : text; }

} // namespace

Settings::Settings(const Application& application)
	: url(application.Address("analytics.host", "/analytics/upload")),
	  requestKey(application.Setting("analytics.requestKey", "anaReq01")),
	  answerKey(application.Setting("analytics.answerKey", "anaRsp01")) {}

Analytics::Analytics(Platform& platform)
	: platform(platform), settings(platform.application), thread(platform.clock, platform.sdkLoop) {
	const auto on = [&](Signal<>& signal, void (Analytics::*handler)()) {
		lifecycle.push_back(signal.Connect([this, handler] {
			// Whether the SDK is enabled is tested when the job runs, not when the signal comes.
			Post([this, handler] {
				if (IsEnabled()) (this->*handler)();
			});
		}));
	};
	on(platform.lifecycle.didBecomeActive, &Analytics::OnResume);
	on(model.systemVersion >= 4 ? platform.lifecycle.didEnterBackground : platform.lifecycle.willTerminate,
		&Analytics::OnLeave);
	// Last, when all the members a job may touch are built.
	thread.Start("analytics");
}

Analytics::~Analytics() { Stop(); }

void Analytics::Stop() {
	thread.Stop([this] {
		transport.Stop();
		if (IsEnabled()) Flush();
	});
}

std::string Analytics::StrategyUrl() const { return Otherwise(strategy->url, settings.url); }
std::string Analytics::RequestKey() const {
	return Otherwise(strategy->security.requestKey, settings.requestKey);
}
std::string Analytics::AnswerKey() const {
	return Otherwise(strategy->security.answerKey, settings.answerKey);
}

bool Analytics::IsOnline() const {
	// An address that can't be read counts as offline; the strategy's own url isn't considered
	// here.
	const auto server = ParseUrl(Otherwise(options.testUrl, settings.url));
	return server && platform.network.Reachable(server->host);
}

void Analytics::RunTests() {
	for (Module* module : modules) {
		if (module->IsEnabled()) module->RunTests();
	}
}

bool Analytics::Enable(WorkType type, std::string userId, std::string gateway, std::vector<Module*> listed) {
	WorkType none = WorkType::None;
	// Of two threads starting at once only one finds None here; the other's arguments are dropped.
	if (!workType.compare_exchange_strong(none, type)) return false;
	status = Status::Starting;
	model.facts.Update([&](Facts& facts) {
		if (!userId.empty()) facts.userId = userId;
		if (!gateway.empty()) facts.gatewayIp = gateway;
	});
	Post([this, listed = std::move(listed)] {
		modules = listed;
		Start();
	});
	return true;
}

void Analytics::SetMeasuring(bool on) {
	if (isMeasuring.exchange(on) == on) return;
	Post([this, on] {
		// Before the start only the flag is kept; Start reads it before asking the server.
		if (!isStarted) return;
		for (Module* module : modules) module->CheckAndEnable();
		if (workType != WorkType::Uploads) return;
		if (on) return AskServer(0);
		launch = {};
		firstQuery = {};
		strategies.CleanStrategyQuery();
		status = Status::Off;
	});
}

void Analytics::Start() {
	isStarted = true;
	times.started = times.resumed = std::int64_t(platform.clock.Now()) * 1000;
	model.CountStart();
	if (model.isVersionChanged) store.DeleteAll({}); // it may not be able to read the old rows

	const bool isKnown = strategies.LoadCommon();
	const bool isAlone = workType == WorkType::HostUploads; // no server will list the modules
	if (isAlone) {
		strategy.Update([&](CommonStrategy& common) {
			common.modules.clear();
			for (const Module* module : modules) common.modules.push_back({module->key});
		});
	}
	if (isAlone || (isKnown && options.enableBeforeAnswer)) {
		for (Module* module : modules) module->CheckAndEnable();
	}
	if (isAlone || isKnown) status = Status::Running;
	// A crash in the last run, or no known strategy, makes it ask without the delay.
	if (!isAlone && isMeasuring) AskServer(!isKnown || didLastRunCrash() ? 0 : options.firstQueryDelay);
}

void Analytics::AskServer(double delay) {
	// This timer doesn't wait for the query: with a delay of 30, launched comes after 5 seconds
	// and the question after 30.
	launch = loop.After(launchDelay, [this] { launched.Raise(); });
	if (delay < 1)
		strategies.AskForCommon();
	else
		firstQuery = loop.After(delay, [this] { strategies.AskForCommon(); });
	strategies.AskRegularly();
}

void Analytics::OnResume() {
	const std::int64_t now = platform.clock.NowMs();
	const std::int64_t before = std::exchange(times.lastRecorded, now);
	times.resumed = now;
	if (times.minimised > 0 && now > times.minimised) times.inBackground += now - times.minimised;
	const bool isFirst = !std::exchange(hasResumed, true);
	// Left at 100 s and back at 170 s makes 70 s, past the limit, so launched is raised; the first
	// resume leaves that to AskServer's timer.
	if (!isFirst && double(now - before) > longestAbsence * 1000) launched.Raise();
}

void Analytics::OnLeave() {
	const std::int64_t now = platform.clock.NowMs();
	times.minimised = times.lastRecorded = now;
	if (times.resumed > 0 && now > times.resumed) times.inForeground += now - times.resumed;
	left.Raise();
	Flush();
}

void Analytics::Flush() {
	// The order matters: listeners hand over what they hold, the buffer is emptied, and only then
	// may the store close.
	flushing.Raise();
	buffer.Flush();
	store.Close();
}

} // namespace analytics
