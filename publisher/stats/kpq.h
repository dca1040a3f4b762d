#pragma once

#include "platform/platform.h"
#include "platform/shared.h"
#include "platform/work_thread.h"
#include "publisher/stats/reporter.h"

#include <exception>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace stats {

// How a call of some interface went, as the host measured it.
struct AppMonitorStat {
	std::string interface;
	std::uint32_t requestPackageSize = 0, responsePackageSize = 0; // bytes
	std::uint64_t consumedMilliseconds = 0;
	std::int32_t returnCode = 0, resultType = 0;
	std::uint32_t sampling = 1; // one call of how many is told
};

// The publisher's statistics: which pages players see, what they do there, and what fails. Any thread may
// call, and no call waits for disk or network. Without a server nothing leaves.
class KPQ {
public:
	using Arguments = std::vector<std::string>;
	using Properties = std::map<std::string, std::string>;

	explicit KPQ(Platform& platform);
	~KPQ();

	// Counts for what is called afterwards.
	void Configure(std::function<void(Config&)> change);

	// Several keys add up. The second way refuses hosts that expect a newer SDK, and switches it off.
	void StartWithAppkey(std::string key);
	bool StartWithAppkey(std::string key, std::string_view checkedSdkVersion);
	void CommitCachedStats(int count = -1); // sends what waits; -1 is all

	// The first two go on after a pause of the game.
	void TrackPageViewBegin(std::string page);
	void TrackPageViewEnd(std::string page);
	void TrackDirectPageViewBegin(std::string page);
	void TrackDirectPageViewEnd(std::string page);

	// A timed event ends with the arguments or properties with which it began.
	void TrackCustomEvent(std::string id, Arguments = {}); // the only one whose name may be empty
	void TrackCustomEventBegin(std::string id, Arguments = {});
	void TrackCustomEventEnd(std::string id, Arguments = {});
	void TrackCustomKeyValueEvent(std::string id, Properties = {});
	void TrackCustomKeyValueEventBegin(std::string id, Properties = {});
	void TrackCustomKeyValueEventEnd(std::string id, Properties = {});

	void TrackError(std::string text);
	void TrackException(const std::exception& exception); // with the place of this call
	void TrackGameUser(std::string id, std::string world, std::string level);
	void ReportAppMonitorStat(AppMonitorStat stat);
	void ReportZQ(std::string number); // the user's account

	void StartNewSession(); // if the last one is over
	void StopSession();

	// What the server set for this game.
	Json GetCustomProperty(const std::string& key, Json otherwise = {}) const;

private:
	// On the SDK's thread, unless it is switched off.
	void Do(std::function<void(Time now)> work);
	void OnLifecycle(Signal<>& signal, std::function<void(Time now)> work);
	void Custom(void (Reporter::*report)(const std::string&, const Json&, Time), std::string id, Json values);

	Platform& platform;
	Shared<Json> properties{Json::object()};
	WorkThread thread;
	Config config; // on the thread, too
	std::optional<Reporter> reporter;
	std::vector<Connection> lifecycle;
};

} // namespace stats
