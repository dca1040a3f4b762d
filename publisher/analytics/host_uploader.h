#pragma once

#include "publisher/analytics/packet.h"
#include "publisher/analytics/store.h"

#include <functional>
#include <optional>

namespace analytics {

class Analytics;

// A request and the records that it carries.
struct Package {
	RequestPackage request;
	Records records;
	bool isSettled = false; // whatever becomes of it, its records need nothing more
};

inline constexpr int largestPackage = 30'720; // bytes of its records

// How many of the records fit, in their order. The first always does.
std::size_t CountWithin(const Records& records, int bytes);

// What the host sends itself, where the SDK has no network. Any thread may call it; answers come on the main
// loop.
class HostUploader {
public:
	explicit HostUploader(Analytics& analytics) : analytics(analytics) {}
	virtual ~HostUploader() = default;

	// A packet for the server; nothing when there is nothing to send. Until its outcome is told the same one
	// comes again, with an error. A clean one needs no outcome: its records are given up at once.
	void GetUploadData(bool clean, std::function<void(Result<Bytes>)> done);
	// Told false, the records that have arrived could not be deleted: the packet stays open.
	void UploadFinishWithResult(bool succeeded, std::function<void(bool isSettled)> done = {});

protected:
	virtual std::optional<Package> TakePackage(bool clean) = 0;
	virtual bool Settle(const Package& package, bool succeeded); // false: it stays open

	Analytics& analytics;

private:
	Result<Bytes> NextPacket(bool clean);

	std::optional<Package> open;
	Bytes packet; // of the open package
};

} // namespace analytics
