/*
 * Keeps two accounts of each exchange with the server. AddToPeriods adds it to the day's and the
 * month's numbers in the preferences, which outlast a run and are compared with the day limit.
 * AddToEvent adds it to a sum in memory and writes that as an event row for the next upload. Count
 * runs both for what the transport reports, and pauses the events once the limit is passed.
 */
#include "publisher/analytics/traffic_meter.h"

#include "publisher/analytics/analytics.h"
#include "publisher/analytics/event_module.h"

#include <fmt/format.h>

namespace analytics {

namespace {

const char* NameOf(Period period) { return period == Period::Day ? "Day" : "Month"; }

// The first 10 characters stand for the day and the first 7 for the month, so a period is over as
// soon as its text differs from the stored one.
std::string Current(Period period, const Clock& clock) {
	return clock.LocalDay().substr(0, period == Period::Day ? 10 : 7);
}

// The names of the stored numbers.
std::string CurrentKey(Period period) { return fmt::format("AnaNetFlow{}Key", NameOf(period)); }
// Gives, for instance, AnaNetFlowDayVal and AnaNetFlowDayWiFiVal. The numbers are found again by
// these names in later runs, so a changed name starts from nothing.
std::string SentKey(Period period, bool isWiFi) {
	return fmt::format("AnaNetFlow{}{}Val", NameOf(period), isWiFi ? "WiFi" : "");
}
std::string ReceivedKey(Period period, bool isWiFi) {
	return fmt::format("AnaDownNetFlow{}{}Val", NameOf(period), isWiFi ? "WiFi" : "");
}
std::string CountKey(Period period, bool isWiFi) {
	return fmt::format("AnaNetFlow{}Count{}Val", NameOf(period), isWiFi ? "WiFi" : "");
}

// Both callers hold the mutex, so nobody adds to numbers that are half removed.
void Forget(Preferences& store, Period period) {
	store.Remove(CurrentKey(period));
	for (const bool isWiFi : {false, true}) {
		for (const auto key : {SentKey, ReceivedKey, CountKey}) store.Remove(key(period, isWiFi));
	}
}

} // namespace

TrafficMeter::TrafficMeter(Analytics& analytics, EventModule& events)
	: analytics(analytics), events(events),
	  connection(analytics.transport.traffic.Connect([this](const Traffic& traffic) { Count(traffic); })) {}

std::int64_t TrafficMeter::Sent(Period period) const {
	const Preferences& store = analytics.platform.sdkPreferences;
	// Numbers of an earlier period stay stored until the next traffic replaces them, so here they
	// count as 0.
	if (store.Text(CurrentKey(period)) != Current(period, analytics.platform.clock)) return 0;
	return std::int64_t(store.Number(SentKey(period, false)));
}

void TrafficMeter::SetDayLimit(int bytes) { dayLimit = bytes; }

void TrafficMeter::Clear() {
	std::scoped_lock lock(mutex);
	for (const Period period : {Period::Day, Period::Month})
		Forget(analytics.platform.sdkPreferences, period);
	analytics.Post([this] { analytics.platform.sdkPreferences.Save(); });
}

void TrafficMeter::Count(const Traffic& traffic) {
	if (!isOn) return;
	// Asked before this traffic is added: being over the limit already means the stored numbers
	// come from before. The events are paused, and the check of IsPaused below then prevents a
	// second report.
	if (!std::exchange(hasCounted, true) && IsOverDayLimit()) // an earlier run has told of it
		events.PauseUntil(analytics.platform.clock.NextMidnight());
	AddToPeriods(traffic);
	analytics.platform.sdkPreferences.Save();
	AddToEvent(traffic);
	// Traffic over Wi-Fi doesn't set off the report, and a pause already in force means it isn't
	// due.
	if (traffic.isWiFi || !IsOverDayLimit() || events.IsPaused()) return;
	const Preferences& store = analytics.platform.sdkPreferences;
	const auto number = [&](const std::string& key) { return std::int64_t(store.Number(key)); };
	events.Record({.name = "plv_upload_maxdayflow_reached",
					  .size = int(Sent(Period::Day)),
					  .params = {{"day", Current(Period::Day, analytics.platform.clock)},
						  {"downConsumed", number(ReceivedKey(Period::Day, false))},
						  {"counts", number(CountKey(Period::Day, false))}}},
		Delivery::RealTime);
	// Only after Record, since the report itself would otherwise fall into the pause.
	events.PauseUntil(analytics.platform.clock.NextMidnight());
}

void TrafficMeter::AddToPeriods(const Traffic& traffic) {
	std::scoped_lock lock(mutex);
	Preferences& store = analytics.platform.sdkPreferences;
	const auto add = [&](const std::string& key, int amount) {
		store.SetNumber(key, store.Number(key) + amount);
	};
	for (const Period period : {Period::Day, Period::Month}) {
		const std::string current = Current(period, analytics.platform.clock);
		// Each period is judged by itself: when only the day has changed, its numbers start again
		// and the month's go on.
		if (store.Text(CurrentKey(period)) != current) Forget(store, period);
		store.SetText(CurrentKey(period), current);
		add(SentKey(period, traffic.isWiFi), traffic.sent);
		add(ReceivedKey(period, traffic.isWiFi), traffic.received);
		add(CountKey(period, traffic.isWiFi), 1);
	}
}

// One row for each kind of network grows until an upload takes it.
void TrafficMeter::AddToEvent(const Traffic& traffic) {
	if (!events.IsEnabled()) return;
	Store& store = analytics.store;
	// Fixed negative ids let each Save below replace the same row.
	const int row = traffic.isWiFi ? -2 : -1;
	Sum& sum = sums[traffic.isWiFi];
	const int stored = store.Count({.id = Query::Exactly(row)});
	// An upload has taken the row, so the next sum begins with this traffic. If the database
	// refuses, Count gives -1 and the sum simply goes on.
	if (stored == 0) sum = {};
	if (stored == 1 && sum.count == 0) { // of an earlier run: it goes as it is
		// A new row keeps its numbers from being overwritten by the Save below, which uses this id
		// again.
		for (const auto& earlier : store.FindAll<Event>({.id = Query::Exactly(row)}))
			store.MoveToNewRow(*earlier);
	}
	// Cuts the start to whole seconds: 1234567 becomes 1234000.
	if (sum.count == 0) sum.start = analytics.model.ServerTime(traffic.time) / 1000 * 1000;
	++sum.count;
	sum.sent += traffic.sent;
	sum.received += traffic.received;

	const Action action{.name = traffic.isWiFi ? "plv_upload_wifi_consumed" : "plv_upload_nowifi_consumed",
		.size = int(sum.received),
		.params = {{"upconsumed", sum.sent}, {"timescounted", sum.count}, {"starttime", sum.start}}};
	Event event(
		action, *analytics.model.facts.Get(), analytics.model.ServerTime(analytics.platform.clock.Now()));
	event.id = row;
	store.Save(event);
}

} // namespace analytics
