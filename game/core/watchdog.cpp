/*
 * Puts notes into the kept log with their secrets masked, and tells the device's time. The log
 * methods all go through Write, which masks before anything is kept. The stopwatches share one map
 * for the whole program and count by the steady clock, while the calendar methods use the ordinary
 * one, so values of the two can't be compared.
 */
#include "game/core/watchdog.h"

#include "engine/engine.h"
#include "platform/platform.h"

#include <fmt/format.h>
#include <map>

// The transparent comparison lets a string_view be looked up without building a string.
static std::map<std::string, double, std::less<>> timers;

static const Clock& DeviceClock() { return Engine::Get().platform.clock; }

std::string Watchdog::Mask(std::string_view text) {
	static constexpr std::string_view secrets[] = {"token=", "secret=", "openid=", "pfkey=", "pay_id=",
		"session_id=", "account=", "sig=", "extra=", "last="};
	std::string masked(text);
	for (const std::string_view name : secrets) {
		// The value ends at the next &, blank or line break: "token=abc&x=1" becomes
		// "token=*&x=1". The search goes on behind the name, which stays in the text and would
		// otherwise be found again for ever. Names are also found at the end of longer words.
		for (std::size_t at = masked.find(name); at != std::string::npos; at = masked.find(name, at)) {
			at += name.size();
			masked.replace(at, std::min(masked.find_first_of("& \n", at), masked.size()) - at, "*");
		}
	}
	return masked;
}

void Watchdog::Write(std::string_view text, LogLevel level) { LogNote(Mask(text), level); }

std::string Watchdog::GetLog(bool clear) {
	const std::string text = KeptLog();
	if (clear) Clear();
	return text;
}

void Watchdog::StartTimer(std::string_view key) {
	timers.insert_or_assign(std::string(key), DeviceClock().Steady() * 1000);
}

double Watchdog::GetElapsed(std::string_view key) {
	const double now = DeviceClock().Steady() * 1000;
	const auto found = timers.find(key);
	if (found != timers.end()) return now - found->second;
	timers.emplace(key, now);
	return 0;
}

void Watchdog::LogElapsed(std::string_view key) { Log(fmt::format("{}: {:.1f} ms", key, GetElapsed(key))); }

void Watchdog::RemoveTimer(std::string_view key) {
	if (const auto found = timers.find(key); found != timers.end()) timers.erase(found);
}

double Watchdog::NowMs() { return DeviceClock().Now() * 1000; }
int Watchdog::ToUnixSeconds() { return static_cast<int>(DeviceClock().Now()); }
int Watchdog::SecondsSince(int unixSeconds) { return ToUnixSeconds() - unixSeconds; }

std::tm Watchdog::FromUnixSeconds(int seconds) {
	const std::time_t time = seconds;
	std::tm local{};
	localtime_r(&time, &local);
	return local;
}
