#pragma once

#include "platform/basics.h"

#include <filesystem>
#include <functional>
#include <optional>
#include <string_view>

// Where applications leave things for each other. It holds one item, under the name of its type, and outlives
// the program. Anybody may have written it, so trust nothing in it.
class Pasteboard {
public:
	explicit Pasteboard(std::filesystem::path file) : file(std::move(file)) {}

	std::optional<Bytes> Get(std::string_view type) const;
	bool Set(std::string_view type, ByteView); // in place of whatever it held; false when the disk refuses
	bool Remove(std::string_view type);        // leaves an item of another type

	// Gets the item and puts back what change makes of it; none removes it. Meanwhile nobody else can write.
	using Change = std::function<std::optional<Bytes>(std::optional<Bytes>)>;
	bool Update(std::string_view type, const Change& change);

private:
	const std::filesystem::path file;
};

class Pasteboards {
public:
	explicit Pasteboards(std::filesystem::path folder) : folder(std::move(folder)) {}

	Pasteboard General() const { return Pasteboard(folder / "general"); }
	Pasteboard Named(std::string_view name) const;

private:
	const std::filesystem::path folder;
};
