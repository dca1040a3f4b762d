#pragma once

#include "platform/basics.h"

#include <cstdint>
#include <map>
#include <variant>

struct PlistDate {
	double seconds = 0; // since 2001
	bool operator==(const PlistDate&) const = default;
};
struct PlistReference {
	std::uint64_t object = 0;
	bool operator==(const PlistReference&) const = default;
};

// A property list's value, as the publisher's apps and stored files have it.
struct Plist {
	using List = std::vector<Plist>;
	using Map = std::map<std::string, Plist, std::less<>>;

	std::variant<std::monostate, bool, std::int64_t, double, std::string, Bytes, PlistDate, PlistReference,
		List, Map>
		value;

	// What it holds, if it is of that type.
	template <class T> const T* As() const { return std::get_if<T>(&value); }
	// The member of a map; null when it is none or has no such member.
	const Plist* Find(std::string_view key) const;
	template <class T> const T* Find(std::string_view key) const {
		const Plist* member = Find(key);
		return member ? member->As<T>() : nullptr;
	}
	bool operator==(const Plist&) const = default;
};

// The binary form. None when the bytes are malformed, nested too deeply or far too many.
Bytes WritePlist(const Plist&);
std::optional<Plist> ReadPlist(ByteView);

// Keyed archives. An object is a map with its class name under "$class". Reading refuses objects of any class
// that isn't named.
Bytes WriteArchive(const Plist& root);
std::optional<Plist> ReadArchive(ByteView, const std::vector<std::string_view>& classes = {});
