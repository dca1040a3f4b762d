/*
 * Writes lines to stderr, keeps the newest in memory with level and time, and hands them to the
 * listeners. Log, LogOnce and LogException all go through Write, while LogNote only keeps its
 * line. One mutex guards the listeners, the lines seen and the lines kept.
 */
#include "platform/log.h"

#include "platform/clock.h"
#include "platform/kept_log.h"

#include <cstdio>
#include <deque>
#include <exception>
#include <fmt/format.h>
#include <mutex>
#include <set>
#include <string>

namespace {

std::mutex mutex;
std::function<void(std::string_view)> listener, exceptionListener;
std::set<std::string, std::less<>> seen;

struct Kept {
	std::string line;
	LogLevel level;
	double time;
};
// Oldest in front: Trim drops from there, and KeptLog walks backwards.
std::deque<Kept> kept;
std::size_t limit = 2000;

// Under the lock.
void Trim() {
	while (limit > 0 && kept.size() > limit) kept.pop_front();
}

void Keep(std::string_view line, LogLevel level) {
	// Set by the first line kept, which gets a time of about 0; clearing the log doesn't reset it.
	// The caller holds the lock.
	static const Clock clock;
	static const double start = clock.Steady();
	kept.push_back({std::string(line), level, clock.Steady() - start});
	Trim();
}

void Write(std::string_view line, LogLevel level) {
	// Copied under the lock but called after it, since a listener that logs would otherwise wait
	// for its own thread forever.
	std::function<void(std::string_view)> tell, tellException;
	{
		std::scoped_lock lock(mutex);
		Keep(line, level);
		std::fprintf(stderr, "%.*s\n", int(line.size()), line.data());
		tell = listener;
		if (level == LogLevel::Exception) tellException = exceptionListener;
	}
	if (tell) tell(line);
	if (tellException) tellException(line);
}

} // namespace

void Log(std::string_view line) { Write(line, LogLevel::First); }

void LogNote(std::string_view line, LogLevel level) {
	std::scoped_lock lock(mutex);
	Keep(line, level);
}

std::string KeptLog() {
	// In the order of LogLevel, whose values are the indices.
	static constexpr std::string_view names[] = {"First", "Second", "Third", "Exception"};
	std::scoped_lock lock(mutex);
	std::string text;
	for (auto entry = kept.rbegin(); entry != kept.rend(); ++entry) {
		text += fmt::format(
			"{}: [{:.0f} ms] {}\n", names[static_cast<int>(entry->level)], entry->time * 1000, entry->line);
	}
	return text;
}

void ClearKeptLog() {
	std::scoped_lock lock(mutex);
	kept.clear();
}

void LimitKeptLog(std::size_t lines) {
	std::scoped_lock lock(mutex);
	limit = lines;
	Trim();
}

void LogOnce(std::string_view line) {
	{
		// Released before Log, which takes the same mutex.
		std::scoped_lock lock(mutex);
		if (!seen.emplace(line).second) return;
	}
	Log(line);
}

void LogException(std::string_view where) {
	std::string what = "unknown exception";
	try {
		// Throws the current exception again to learn its type; outside a catch block this would
		// end the program.
		throw;
	} catch (const std::exception& exception) {
		what = exception.what();
	} catch (...) {}
	Write(std::string(where) + ": " + what, LogLevel::Exception);
}

void SetExceptionListener(std::function<void(std::string_view)> next) {
	std::scoped_lock lock(mutex);
	exceptionListener = std::move(next);
}

void SetLogListener(std::function<void(std::string_view)> next) {
	std::scoped_lock lock(mutex);
	listener = std::move(next);
}
