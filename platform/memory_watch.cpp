/*
 * Reads every two seconds how long programs have waited for memory in total, and raises
 * memoryWarning when that grew by more than 0.2 seconds since the last look. Without the pressure
 * file no timer is started.
 */
#include "platform/memory_watch.h"

#include "platform/lifecycle.h"

#include <fstream>
#include <string>

namespace {

constexpr double interval = 2, longestWait = 0.2; // seconds

// "some avg10=0.12 avg60=0.03 avg300=0.00 total=180432", then the same for "full".
double WaitedIn(const std::filesystem::path& pressure) {
	constexpr std::string_view label = "total=";
	std::ifstream file(pressure);
	for (std::string word; file >> word;) {
		// Stops at the first total, that of the "some" line.
		if (word.starts_with(label)) return std::strtod(word.c_str() + label.size(), nullptr);
	}
	return 0;
}

} // namespace

MemoryWatch::MemoryWatch(Loop& loop, Lifecycle& lifecycle, std::filesystem::path file)
	: lifecycle(lifecycle), pressure(std::move(file)), waited(WaitedIn(pressure)) {
	std::error_code error;
	if (std::filesystem::exists(pressure, error)) timer = loop.Every(interval, [this] { Look(); });
}

void MemoryWatch::Look() {
	const double before = std::exchange(waited, WaitedIn(pressure));
	// The totals are microseconds: from 180432 to 400000 is 219568, above the 200000 allowed.
	if (waited - before > longestWait * 1e6) lifecycle.memoryWarning.Raise();
}
