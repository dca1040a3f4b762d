/*
 * Stores a pasteboard as one file, written as a property list that maps the item's type to its
 * bytes. Set and Remove are both an Update with a fixed outcome, so each change is made under the
 * folder's lock. Get takes no lock itself, which lets Update call it while holding one.
 */
#include "platform/pasteboard.h"

#include "platform/files.h"
#include "platform/log.h"
#include "platform/plist.h"
#include "platform/text.h"

#include <unistd.h>

namespace fs = std::filesystem;

namespace {

constexpr std::size_t maxSize = 32 << 20;
constexpr double patience = 1; // seconds: a peer that hangs must not stop the game for good

} // namespace

std::optional<Bytes> Pasteboard::Get(std::string_view type) const {
	const auto content = ReadFile(file, maxSize);
	const auto items = content ? ReadPlist(*content) : std::nullopt;
	// A missing file, a malformed list and an item of another type all end as none.
	const Bytes* item = items ? items->Find<Bytes>(type) : nullptr;
	return item ? std::optional(*item) : std::nullopt;
}

bool Pasteboard::Set(std::string_view type, ByteView item) {
	return Update(type, [&](const auto&) { return Bytes(item.begin(), item.end()); });
}

bool Pasteboard::Remove(std::string_view type) {
	return Update(type, [](const auto&) { return std::nullopt; });
}

bool Pasteboard::Update(std::string_view type, const Change& change) {
	const FolderLock lock(file.parent_path(), patience);
	if (!lock.IsHeld()) {
		LogOnce("The pasteboards can't be written");
		return false;
	}
	auto before = Get(type);
	const bool isThere = before.has_value();
	auto after = change(std::move(before));
	// The file goes only if it held this type; when there was nothing to remove, that counts as
	// success.
	if (!after) return !isThere || ::unlink(file.c_str()) == 0;
	const Bytes content = WritePlist({Plist::Map{{std::string(type), {*std::move(after)}}}});
	return content.size() <= maxSize && WriteFile(file, content, FileMode::OwnerOnly);
}

Pasteboard Pasteboards::Named(std::string_view name) const {
	// Hex keeps slashes in a name out of the path, and the prefix keeps it apart from the general
	// board: "ab" becomes "named-6162".
	return Pasteboard(folder / ("named-" + ToHex(AsBytes(name))));
}
