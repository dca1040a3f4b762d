#pragma once

#include "publisher/analytics/transport.h"

#include <atomic>
#include <mutex>

namespace analytics {

class EventModule;

enum class Period { Day, Month };

// Counts what the SDK itself sends and receives. Once it has sent too much in a day without Wi-Fi, no more
// events are recorded until midnight.
class TrafficMeter {
public:
	TrafficMeter(Analytics& analytics, EventModule& events);

	bool isOn = true;
	void Count(const Traffic& traffic);

	// Free for any thread. Bytes, without Wi-Fi.
	std::int64_t Sent(Period period) const;
	void SetDayLimit(int bytes);
	void Clear();

private:
	struct Sum {
		std::int64_t start = 0; // milliseconds since 1970
		std::int64_t count = 0, sent = 0, received = 0;
	};
	bool IsOverDayLimit() const { return Sent(Period::Day) > dayLimit; }
	void AddToPeriods(const Traffic& traffic);
	void AddToEvent(const Traffic& traffic);

	Analytics& analytics;
	EventModule& events;
	std::mutex mutex;
	std::atomic<int> dayLimit = 2 << 20;
	bool hasCounted = false; // in this run
	Sum sums[2];             // without and with Wi-Fi
	Connection connection;
};

} // namespace analytics
