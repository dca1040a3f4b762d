/*
 * Derives calendar answers from Unix time through the C library's local time zone. The day, the
 * midnight and the offset all start from Now, which is virtual, so a subclass that replaces it
 * moves them too.
 */
#include "platform/clock.h"

#include <chrono>
#include <cmath>
#include <ctime>
#include <fmt/format.h>

namespace {

std::tm Local(double time) {
	// A plain cast would cut towards zero and turn -0.5 into 0 instead of -1.
	const auto seconds = std::time_t(std::floor(time));
	std::tm local{};
	localtime_r(&seconds, &local);
	return local;
}

double Seconds(auto time) { return std::chrono::duration<double>(time.time_since_epoch()).count(); }

} // namespace

double Clock::Now() const { return Seconds(std::chrono::system_clock::now()); }

double Clock::Steady() const { return Seconds(std::chrono::steady_clock::now()); }

std::int64_t Clock::NowMs() const { return std::int64_t(Now() * 1000); }

std::string Clock::LocalDay() const {
	const std::tm local = Local(Now());
	return fmt::format("{:04}-{:02}-{:02}", local.tm_year + 1900, local.tm_mon + 1, local.tm_mday);
}

double Clock::NextMidnight() const {
	std::tm local = Local(Now());
	// May give the 32nd; mktime carries that into the next month.
	++local.tm_mday;
	local.tm_hour = local.tm_min = local.tm_sec = 0;
	// Lets mktime find out whether summer time holds at that midnight, which may differ from now.
	local.tm_isdst = -1;
	return double(std::mktime(&local));
}

double Clock::UtcOffset() const { return double(Local(Now()).tm_gmtoff); }
