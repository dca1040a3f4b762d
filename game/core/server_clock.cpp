/*
 * Tells the server's time as the device's clock plus the difference that Set last measured, and
 * turns it into calendar dates and day numbers.
 */
#include "game/core/server_clock.h"

#include "game/core/watchdog.h"
#include "platform/clock.h"

#include <algorithm>
#include <limits>

static int ToInt(std::int64_t seconds) {
	using Limits = std::numeric_limits<int>;
	// Holds at the limits instead of wrapping round: 3000000000 becomes 2147483647.
	return static_cast<int>(std::clamp<std::int64_t>(seconds, Limits::min(), Limits::max()));
}

static std::tm ToCalendar(std::time_t time) {
	std::tm calendar{};
	gmtime_r(&time, &calendar);
	return calendar;
}

int ServerClock::Now() const { return ToInt(static_cast<std::int64_t>(device.Now()) + ahead); }
std::tm ServerClock::UtcNow() const { return ToCalendar(Now()); }
// The shift is added before a UTC conversion, so this device's zone plays no part; 5.5 hours add
// 19800 seconds.
std::tm ServerClock::LocalNow() const { return ToCalendar(Now() + std::int64_t(zone * 3600)); }

// Summer time begins there when it does here.
int ServerClock::DayOf(std::int64_t time) const {
	constexpr int day = 24 * 3600;
	// 3600 if this device's clock goes forward an hour between now and then, otherwise 0 without a
	// change.
	const long here =
		Watchdog::FromUnixSeconds(ToInt(time)).tm_gmtoff - Watchdog::FromUnixSeconds(Now()).tm_gmtoff;
	return ToInt((time + std::int64_t(zone * 3600) + here) / day);
}

void ServerClock::Set(int time) { ahead = time - static_cast<std::int64_t>(device.Now()); }
int ServerClock::Ahead() const { return ToInt(ahead); }
