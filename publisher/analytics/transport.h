#pragma once

#include "platform/http.h"
#include "platform/queue.h"
#include "platform/signal.h"
#include "publisher/analytics/packet.h"

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>

namespace analytics {

class Analytics;

enum class Outcome {
	Delivered,
	Refused,  // by the server
	Failed,   // also after the last retry
	Declined, // by the host, or because the SDK stops
};

struct Upload {
	RequestPackage request;
	std::string url; // without one, the usual server
	Priority priority = Priority::Normal;
	std::function<void(Outcome, const ResponsePackage&)> onEnd;
};

// What one exchange cost.
struct Traffic {
	bool isWiFi = false;
	int sent = 0, received = 0; // bytes
	double time = 0;            // since 1970
};

// Sends requests, three at a time, and retries those that the network lost.
class Transport {
public:
	explicit Transport(Analytics& analytics) : analytics(analytics) {}
	~Transport();

	void Send(Upload upload);
	void Stop(); // ends all as declined
	bool IsStopped() const { return isStopped; }
	Signal<const Traffic&> traffic;

	Result<Bytes> Pack(RequestPackage request); // as the strategy in force says

private:
	class Exchange;
	void StartNext();

	Analytics& analytics;
	int nextRequestId = 0;
	bool isStopped = false;
	std::multimap<Priority, std::shared_ptr<Exchange>> waiting;
	std::set<std::shared_ptr<Exchange>> running; // also while they wait for a retry
};

} // namespace analytics
