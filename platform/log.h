#pragma once

#include <functional>
#include <string_view>

// Writes one line to the console. Never pass passwords or tokens.
void Log(std::string_view line);

// For what would repeat every frame: the same line appears once per run.
void LogOnce(std::string_view line);

// Inside a catch block: logs what was caught, of whatever type, as "WHERE: WHAT".
void LogException(std::string_view where);

// Hands on what LogException writes, from any thread; an empty one ends that.
void SetExceptionListener(std::function<void(std::string_view)> listener);

// Also hands every line to a listener, which may be called from any thread; an empty one ends that.
void SetLogListener(std::function<void(std::string_view)> listener);
