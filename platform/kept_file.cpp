/*
 * Reads and writes a file along with a copy that ends in a 16-digit sum. The file itself bears no
 * sum, so ReadKeptFile judges by the copy: it returns that only when its sum fits, it differs from
 * the file and the file isn't clearly newer.
 */
#include "platform/kept_file.h"

#include "platform/log.h"
#include "platform/text.h"

#include <chrono>
#include <fmt/format.h>

namespace fs = std::filesystem;

static constexpr std::size_t sumSize = 16;

static std::string SumOf(ByteView content) { return fmt::format("{:016x}", Hash64(AsText(content))); }

static fs::path CopyOf(const fs::path& file) { return file.string() + ".copy"; }

// Damage leaves the time of a file as it was.
static bool IsWrittenSince(const fs::path& file) {
	// The file is written after its copy and so may be slightly newer; only a lead of more than 10
	// seconds counts as somebody else's change.
	constexpr std::chrono::seconds forBoth(10);
	std::error_code error;
	const auto time = fs::last_write_time(file, error), ours = fs::last_write_time(CopyOf(file), error);
	return !error && time > ours + forBoth;
}

std::optional<Bytes> ReadKeptFile(const fs::path& file, std::size_t limit) {
	auto own = ReadFile(file, limit), copy = ReadFile(CopyOf(file), limit + sumSize);
	if (!copy || copy->size() < sumSize) return own;
	const std::string sum(AsText(ByteView(*copy).last(sumSize)));
	copy->resize(copy->size() - sumSize);
	if (sum != SumOf(*copy) || own == copy || IsWrittenSince(file)) return own;
	LogOnce(file.string() + " was damaged or missing; its copy goes on");
	return copy;
}

// The copy first: it is never older than the file.
bool WriteKeptFile(const fs::path& file, ByteView content, FileMode mode) {
	Bytes copy(content.begin(), content.end());
	const Bytes sum = ToBytes(SumOf(content));
	copy.insert(copy.end(), sum.begin(), sum.end());
	// If the copy can't be written, the file stays untouched.
	return WriteFile(CopyOf(file), copy, mode) && WriteFile(file, content, mode);
}
