#pragma once

#include "platform/kept_log.h"

#include <ctime>
#include <exception>
#include <string>
#include <string_view>

// Notes for the log that a player may send with a report, and the device's time. Tokens and passwords are
// masked on the way in.
class Watchdog {
public:
	static void Log(std::string_view text) { Write(text, LogLevel::First); }
	static void LogSecondLevel(std::string_view text) { Write(text, LogLevel::Second); }
	static void LogThirdLevel(std::string_view text) { Write(text, LogLevel::Third); }
	static void LogException(const std::exception& error) { Write(error.what(), LogLevel::Exception); }

	static std::string Mask(std::string_view text); // what follows "token=" and its like in an address

	static std::string GetLog(bool clear); // newest line first
	static void Clear() { ClearKeptLog(); }
	static void SetMaxEntries(std::size_t count) { LimitKeptLog(count); } // 0: no limit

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

private:
	static void Write(std::string_view text, LogLevel level);
};
