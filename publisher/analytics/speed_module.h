#pragma once

#include "platform/queue.h"
#include "publisher/analytics/event_module.h"
#include "publisher/analytics/speed_test.h"

namespace analytics {

// Measures how fast the server's targets answer, whenever the server has answered well.
class SpeedModule : public Module {
public:
	SpeedModule(Analytics& analytics, EventModule& events);
	~SpeedModule() override;

	// Free for any thread.
	void Test(std::vector<SpeedTarget> targets); // now; events tell of it too
	void SetDayLimit(int runs) { dayLimit = runs; }

	void UploadHistory() override;
	void RunTests() override;
	std::vector<int> UploadedTypes() const override {
		return {IpResultType, DomainResultType, HostResultType};
	}
	Bytes PackageOf(const Records& records) const override { return ToTlv(SpeedResultList(records)); }

private:
	enum class Occasion { Answer, Host };
	bool HasStrategy() const override { return bool(targets); }
	void OnEnable() override;
	int RunsToday() const;
	void CountRun();
	void Start(std::vector<SpeedTarget> targets, Occasion occasion);
	void OnResult(const std::shared_ptr<SpeedResult>& result, double time, Occasion occasion);

	EventModule& events;
	std::shared_ptr<SpeedTargets> targets;
	std::atomic<int> dayLimit = -1; // none
	bool isRunning = false;
	const std::shared_ptr<SpeedTest> test;
	Queue operations;
	const std::shared_ptr<bool> isAlive = std::make_shared<bool>();
};

} // namespace analytics
