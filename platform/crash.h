#pragma once

#include "platform/shared.h"
#include "platform/thread.h"

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <utility>
#include <vector>

struct CrashThread {
	int id = 0;
	std::string name;
	std::vector<std::uint64_t> frames; // the innermost first; none when it could not be asked
};

struct CrashImage {
	std::string path;
	std::uint64_t start = 0, size = 0;
	std::string buildId; // 32 lower-case digits; zeros when the file has none
};

// The raw facts of a run that crashed. The report is made of them at the next start.
struct CrashRecord {
	std::string context; // what SetContext was told last
	int entries = 0;     // of the handler; from the second on it had crashed itself
	int signal = 0, code = 0;
	std::uint64_t address = 0;
	double time = 0; // seconds since 1970
	int thread = 0;  // the one that crashed
	std::vector<CrashThread> threads;
	std::vector<std::pair<std::string, std::uint64_t>> registers;
	std::string exceptionType, exceptionText; // of an exception that nobody caught
	std::vector<std::uint64_t> exceptionFrames;
	std::vector<CrashImage> images; // the program and its libraries

	const CrashImage* ImageAt(std::uint64_t address) const; // null outside of all
};

// Writes down what happened when the process dies of a fault or of an uncaught exception, and then lets it
// die. Threads need a SignalStack for that.
class CrashCapture {
public:
	explicit CrashCapture(std::filesystem::path folder) : folder(std::move(folder)) {}
	virtual ~CrashCapture() { Uninstall(); }

	// Takes the previous run's record out of the folder, then watches this run. Only one can be installed;
	// false when one is, or when the system refuses.
	virtual bool Install();
	virtual bool Uninstall(); // false when it wasn't installed
	// Of the previous run, for everyone who asks after Install.
	Shared<std::optional<CrashRecord>> last;

	// Kept for the record of a crash to come. Waits for the disk.
	void SetContext(std::string_view text);

private:
	std::optional<CrashRecord> TakeLast() const;

	const std::filesystem::path folder;
	bool isWatching = false;
};

// Reads what the handler wrote; the library's own format.
CrashRecord ReadCrashRecord(std::string_view text);
