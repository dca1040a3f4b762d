#pragma once

#include "platform/loop.h"
#include "platform/signal.h"
#include "publisher/analytics/host_uploader.h"
#include "publisher/analytics/record_buffer.h"

#include <atomic>
#include <mutex>

namespace analytics {

// Events that should arrive soon: they leave together when a few have come, or after a minute. Without a
// network of its own the SDK stores them, unless the host asked to be told.
class RealTimeEvents : public HostUploader {
public:
	RealTimeEvents(Analytics& analytics, const std::string& url);

	// Free for any thread.
	void Add(std::shared_ptr<StoredRecord> event, const RecordBuffer::TakesIn& takesIn = {});
	void SetHostCount(int events);       // 5 to 50
	void SetHostInterval(int seconds);   // 5 to 600
	void SetServerCount(int events);     // 5 to 50
	void SetServerInterval(int minutes); // 1 to 10

	Fn notifyHost; // there is something to fetch

private:
	int InForce(int host, int server) const;
	Records TakeAll();
	void Send();
	std::optional<Package> TakePackage(bool clean) override;
	bool Settle(const Package& package, bool succeeded) override;

	const std::string& url; // the event module's
	std::mutex mutex;
	Records events;
	Timer timer;
	bool isLeaving = false;
	std::atomic<int> hostCount = 0, hostSeconds = 0; // 0 until they are set
	std::atomic<int> serverCount = 10, serverSeconds = 60;
	Connection flushing;
};

} // namespace analytics
