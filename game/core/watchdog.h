#pragma once

#include <cstddef>
#include <ctime>
#include <exception>
#include <string>
#include <string_view>

class Clock;

// The game's own log: kept in memory, sent only with a report that the player asks for. Tokens and passwords
// are masked on the way in.
class Watchdog {
public:
	static void Log(std::string_view text);
	static void LogSecondLevel(std::string_view text);
	static void LogThirdLevel(std::string_view text);
	static void LogException(const std::exception& error);

	// Newest line first.
	static std::string GetLog(bool clear);
	static void Clear();
	static void SetMaxEntries(std::size_t count); // 0: no limit

	// Named stopwatches, in milliseconds; one that was never started starts now.
	static void StartTimer(std::string_view key);
	static double GetElapsed(std::string_view key);
	static void LogElapsed(std::string_view key);
	static void RemoveTimer(std::string_view key);

	// Device time.
	static double NowMs();
	static int ToUnixSeconds();
	static int SecondsSince(int unixSeconds);
	static std::tm FromUnixSeconds(int seconds); // local
	static void UseClock(const Clock* clock);    // null: the machine's own
};
