#pragma once

#include "game/core/watchdog.h"

#include <fmt/format.h>
#include <source_location>

// Lines of the log that say where in the code they come from, for what only a programmer can mend.
namespace CallLogger {

inline bool enabled = true;

inline void Log(std::string_view message, std::source_location from = std::source_location::current()) {
	if (!enabled) return;
	const std::string_view file = from.file_name();
	Watchdog::Log(fmt::format("{}: {}: {}", file.substr(file.rfind('/') + 1), from.function_name(), message));
}

} // namespace CallLogger
