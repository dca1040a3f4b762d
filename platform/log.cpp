#include "platform/log.h"

#include <cstdio>
#include <exception>
#include <mutex>
#include <set>
#include <string>

namespace {

std::mutex mutex;
std::function<void(std::string_view)> listener;
std::set<std::string, std::less<>> seen;

} // namespace

void Log(std::string_view line) {
	std::function<void(std::string_view)> tell;
	{
		std::scoped_lock lock(mutex);
		std::fprintf(stderr, "%.*s\n", int(line.size()), line.data());
		tell = listener;
	}
	if (tell) tell(line);
}

void LogOnce(std::string_view line) {
	{
		std::scoped_lock lock(mutex);
		if (!seen.emplace(line).second) return;
	}
	Log(line);
}

void LogException(std::string_view where) {
	std::string what = "unknown exception";
	try {
		throw;
	} catch (const std::exception& exception) {
		what = exception.what();
	} catch (...) {}
	Log(std::string(where) + ": " + what);
}

void SetLogListener(std::function<void(std::string_view)> next) {
	std::scoped_lock lock(mutex);
	listener = std::move(next);
}
