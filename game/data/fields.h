/*
 * Turns records into JSON, lines and parameters, and back. A record lists its members in one
 * static template, and a reader or writer is passed in as a callable that returns itself, so that
 * calls chain. The type of each member picks the overload that converts it, and nested records and
 * lists recurse. Lines depend on the order of the list, while JSON and parameters go by name.
 * Readers hold a reference or view of their source, which must outlive them.
 */
#pragma once

#include "platform/json.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

// A record names its members once:
//
//     static void Fields(auto& r, auto& field) { field("uid", r.uid)("name", r.name); }  // JSON, parameters
//     static void Columns(auto& r, auto& column) { column(r.id)(r.name); }               // lines: 7|Ann
//
// Everything that reads or writes a record goes through these, on both ends of the wire.
// Reading is lenient: what is absent or of another type leaves the member as it was.

using Params = std::vector<std::pair<std::string, std::string>>;

// Declared early because the concepts below use them before they are defined.
class JsonReader;
class LineReader;

// Tests just whether the call fits. As Fields returns void, its body isn't instantiated here, so
// the still incomplete JsonReader is enough; a Fields that returned auto would need the body at
// this point.
template <class T>
concept JsonRecord = requires(T record, JsonReader& reader) {
	T::Fields(record, reader);
};
template <class T>
concept LineRecord = requires(T record, LineReader& reader) {
	T::Columns(record, reader);
};

// An enumeration travels as text when NamesOf(value) lists its names in order.
template <class T>
concept NamedEnum = std::is_enum_v<T> && requires(T value) {
	NamesOf(value).size();
};

template <NamedEnum E> std::string_view NameOf(E value) {
	const auto names = NamesOf(value);
	const auto index = static_cast<std::size_t>(value);
	// A value beyond the names goes out as the first one, so the list of names must not be empty.
	return index < names.size() ? names[index] : names[0];
}

template <NamedEnum E> std::optional<E> EnumNamed(std::string_view name) {
	const auto names = NamesOf(E{});
	const auto found = std::find(names.begin(), names.end(), name);
	if (found == names.end()) return {};
	// The place in the list is the value, so the enumeration must count up from 0 without gaps.
	return static_cast<E>(found - names.begin());
}

inline int ClampToInt(double value) {
	// Casting NaN or a number beyond the range of int is undefined, so both are dealt with before
	// the cast.
	if (std::isnan(value)) return 0;
	return static_cast<int>(
		std::clamp<double>(value, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

// The whole text must be a number of the type; else the value stays.
template <class T> bool ParseNumber(std::string_view text, T& value) {
	const char* end = text.data() + text.size();
	// Parsed into a local, because "12x" yields 12 before it stops at the x, and value must not
	// change then.
	T number{};
	const auto [stopped, error] = std::from_chars(text.data(), end, number);
	if (error != std::errc{} || stopped != end) return false;
	value = number;
	return true;
}

// JSON

class JsonReader {
public:
	explicit JsonReader(const Json& object, int depth = 0) : object(object), depth(depth) {}

	template <class T> JsonReader& operator()(const char* name, T& value) {
		if (const auto found = object.find(name); found != object.end()) Read(*found, value);
		return *this;
	}

	void Read(const Json& json, int& value) const;
	void Read(const Json& json, double& value) const;
	void Read(const Json& json, bool& value) const;
	void Read(const Json& json, std::string& value) const;
	void Read(const Json& json, Json& value) const { value = json; }

	template <NamedEnum E> void Read(const Json& json, E& value) const {
		// A text that names nothing resets the member to E{}, while JSON of another type leaves it
		// alone.
		if (json.is_string()) value = EnumNamed<E>(json.get_ref<const std::string&>()).value_or(E{});
	}
	template <JsonRecord T> void Read(const Json& json, T& value) const {
		// Bounds the recursion when records contain their own kind through pointers; what lies
		// deeper is not read.
		if (!json.is_object() || depth >= deepest) return;
		JsonReader inner(json, depth + 1);
		T::Fields(value, inner);
	}
	template <class T> void Read(const Json& json, std::optional<T>& value) const {
		// The optional is filled before reading, so a value of the wrong type still leaves it set,
		// with a default inside. Null leaves it as it was.
		if (!json.is_null()) Read(json, value.emplace());
	}
	template <class T> void Read(const Json& json, std::shared_ptr<T>& value) const {
		// The depth is checked here as well, so that beyond the limit the pointer stays as it was
		// instead of getting an empty record.
		if (json.is_null() || depth >= deepest) return;
		value = std::make_shared<T>();
		Read(json, *value);
	}
	template <class T> void Read(const Json& json, std::vector<T>& value) const {
		if (!json.is_array()) return;
		// The list is replaced, not added to. An item that can't be read keeps its place as a
		// default: ["a", 5] read as ints gives 0 and 5.
		value.clear();
		value.reserve(json.size());
		for (const Json& item : json) Read(item, value.emplace_back());
	}

private:
	static constexpr int deepest = 32;
	const Json& object;
	int depth;
};

class JsonWriter {
public:
	Json object = Json::object();

	template <class T> JsonWriter& operator()(const char* name, const T& value) {
		// Recognises an optional or a shared_ptr by a member of its own. An empty one is left out
		// rather than written as null.
		if constexpr (
			requires { value.has_value(); } || requires { value.use_count(); }) {
			if (value) object[name] = Write(*value);
		} else {
			object[name] = Write(value);
		}
		return *this;
	}

	template <class T> static Json Write(const T& value) {
		if constexpr (JsonRecord<T>) {
			JsonWriter inner;
			T::Fields(value, inner);
			// A member of a local isn't moved by itself on return; without this the whole object
			// would be copied.
			return std::move(inner.object);
		} else if constexpr (NamedEnum<T>) {
			return std::string(NameOf(value));
		} else {
			return value;
		}
	}
	// More specialised than the template above, so lists land here and the records or enumerations
	// in them are converted one by one.
	template <class T> static Json Write(const std::vector<T>& values) {
		Json array = Json::array();
		for (const T& value : values) array.push_back(Write(value));
		return array;
	}
};

template <class T> Json ToJson(const T& value) { return JsonWriter::Write(value); }
template <class T> T FromJson(const Json& json) {
	T value{};
	// Read doesn't look at the reader's own object, so this simply starts at depth 0 with a top
	// value of whatever type.
	JsonReader(json).Read(json, value);
	return value;
}

// Lines

// Splits a line without copying; "-" stands for an absent number or text.
class LineReader {
public:
	explicit LineReader(std::string_view line) : rest(line) {}

	// Takes the next column. "7|-|Ann" read into a number, a number and a text sets 7, leaves the
	// second as it was and sets "Ann", with three columns counted.
	template <class T> LineReader& operator()(T& value) {
		// Members beyond the end of the line keep their values and aren't counted, so columns at
		// the end may be missing as far as leastColumns allows.
		if (atEnd) return *this;
		const std::size_t end = rest.find('|');
		const std::string_view text = rest.substr(0, end);
		// An empty rest can't serve as the sign of the end: "7|" has a second, empty column that
		// is still to be read.
		atEnd = end == std::string_view::npos;
		if (!atEnd) rest.remove_prefix(end + 1);
		++columns;
		if (text != "-" && !Read(text, value)) bad = true;
		return *this;
	}

	bool IsGood(int least) const { return !bad && columns >= least; }

private:
	static bool Read(std::string_view text, int& value) { return ParseNumber(text, value); }
	static bool Read(std::string_view text, float& value) { return ParseNumber(text, value); }
	static bool Read(std::string_view text, bool& value);
	static bool Read(std::string_view text, std::string& value);
	static bool Read(std::string_view text, std::vector<int>& value);

	std::string_view rest;
	bool atEnd = false, bad = false;
	int columns = 0;
};

class LineWriter {
public:
	std::string line;

	template <class T> LineWriter& operator()(const T& value) {
		// A flag rather than a test for an empty line, since an empty first text still needs the
		// separator after it.
		if (!first) line += '|';
		first = false;
		Write(value);
		return *this;
	}

private:
	void Write(int value) { line += std::to_string(value); }
	void Write(bool value) { line += value ? '1' : '0'; }
	void Write(float value);
	void Write(const std::string& value);
	void Write(const std::vector<int>& value);

	bool first = true;
};

// False when the line lacks a column that T::leastColumns asks for, or one is no number where it should be.
template <LineRecord T> bool ReadLine(std::string_view line, T& record) {
	LineReader reader(line);
	T::Columns(record, reader);
	// Even when this is false, the columns that could be read have already been stored in the
	// record.
	return reader.IsGood(T::leastColumns);
}

template <LineRecord T> std::string ToLine(const T& record) {
	LineWriter writer;
	T::Columns(record, writer);
	return std::move(writer.line);
}

void LogBadLine(std::string_view line);

// Bad lines are skipped and logged; of two lines with one id the later holds.
template <class T> std::map<int, T> ReadTable(const std::vector<std::string>& lines) {
	std::map<int, T> table;
	for (const std::string& line : lines) {
		// Made anew for each line, so that absent columns get the defaults of T and not the values
		// of the line before.
		T record;
		// The hint at the end makes lines in ascending order of id cheap to insert; any other
		// order works too.
		if (ReadLine(line, record))
			table.insert_or_assign(table.end(), record.id, std::move(record));
		else
			LogBadLine(line);
	}
	return table;
}

// Parameters

std::string JoinNumbers(const std::vector<int>& numbers, char separator = ',');
// Pieces that are no number are skipped.
std::vector<int> SplitNumbers(std::string_view text, char separator = ',');

class ParamWriter {
public:
	Params params;

	ParamWriter& operator()(const char* name, const std::string& value) { return Add(name, value); }
	ParamWriter& operator()(const char* name, int value) { return Add(name, std::to_string(value)); }
	ParamWriter& operator()(const char* name, bool value) { return Add(name, value ? "1" : "0"); }
	ParamWriter& operator()(const char* name, const std::vector<int>& value) {
		return Add(name, JoinNumbers(value));
	}
	// An empty optional writes nothing. A record in an optional is written flat, its members
	// standing beside the others, so their names must differ from all the rest.
	template <class T> ParamWriter& operator()(const char* name, const std::optional<T>& value) {
		if (!value) return *this;
		if constexpr (JsonRecord<T>)
			T::Fields(*value, *this);
		else
			(*this)(name, *value);
		return *this;
	}

private:
	ParamWriter& Add(const char* name, std::string value) {
		params.emplace_back(name, std::move(value));
		return *this;
	}
};

class ParamReader {
public:
	explicit ParamReader(const std::map<std::string, std::string>& params) : params(params) {}

	template <class T> ParamReader& operator()(const char* name, T& value) {
		if (const auto found = params.find(name); found != params.end()) Read(found->second, value);
		return *this;
	}
	// The counterpart of the flat writing: nothing tells whether a record was sent, so it is
	// always made and filled from the names that are there. A plain value is set only when its
	// name is present.
	template <class T> ParamReader& operator()(const char* name, std::optional<T>& value) {
		if constexpr (JsonRecord<T>)
			T::Fields(value.emplace(), *this);
		else if (params.contains(name))
			(*this)(name, value.emplace());
		return *this;
	}

private:
	static void Read(const std::string& text, std::string& value) { value = text; }
	// A text that is no number leaves the value as it was.
	static void Read(const std::string& text, int& value) { ParseNumber(text, value); }
	static void Read(const std::string& text, bool& value) { value = text == "1"; }
	static void Read(const std::string& text, std::vector<int>& value) { value = SplitNumbers(text); }

	const std::map<std::string, std::string>& params;
};

template <JsonRecord T> Params ToParams(const T& record) {
	ParamWriter writer;
	T::Fields(record, writer);
	return std::move(writer.params);
}

template <class T> T FromParams(const std::map<std::string, std::string>& params) {
	T record;
	ParamReader reader(params);
	T::Fields(record, reader);
	return record;
}
