#pragma once

#include "publisher/analytics/crash.h"

#include <memory>

namespace analytics {

class Analytics;

enum class CrashCounter { Crashes, HandlerCrashes, HandlerFailures, Uploaded, Uploads, SuccessfulUploads };

// The crashes that wait to be sent, and those that were sent today: with merging a repetition adds to what is
// known of a crash.
class CrashStore {
public:
	CrashStore(Analytics& analytics, std::function<bool()> merges);

	std::shared_ptr<Crash> Add(std::shared_ptr<Crash> crash); // the one that stands for it
	bool HasUnsent();
	Records FindUnsent(int limit) const;
	void Settle(const Records& sent);
	void Clear();

	int Count(CrashCounter counter) const;
	void Raise(CrashCounter counter, int by = 1);

private:
	std::shared_ptr<Crash> FindKnown(const Crash& crash) const;
	std::int64_t TodayStart() const; // milliseconds since 1970

	Analytics& analytics;
	const std::function<bool()> merges;
};

} // namespace analytics
