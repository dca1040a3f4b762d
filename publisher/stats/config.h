#pragma once

#include <cstdint>
#include <string>

namespace stats {

inline constexpr const char* sdkVersion = "1.1.0";

// Seconds since 1970.
using Time = std::uint32_t;

// When events leave. The server may choose another.
enum class ReportStrategy {
	Immediate = 1,     // at once, after those that wait
	Batched = 2,       // together, as soon as enough of them wait
	OnLaunch = 3,      // with the start and with each new session
	WifiPreferred = 4, // at once on Wi-Fi; else they wait
	Periodic = 5,      // all together, when the period is over
	OnCommit = 6,      // when the host says so
	WifiOnly = 7,      // at once on Wi-Fi; else they are dropped
};

struct Config {
	bool debugEnable = false;        // tells the console what is sent
	bool statEnable = true;          // off, nothing is recorded or sent
	bool isAllowed = true;           // the same, by the player
	bool autoExceptionCaught = true; // reports crashes, too
	ReportStrategy reportStrategy = ReportStrategy::OnLaunch;
	bool smartReporting = true; // on Wi-Fi at once, whatever the strategy
	Time sessionTimeoutSecs = 30;
	std::uint32_t sendPeriodMinutes = 1440;
	std::uint32_t minBatchReportCount = 30;
	std::uint32_t maxLoadEventCount = 30;         // in one upload
	std::uint32_t maxSendRetryCount = 3;          // failures after which an event is given up
	std::uint32_t maxStoreEventCount = 1024;      // from there on the oldest make room
	std::uint32_t maxParallelTimingEvents = 1024; // of pages, and of events
	std::int32_t maxSessionStatReportCount = -1;  // 0 or less is no limit
	std::uint32_t maxReportEventLength = 4096;    // characters; errors may be longer
	std::string channel = "appstore";
	std::string appkey, zq;
	std::string statReportURL; // empty is the configured host

	bool IsOn() const { return isAllowed && statEnable; }
};

} // namespace stats
