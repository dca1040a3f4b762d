#pragma once

#include "platform/network.h"
#include "publisher/analytics/speed.h"

#include <atomic>
#include <memory>

namespace analytics {

struct Url;

// Measures one target at a time. Waits for the network, so it is for workers; any number may use it.
class SpeedTest {
public:
	SpeedTest(Network& network, const Clock& clock) : network(network), clock(clock) {}

	std::atomic<bool> isCancelled = false; // ends what is under way

	std::shared_ptr<IpResult> Run(const IpTarget& target) const;
	std::shared_ptr<PageResult> Run(const DomainTarget& target) const;
	std::shared_ptr<PageResult> Run(const HostTarget& target) const;

private:
	void Load(PageResult& result, const Url& url, const std::string& address, std::uint16_t port,
		const std::string& page) const;

	Network& network;
	const Clock& clock;
};

} // namespace analytics
