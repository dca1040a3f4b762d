#pragma once

#include <cstddef>
#include <string>
#include <string_view>

// The newest lines of the log, kept for a report that the player asks for. A note is only kept, not written
// to the console.
enum class LogLevel { First, Second, Third, Exception };
void LogNote(std::string_view line, LogLevel level = LogLevel::First);

std::string KeptLog(); // newest first: "LEVEL: [MILLISECONDS SINCE THE FIRST] LINE"
void ClearKeptLog();
void LimitKeptLog(std::size_t lines); // 2000 at first; 0: no limit
