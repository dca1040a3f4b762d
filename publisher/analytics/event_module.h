#pragma once

#include "publisher/analytics/event.h"
#include "publisher/analytics/module.h"
#include "publisher/analytics/real_time_events.h"

namespace analytics {

struct EventStrategy : TlvStoredRecord<EventStrategy> {
	EventStrategy() : TlvStoredRecord(EventStrategyType) {}
	int packageSize = 50;
	int realTimeInterval = 1; // minutes
	int realTimeCount = 10;

	void Fields(auto& field) {
		field(0, packageSize);
		field(1, realTimeInterval);
		field(2, realTimeCount);
	}
};

enum class Delivery { Stored, RealTime };
enum class Folding { Single, ByName }; // one event stands for all of its name that wait

// Records what happens, and by itself launch, exit and use of the application.
class EventModule : public Module {
public:
	explicit EventModule(Analytics& analytics);

	// Free for any thread. False when the event is not recorded.
	bool Record(Action action, Delivery delivery, Folding folding = Folding::Single);
	void PauseUntil(double time) { pausedUntil = time; } // since 1970
	bool IsPaused() const;

	RealTimeEvents realTime;

	void UploadHistory() override;
	std::vector<int> UploadedTypes() const override { return {EventType}; }
	Bytes PackageOf(const Records& records) const override { return ToTlv(EventList(records)); }

private:
	bool HasStrategy() const override { return bool(strategy); }
	void OnEnable() override;
	void OnDisable() override;
	void UseStrategy();
	void RecordLaunch();
	void ReportUse();

	std::atomic<double> pausedUntil = 0;
	std::shared_ptr<EventStrategy> strategy;
	Timer useReport, networkRefresh;
	std::int64_t lastUseReport = 0; // milliseconds since 1970
	std::vector<Connection> connections;
};

} // namespace analytics
