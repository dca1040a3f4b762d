/*
 * Stores a class's fields under their keys in a keyed archive object and reads them back through
 * the same calls. The two sides differ over what is absent: the writer leaves an empty entry, the
 * reader leaves the field as it was, so defaults survive an incomplete archive.
 */
#pragma once

#include "platform/plist.h"
#include "publisher/share/values.h"

namespace share {

inline Plist KeyedObject(const char* name) { return {Plist::Map{{"$class", {std::string(name)}}}}; }

// A class lists its fields once, for both of these: one fills a keyed object, the other takes from one what
// fits.
struct ArchiveWriter {
	Plist::Map& to;

	// Indexing comes before the test, so an absent value still gets its key, with an empty Plist.
	template <class T> void operator()(const char* key, const std::optional<T>& value) {
		Plist& field = to[key];
		if (value) field.value = *value;
	}
	void operator()(const char* key, bool flag) { to[key] = {flag}; }
	void operator()(const char* key, int number) { to[key] = {std::int64_t(number)}; }
	void operator()(const char* key, std::uint32_t number) { to[key] = {std::int64_t(number)}; }
	void Url(const char* key, const Text& url) {
		Plist& field = to[key];
		if (url)
			field.value =
				Plist::Map{{"$class", {std::string("NSURL")}}, {"NS.base", {}}, {"NS.relative", {*url}}};
	}
};

struct ArchiveReader {
	const Plist& from;

	template <class T> void operator()(const char* key, std::optional<T>& value) {
		if (const auto* found = from.Find<T>(key)) value = *found;
	}
	void operator()(const char* key, bool& flag) {
		if (const auto* found = from.Find<bool>(key)) flag = *found;
	}
	// Integers are stored with 64 bits and narrowed here. A bool never gets this far, because the
	// overload above is preferred to a template.
	template <class Number> void operator()(const char* key, Number& number) {
		if (const auto* found = from.Find<std::int64_t>(key)) number = Number(*found);
	}
	void Url(const char* key, Text& url) {
		const Plist* object = from.Find(key);
		if (object) ArchiveReader{*object}("NS.relative", url);
	}
};

} // namespace share
