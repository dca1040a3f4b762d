#include "publisher/stats/kpq.h"

#include "platform/log.h"

#include <array>
#include <cstdlib>
#include <execinfo.h>
#include <fmt/format.h>
#include <memory>

namespace stats {

namespace {

bool IsNamed(const std::string& name, std::string_view what) {
	if (name.empty()) Log(fmt::format("The statistics need the name of {}", what));
	return !name.empty();
}

} // namespace

KPQ::KPQ(Platform& platform) : platform(platform), thread(platform.clock, platform.sdkLoop) {
	using Session = Reporter::Session;
	Lifecycle& life = platform.lifecycle;
	OnLifecycle(life.didBecomeActive, [this](Time now) {
		reporter->SessionId(now, Session::MayBeOver);
		if (!reporter->currentPage.empty()) reporter->BeginPage(reporter->currentPage, now);
	});
	OnLifecycle(life.willEnterForeground, [this](Time now) { reporter->SessionId(now, Session::MayBeOver); });
	OnLifecycle(life.willResignActive, [this](Time now) {
		reporter->SessionId(now);
		if (!reporter->currentPage.empty()) reporter->EndPage(reporter->currentPage, now);
	});
	OnLifecycle(life.didEnterBackground, [this](Time now) { reporter->SessionId(now); });
	thread.Start("statistics");
}

KPQ::~KPQ() {
	lifecycle.clear();
	thread.Stop([this] { reporter.reset(); });
}

void KPQ::OnLifecycle(Signal<>& signal, std::function<void(Time now)> work) {
	lifecycle.push_back(signal.Connect([this, work = std::move(work)] {
		thread.Post([this, work, now = Time(platform.clock.Now())] {
			if (reporter && config.IsOn()) work(now);
		});
	}));
}

void KPQ::Do(std::function<void(Time now)> work) {
	thread.Post([this, work = std::move(work), now = Time(platform.clock.Now())] {
		if (!config.IsOn()) return;
		if (!reporter) {
			reporter.emplace(platform, thread.loop, config, properties);
			reporter->Start(now);
		}
		work(now);
	});
}

void KPQ::Configure(std::function<void(Config&)> change) {
	thread.Post([this, change = std::move(change)] { change(config); });
}

void KPQ::StartWithAppkey(std::string key) {
	if (!IsNamed(key, "the application")) return;
	Configure([key = std::move(key)](Config& config) {
		if (config.statEnable) config.appkey += (config.appkey.empty() ? "" : "|") + key;
	});
	Do([](Time) {});
}

bool KPQ::StartWithAppkey(std::string key, std::string_view checkedSdkVersion) {
	if (IsOlder(sdkVersion, checkedSdkVersion)) {
		Log(fmt::format("The statistics are off: {} is expected, this is {}", checkedSdkVersion, sdkVersion));
		Configure([](Config& config) { config.statEnable = false; });
		return false;
	}
	StartWithAppkey(std::move(key));
	return true;
}

void KPQ::CommitCachedStats(int count) {
	Do([=, this](Time) { reporter->SendStored(count); });
}

void KPQ::TrackPageViewBegin(std::string page) {
	if (!IsNamed(page, "a page")) return;
	Do([this, page = std::move(page)](Time now) {
		reporter->BeginPage(page, now);
		reporter->currentPage = page;
	});
}

void KPQ::TrackPageViewEnd(std::string page) {
	if (!IsNamed(page, "a page")) return;
	Do([this, page = std::move(page)](Time now) {
		reporter->EndPage(page, now);
		reporter->currentPage.clear();
	});
}

void KPQ::TrackDirectPageViewBegin(std::string page) {
	if (!IsNamed(page, "a page")) return;
	Do([this, page = std::move(page)](Time now) { reporter->BeginPage(page, now); });
}

void KPQ::TrackDirectPageViewEnd(std::string page) {
	if (!IsNamed(page, "a page")) return;
	Do([this, page = std::move(page)](Time now) { reporter->EndPage(page, now); });
}

void KPQ::Custom(
	void (Reporter::*report)(const std::string&, const Json&, Time), std::string id, Json values) {
	Do([this, report, id = std::move(id), values = std::move(values)](
		   Time now) { ((*reporter).*report)(id, values, now); });
}

void KPQ::TrackCustomEvent(std::string id, Arguments arguments) {
	Custom(&Reporter::ReportCustom, std::move(id), std::move(arguments));
}

void KPQ::TrackCustomEventBegin(std::string id, Arguments arguments) {
	if (IsNamed(id, "an event")) Custom(&Reporter::BeginCustom, std::move(id), std::move(arguments));
}

void KPQ::TrackCustomEventEnd(std::string id, Arguments arguments) {
	if (IsNamed(id, "an event")) Custom(&Reporter::EndCustom, std::move(id), std::move(arguments));
}

void KPQ::TrackCustomKeyValueEvent(std::string id, Properties properties) {
	if (IsNamed(id, "an event")) Custom(&Reporter::ReportCustom, std::move(id), std::move(properties));
}

void KPQ::TrackCustomKeyValueEventBegin(std::string id, Properties properties) {
	if (IsNamed(id, "an event")) Custom(&Reporter::BeginCustom, std::move(id), std::move(properties));
}

void KPQ::TrackCustomKeyValueEventEnd(std::string id, Properties properties) {
	if (IsNamed(id, "an event")) Custom(&Reporter::EndCustom, std::move(id), std::move(properties));
}

void KPQ::TrackError(std::string text) {
	if (text.empty()) return Log("The statistics need the text of an error");
	Do([this, text = std::move(text)](
		   Time now) { reporter->ReportError(text, Reporter::Origin::Host, now); });
}

void KPQ::TrackException(const std::exception& exception) {
	std::array<void*, 64> frames;
	const int count = backtrace(frames.data(), int(frames.size()));
	Do([this, text = std::string(exception.what()), frames, count](Time now) {
		const std::unique_ptr<char*, decltype(&std::free)> names(
			backtrace_symbols(frames.data(), count), std::free);
		std::string whole = text;
		for (int i = 0; names && i < count; ++i) whole += std::string("\n") + names.get()[i];
		reporter->ReportError(whole, Reporter::Origin::Exception, now);
	});
}

void KPQ::TrackGameUser(std::string id, std::string world, std::string level) {
	if (!IsNamed(id, "the user")) return;
	Json event{{"gid", std::move(id)}};
	if (!world.empty()) event["wod"] = std::move(world);
	if (!level.empty()) event["lev"] = std::move(level);
	Do([this, event = std::move(event)](
		   Time now) { reporter->Report(EventType::GameUser, reporter->SessionId(now), now, event); });
}

void KPQ::ReportAppMonitorStat(AppMonitorStat stat) {
	if (!IsNamed(stat.interface, "an interface")) return;
	Do([this, stat = std::move(stat)](Time now) {
		Json event{{"na", stat.interface}, {"rq", stat.requestPackageSize}, {"rp", stat.responsePackageSize},
			{"tm", std::int32_t(stat.consumedMilliseconds)}, {"rc", stat.returnCode},
			{"sp", std::max(stat.sampling, 1u)}, {"rt", stat.resultType},
			{"av", reporter->environment.appVersion}};
		if (const std::string name = ConnectionName(platform.network); !name.empty()) event["cn"] = name;
		reporter->Report(EventType::MonitorStat, reporter->SessionId(now), now, std::move(event));
	});
}

void KPQ::ReportZQ(std::string number) {
	Do([this, number = std::move(number)](Time now) {
		config.zq = number;
		reporter->SessionId(now);
		reporter->ReportAccount(now);
	});
}

void KPQ::StartNewSession() {
	Do([this](Time now) { reporter->SessionId(now, Reporter::Session::MayBeOver); });
}

void KPQ::StopSession() {
	Do([this](Time) { reporter->StopSession(); });
}

Json KPQ::GetCustomProperty(const std::string& key, Json otherwise) const {
	const auto known = properties.Get();
	const auto property = known->find(key);
	return property == known->end() ? otherwise : *property;
}

} // namespace stats
