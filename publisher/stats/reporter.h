#pragma once

#include "platform/platform.h"
#include "platform/shared.h"
#include "publisher/stats/dispatcher.h"
#include "publisher/stats/environment.h"
#include "publisher/stats/store.h"

#include <map>
#include <optional>
#include <random>
#include <string>

namespace stats {

enum class EventType {
	PageView = 1,
	Session = 2,
	Error = 3,
	Custom = 1000,
	Account = 1001,
	MonitorStat = 1002,
	GameUser = 1003,
};

// Makes events of what the host tells, and brings them to the server as the strategy wants. It belongs to the
// SDK's own thread.
class Reporter {
public:
	Reporter(Platform& platform, Loop& loop, Config& config, Shared<Json>& properties);
	~Reporter();

	void Start(Time now);

	enum class Session { GoesOn, MayBeOver };
	std::uint32_t SessionId(Time now, Session last = Session::GoesOn);
	void StopSession() { lastActivity = 0; }

	std::string currentPage; // its time stops while the game is away
	void BeginPage(const std::string& page, Time now);
	void EndPage(const std::string& page, Time now);

	// Values are a list of arguments or an object of properties.
	void ReportCustom(const std::string& id, const Json& values, Time now);
	void BeginCustom(const std::string& id, const Json& values, Time now);
	void EndCustom(const std::string& id, const Json& values, Time now);

	enum class Origin { Host, Exception };
	void ReportError(const std::string& text, Origin origin, Time now);
	void ReportAccount(Time now);
	void Report(EventType type, std::uint32_t session, Time now, Json event);

	const Environment environment;
	void SendStored(int count); // -1 is all; a minute after a failure at the earliest

private:
	using Times = std::map<std::string, Time>;

	void BeginSession(Time now);
	std::uint32_t NewSessionId();
	void MentionAccount(Time now);
	int UserType(Time now);
	Json DescribeSession(Time now);
	void ReportCustom(const std::string& id, const Json& values, Time duration, Time now);
	void ReportLastCrash(Time now);

	bool Begin(Times& times, const std::string& key, Time now) const;
	static std::optional<Time> End(Times& times, const std::string& key, Time now); // the seconds since then

	void Dispatch(const std::string& event, Time now);
	void SendNow(const std::string& event, Time now);
	void SendAfterPeriod(Time now);
	void Pause(int count); // then sends so many
	void SendAfterPause(int count);
	void Keep(const std::string& event, Time now);

	void Follow(const Json& answer);
	bool Follow(const ServerConfig& wish);

	Platform& platform;
	Loop& loop;
	Config& config;
	Shared<Json>& properties;
	Store store;
	Dispatcher dispatcher;
	Timer pause;
	int countAfterPause = 0;
	std::mt19937 random{std::random_device()()};

	std::optional<User> user;
	std::map<int, std::uint32_t> versions; // of the server's wishes, by their type

	std::uint32_t session = 0; // 0 is none
	std::int64_t reportsInSession = 0;
	Time lastActivity = 0, nextMidnight = 0;
	bool isAccountMentioned = false;
	std::string lastPage;
	Times pages, events; // when those that are being timed began
};

} // namespace stats
