/*
 * Stores a JSON object with a sum of its content, as the same text in two files. ReadKept takes
 * the file if its sum fits, else the copy, which it also puts back in the file's place, else an
 * empty object.
 */
#include "platform/kept_json.h"

#include "platform/log.h"
#include "platform/text.h"

#include <fmt/format.h>

namespace fs = std::filesystem;

static constexpr const char* sumKey = "";

static std::string SumOf(const Json& object) { return fmt::format("{:016x}", Hash64(WriteJson(object))); }

static fs::path CopyOf(const fs::path& file) { return file.string() + ".copy"; }

// None when it has changed since it was written. One without a sum was written by hand, or long ago.
static std::optional<Json> Read(const fs::path& file) {
	const auto text = ReadTextFile(file);
	auto object = text ? ParseJson(*text) : std::nullopt;
	if (!object || !object->is_object()) return {};
	const auto sum = object->find(sumKey);
	if (sum == object->end()) return object;
	// Copied because erase destroys the member, which must go before the sum is computed again.
	const Json told = *sum;
	object->erase(sum);
	if (told != SumOf(*object)) return {};
	return object;
}

Json ReadKept(const fs::path& file) {
	if (auto object = Read(file)) return *object;
	std::error_code error;
	// A failed look counts as being there.
	const bool isThere = fs::exists(file, error) || error;
	if (auto copy = Read(CopyOf(file))) {
		Log(fmt::format("{} {}; its copy goes on", file.string(), isThere ? "was damaged" : "was missing"));
		fs::copy_file(CopyOf(file), file, fs::copy_options::overwrite_existing, error);
		return *copy;
	}
	if (isThere) SetAside(file);
	return Json::object();
}

bool WriteKept(const fs::path& file, Json object, FileMode mode) {
	// The right side is evaluated first, so the sum doesn't include itself.
	object[sumKey] = SumOf(object);
	const std::string text = WriteJson(object);
	return WriteFile(file, AsBytes(text), mode) && WriteFile(CopyOf(file), AsBytes(text), mode, Haste::Any);
}
