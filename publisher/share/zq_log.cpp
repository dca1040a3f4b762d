/*
 * Sends a log line to the console and appends it to ZQApi.log in the sdk folder. The first Write
 * also calls Begin, which shortens an overlong file and adds a header; hasBegun stays false if
 * that fails, so the next Write tries again.
 */
#include "publisher/share/zq_log.h"

#include "platform/files.h"
#include "platform/log.h"

#include <cmath>
#include <ctime>
#include <fmt/chrono.h>
#include <fstream>

namespace fs = std::filesystem;

namespace share {

namespace {

constexpr std::size_t trimFrom = 1 << 20, keptBytes = 512 << 10;

std::tm LocalTime(double now) {
	const std::time_t seconds = std::time_t(now);
	std::tm time{};
	::localtime_r(&seconds, &time);
	return time;
}

void Trim(const fs::path& file) {
	std::error_code error;
	// For a missing file file_size returns the largest value and sets error, so the second test is
	// the one that leaves.
	if (fs::file_size(file, error) <= trimFrom || error) return;
	std::string tail(keptBytes, '\0');
	std::ifstream stream(file, std::ios::binary);
	// Keeps the last 512 KiB of a file over 1 MiB; the cut can fall inside a line.
	stream.seekg(-std::streamoff(keptBytes), std::ios::end);
	if (stream.read(tail.data(), std::streamsize(tail.size()))) WriteFile(file, AsBytes(tail));
}

} // namespace

bool ZQApiLog::Begin() {
	const fs::path file = platform.folders.sdk / "ZQApi.log";
	Trim(file);
	return AppendFile(
		file, AsBytes(fmt::format("\n\n\n\n\n********** BEGIN LOG ON {:%Y-%m-%d %H:%M:%S} **********\n",
				  LocalTime(platform.clock.Now()))));
}

void ZQApiLog::Write(std::string_view text, const char* path, int line) {
	const double now = platform.clock.Now();
	const std::string stamp =
		fmt::format("{:%Y-%m-%d:%H:%M:%S}:{:03}", LocalTime(now), int((now - std::floor(now)) * 1000));
	std::string_view file = path;
	// Without a slash rfind gives npos, and npos + 1 is 0, so the path stays whole.
	file.remove_prefix(file.rfind('/') + 1);
	const std::string message = fmt::format("-ZQAPI- {}:{} {}", file.substr(0, 63), line, text);
	Log(stamp + " " + message);
	if (hasBegun || (hasBegun = Begin()))
		AppendFile(platform.folders.sdk / "ZQApi.log", AsBytes(stamp + message + "\n"));
}

} // namespace share
