/*
 * Gathers events in memory and lets them go together, once enough have come or the first has
 * waited long enough. Add may run on any thread, so one mutex guards the list, the timer and the
 * flag that a send is due. Send then tells the host, hands the batch to the record buffer or
 * uploads it. An upload that fails ends up in the buffer too.
 */
#include "publisher/analytics/real_time_events.h"

#include "publisher/analytics/analytics.h"
#include "publisher/analytics/event.h"

#include <algorithm>

namespace analytics {

namespace {

constexpr int uploadCommand = 11;

// A value out of range is ignored and the earlier one stays: after SetHostCount(20),
// SetHostCount(60) still leaves 20.
void SetWithin(std::atomic<int>& limit, int value, int least, int most) {
	if (value >= least && value <= most) limit = value;
}

} // namespace

RealTimeEvents::RealTimeEvents(Analytics& analytics, const std::string& url)
	: HostUploader(analytics), url(url),
	  flushing(analytics.flushing.Connect([this] { this->analytics.store.Save(TakeAll()); })) {}

void RealTimeEvents::SetHostCount(int events) { SetWithin(hostCount, events, 5, 50); }
void RealTimeEvents::SetHostInterval(int seconds) { SetWithin(hostSeconds, seconds, 5, 600); }
void RealTimeEvents::SetServerCount(int events) { SetWithin(serverCount, events, 5, 50); }
void RealTimeEvents::SetServerInterval(int minutes) {
	if (minutes >= 1 && minutes <= 10) serverSeconds = minutes * 60;
}

// What the host set counts, unless the server insists.
int RealTimeEvents::InForce(int host, int server) const {
	// With 20 from the host and 10 from the server this gives 20, but 10 once the strategy sets
	// useServer or while the host's value is still 0.
	return host > 0 && !analytics.strategy->useServer ? host : server;
}

void RealTimeEvents::Add(std::shared_ptr<StoredRecord> event, const RecordBuffer::TakesIn& takesIn) {
	std::scoped_lock lock(mutex);
	if (takesIn && std::ranges::any_of(events, [&](const auto& waiting) { return takesIn(*waiting); }))
		return;
	events.push_back(std::move(event));
	// A send is already posted and will take this event along; a second one would find nothing
	// left.
	if (isLeaving) return;
	if (int(events.size()) >= InForce(hostCount, serverCount)) {
		isLeaving = true;
		timer = {};
		analytics.Post([this] { Send(); });
	} else if (!timer.IsSet()) {
		// Only the first waiting event starts the timer, so later ones don't put off the send.
		timer = analytics.loop.After(InForce(hostSeconds, serverSeconds), [this] { Send(); });
	}
}

Records RealTimeEvents::TakeAll() {
	std::scoped_lock lock(mutex);
	timer = {};
	isLeaving = false;
	return std::exchange(events, {});
}

void RealTimeEvents::Send() {
	if (notifyHost) {
		// The events stay in the list for the host to fetch. Flag and timer are cleared so that
		// the next Add can notify again.
		std::scoped_lock lock(mutex);
		isLeaving = false;
		timer = {};
		return analytics.platform.loop.Post(notifyHost);
	}
	if (analytics.GetWorkType() == WorkType::HostUploads) return analytics.buffer.Write(TakeAll());
	const auto package = TakePackage(false);
	if (!package) return;
	analytics.transport.Send({
		.request = package->request,
		.url = url,
		.onEnd = [this, package = *package](Outcome outcome,
					 const ResponsePackage&) { Settle(package, outcome == Outcome::Delivered); },
	});
}

std::optional<Package> RealTimeEvents::TakePackage(bool) {
	Records records = TakeAll();
	// Only the leading events that fit into one package are sent; the rest go to the store. If
	// none fits, there is no package.
	const auto rest = records.begin() + std::ptrdiff_t(CountWithin(records, largestPackage));
	analytics.store.Save(Records(rest, records.end()));
	records.erase(rest, records.end());
	if (records.empty()) return {};
	return Package{analytics.model.Package(uploadCommand, ToTlv(EventList(records))), std::move(records)};
}

// What didn't arrive travels later, with the stored events.
bool RealTimeEvents::Settle(const Package& package, bool succeeded) {
	if (!succeeded) analytics.buffer.Write(package.records);
	return true;
}

} // namespace analytics
