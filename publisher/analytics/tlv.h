/*
 * Lets one Fields method serve both directions: TlvWriter and TlvReader are called with the same
 * tags and members, and overloads of Write and Read choose the form by the member's type. Lists,
 * maps and nested records call back into the same overloads for their contents. ToTlv and FromTlv
 * are the entrances for a whole record, whose outermost fields stand bare, without Begin and End.
 */
#pragma once

#include "platform/basics.h"

#include <concepts>
#include <cstdint>
#include <map>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

// The publisher's binary format: every value has a head with its type and tag. A record names its fields
// once, by ascending tag, for reading and writing alike:
//
//	void Fields(auto& field) {
//		field(0, name);
//		field.Optional(1, count);
//	}
namespace analytics {

struct TlvException : std::runtime_error {
	using runtime_error::runtime_error;
};
// The only kind that Find takes for a missing field; those who apply strategies catch its base.
struct TlvDecodeException : TlvException {
	using TlvException::TlvException;
};

// The values are written into the lower four bits of each head, and the integer code relies on
// Int8 to Int64 being 0 to 3. Reordering them would make stored records unreadable.
enum class TlvType : std::uint8_t {
	Int8,
	Int16,
	Int32,
	Int64,
	Float,
	Double,
	ShortText,
	LongText,
	Map,
	List,
	Begin,
	End,
	Zero,
	Bytes,
};

class TlvWriter {
public:
	Bytes bytes;

	void operator()(int tag, const auto& value) { Write(tag, value); }
	// Always written, even when it equals the fallback, which matters only to the reader.
	void Optional(int tag, const auto& value, const auto&...) { Write(tag, value); }

	// The bare fields.
	template <class Record> void WriteFields(const Record& record) {
		const_cast<Record&>(record).Fields(*this); // a writer changes nothing
	}

private:
	void Head(TlvType type, int tag);
	void Number(std::uint64_t value, int size);
	void Integer(int tag, std::int64_t value); // as short as it can be

	void Write(int tag, std::integral auto value) { Integer(tag, std::int64_t(value)); }
	void Write(int tag, float value);
	void Write(int tag, const std::string& text);
	void Write(int tag, const Bytes& value);
	template <class T> void Write(int tag, const std::vector<T>& list) {
		Head(TlvType::List, tag);
		Write(0, list.size());
		for (const T& element : list) Write(0, element);
	}
	template <class Key, class Value> void Write(int tag, const std::map<Key, Value>& map) {
		Head(TlvType::Map, tag);
		Write(0, map.size());
		for (const auto& [key, value] : map) {
			Write(0, key);
			Write(1, value);
		}
	}
	// Strings are classes too, but the plain overload above wins over this template.
	template <class Record>
	requires std::is_class_v<Record>
	void Write(int tag, const Record& record) {
		Head(TlvType::Begin, tag);
		WriteFields(record);
		// The closing head lets a reader find the end of a record with fields it doesn't know.
		Head(TlvType::End, 0);
	}
};

// Throws TlvDecodeException at whatever isn't as it should be. The bytes must outlive it.
class TlvReader {
public:
	explicit TlvReader(ByteView bytes) : bytes(bytes) {}

	template <class T> void operator()(int tag, T& value) {
		if (!Find(tag)) ThrowMissing(tag, isChar<T>);
		Read(tag, value);
	}
	// The fallback takes no part in deducing T, so a plain literal can be given for a member of
	// another type and is converted.
	template <class T> void Optional(int tag, T& value, std::type_identity_t<T> fallback = {}) {
		if (Find(tag))
			Read(tag, value);
		else
			value = std::move(fallback);
	}

private:
	struct FieldHead {
		TlvType type;
		int tag;
	};
	template <class T> static constexpr bool isChar = std::integral<T> && sizeof(T) == 1;

	// Can't wrap around, since place moves past the end in no case.
	std::size_t Left() const { return bytes.size() - place; }
	FieldHead TakeHead();
	ByteView Take(std::size_t size);
	std::uint64_t Number(int size);
	bool Find(int tag); // skips what comes before it
	void Skip(TlvType type, int level);
	void SkipToEnd(int level);
	[[noreturn]] void ThrowOverflow() const;
	[[noreturn]] static void ThrowMissing(int tag, bool isChar);
	[[noreturn]] static void ThrowMismatch(const char* name, int tag, TlvType found);
	void Expect(TlvType wanted, int tag, const char* name);
	std::int64_t Integer(int tag, int size, const char* name);
	int Count(int tag, TlvType type); // of elements, each at least one byte long

	template <std::integral T> void Read(int tag, T& value) {
		// Indexed by the size less one, so 4 bytes give "Int32". The names are only for the error
		// texts.
		constexpr const char* names[] = {"Char", "Short", "", "Int32", "", "", "", "Int64"};
		value = T(Integer(tag, sizeof(T), names[sizeof(T) - 1]));
	}
	void Read(int tag, float& value);
	void Read(int tag, std::string& text);
	void Read(int tag, Bytes& value);
	template <class T> void Read(int tag, std::vector<T>& list) {
		Expect(TlvType::List, tag, "vector");
		const int count = Count(tag, TlvType::List);
		list.clear();
		// Elements all have tag 0, so each call finds its element at once, without skipping.
		for (int i = 0; i < count; ++i) (*this)(0, list.emplace_back());
	}
	template <class Key, class Value> void Read(int tag, std::map<Key, Value>& map) {
		Expect(TlvType::Map, tag, "map");
		const int count = Count(tag, TlvType::Map);
		map.clear();
		for (int i = 0; i < count; ++i) {
			std::pair<Key, Value> entry;
			(*this)(0, entry.first);
			(*this)(1, entry.second);
			map.insert(std::move(entry)); // of equal keys the first counts
		}
	}
	template <class Record>
	requires std::is_class_v<Record>
	void Read(int tag, Record& record) {
		Expect(TlvType::Begin, tag, "struct");
		// Find stops at End, so a field missing here isn't sought in the enclosing record.
		record.Fields(*this);
		// Passes over fields that Fields didn't ask for, then End itself, so that the outer record
		// goes on at its next field.
		SkipToEnd(0);
	}

	const ByteView bytes;
	std::size_t place = 0;
};

template <class Record> Bytes ToTlv(const Record& record) {
	TlvWriter writer;
	writer.WriteFields(record);
	return std::move(writer.bytes);
}

// Fills a fresh record, so when reading throws, the caller's data is untouched. Bytes left over
// after the last field are ignored.
template <class Record> Record FromTlv(ByteView bytes) {
	Record record;
	TlvReader reader(bytes);
	record.Fields(reader);
	return record;
}

} // namespace analytics
