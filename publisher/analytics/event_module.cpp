#include "publisher/analytics/event_module.h"

#include "platform/log.h"
#include "publisher/analytics/analytics.h"

namespace analytics {

namespace {

constexpr double useReportInterval = 3600, networkRefreshInterval = 60;

} // namespace

EventModule::EventModule(Analytics& analytics)
	: Module(analytics, EventModuleKey), realTime(analytics, uploadUrl) {
	uploadUrl = analytics.settings.url;
	analytics.store.Register<Event>(EventType);
	analytics.store.Register<EventStrategy>(EventStrategyType);
	analytics.strategies.On(EventAnswer, [this](ByteView body) {
		this->analytics.store.Replace(
			strategy, std::make_shared<EventStrategy>(FromTlv<EventStrategy>(body)));
		UseStrategy();
	});
	connections.push_back(analytics.launched.Connect([this] { RecordLaunch(); }));
	connections.push_back(
		analytics.left.Connect([this] { Record({.name = "plv_appexited"}, Delivery::RealTime); }));
}

bool EventModule::IsPaused() const { return analytics.platform.clock.Now() < pausedUntil; }

bool EventModule::Record(Action action, Delivery delivery, Folding folding) {
	if (!IsEnabled() || IsPaused()) return false;
	if (delivery == Delivery::Stored && analytics.buffer.IsFull()) return false;
	if (action.name.empty()) {
		Log("An analytics event needs a name");
		return false;
	}
	const auto facts = analytics.model.facts.Get();
	const auto event =
		std::make_shared<Event>(action, *facts, analytics.model.ServerTime(analytics.platform.clock.Now()));
	RecordBuffer::TakesIn takesIn;
	if (folding == Folding::ByName) {
		event->StandForAll(std::move(action.params), *facts);
		takesIn = [&](StoredRecord& waiting) {
			auto* held = dynamic_cast<Event*>(&waiting);
			return held && held->TakeIn(*event, *facts);
		};
	}
	if (delivery == Delivery::RealTime) {
		event->priority = 1;
		realTime.Add(event, takesIn);
	} else {
		analytics.buffer.Add(event, takesIn);
	}
	return true;
}

void EventModule::OnEnable() {
	if (!strategy) strategy = analytics.store.FindOnly<EventStrategy>(EventStrategyType);
	if (strategy) UseStrategy();
	lastUseReport = analytics.platform.clock.NowMs();
	useReport = analytics.loop.Every(useReportInterval, [this] { ReportUse(); });
	analytics.model.RefreshNetworkName();
	networkRefresh =
		analytics.loop.Every(networkRefreshInterval, [this] { analytics.model.RefreshNetworkName(); });
}

void EventModule::OnDisable() {
	useReport = {};
	networkRefresh = {};
}

void EventModule::UseStrategy() {
	analytics.uploader.SetPackageSize(strategy->packageSize);
	realTime.SetServerInterval(strategy->realTimeInterval);
	realTime.SetServerCount(strategy->realTimeCount);
}

void EventModule::UploadHistory() {
	if (analytics.uploader.WantsUploadAtStart()) {
		analytics.uploader.Upload();
	} else if (NeedsStrategy()) {
		if (analytics.strategies.CanAskForAll())
			analytics.strategies.Ask(StrategyQuery::Mixed, analytics.uploader.url);
		else
			analytics.strategies.Ask(StrategyQuery::Events, uploadUrl);
	}
}

void EventModule::RecordLaunch() {
	const auto facts = analytics.model.facts.Get();
	Params params{{"A14", facts->diskGiB}, {"A20", "0"}, // the access point's address is not known
		{"A21", facts->isNew ? "Y" : "N"}, {"A45", facts->isNewVersion ? "Y" : "N"}};
	if (!facts->hardwareAddress.empty()) params["A6"] = facts->hardwareAddress;
	if (!facts->country.empty()) params["A11"] = facts->country;
	if (!facts->language.empty()) params["A12"] = facts->language;
	if (Record({.name = "plv_applaunched", .params = std::move(params)}, Delivery::RealTime))
		analytics.model.ForgetNews();
}

void EventModule::ReportUse() {
	const auto& times = analytics.times;
	const std::int64_t now = analytics.platform.clock.NowMs();
	const std::int64_t since =
		times.lastRecorded > 0 ? std::max<std::int64_t>(now - times.lastRecorded, 0) : 0;
	const std::int64_t before = std::exchange(lastUseReport, now);
	Record({.name = "plv_useInfoEvent",
			   .params = {{"A41", times.inBackground + since}, {"A42", times.inForeground + since},
				   {"A43", before}, {"A44", now}}},
		Delivery::RealTime);
}

} // namespace analytics
