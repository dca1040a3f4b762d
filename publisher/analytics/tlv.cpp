/*
 * Writes values as a head followed by big-endian content, and reads them back. The writer only
 * appends. The reader moves one position forward: Find skips to the wanted tag and stops before
 * its head, then a Read takes the head, checks the type and takes the content. Both the counts and
 * the bytes are checked against what is left, so a damaged input ends in a TlvDecodeException.
 */
#include "publisher/analytics/tlv.h"

#include <algorithm>
#include <bit>
#include <fmt/format.h>

namespace analytics {

namespace {

constexpr std::size_t longestText = 100 << 20;
constexpr int deepestLevel = 64;
constexpr int firstLongTag = 15; // takes a byte of its own

template <class... Args> [[noreturn]] void Throw(fmt::format_string<Args...> format, Args&&... args) {
	throw TlvDecodeException(fmt::format(format, std::forward<Args>(args)...));
}

} // namespace

void TlvWriter::Head(TlvType type, int tag) {
	// The tag is in the upper four bits, the type in the lower. Tag 3 with Int16 is the single
	// byte 0x31; tag 20 with Int32 is 0xF2 0x14. A tag must fit into one byte.
	bytes.push_back(std::byte(std::min(tag, firstLongTag) << 4 | int(type)));
	if (tag >= firstLongTag) bytes.push_back(std::byte(tag));
}

void TlvWriter::Number(std::uint64_t value, int size) {
	while (size-- > 0) bytes.push_back(std::byte(value >> 8 * size));
}

void TlvWriter::Integer(int tag, std::int64_t value) {
	// Zero is a head without content.
	if (value == 0) return Head(TlvType::Zero, tag);
	// The results 0 to 3 are both the TlvType from Int8 to Int64 and the power of two of the size.
	// 200 doesn't survive the cast to 8 bits, so it becomes Int16 with the bytes 00 C8.
	const int size = value == std::int8_t(value)    ? 0
					 : value == std::int16_t(value) ? 1
					 : value == std::int32_t(value) ? 2
													: 3;
	Head(TlvType(size), tag);
	Number(std::uint64_t(value), 1 << size);
}

void TlvWriter::Write(int tag, float value) {
	Head(TlvType::Float, tag);
	Number(std::bit_cast<std::uint32_t>(value), 4);
}

void TlvWriter::Write(int tag, const std::string& text) {
	if (text.size() > longestText) Throw("invalid string size, tag: {}, size: {}", tag, text.size());
	const bool isShort = text.size() < 256;
	Head(isShort ? TlvType::ShortText : TlvType::LongText, tag);
	Number(text.size(), isShort ? 1 : 4);
	const ByteView content = AsBytes(text);
	bytes.insert(bytes.end(), content.begin(), content.end());
}

void TlvWriter::Write(int tag, const Bytes& value) {
	Head(TlvType::Bytes, tag);
	// The contents carry the head of one Int8 element, then their size as an integer, then the raw
	// bytes. Three bytes under tag 2 begin with 2D 00 00 03.
	Head(TlvType::Int8, 0);
	Write(0, value.size());
	bytes.insert(bytes.end(), value.begin(), value.end());
}

ByteView TlvReader::Take(std::size_t size) {
	// Compared with what is left, not by adding to place, so that a huge size can't overflow the
	// sum.
	if (size > Left()) ThrowOverflow();
	const ByteView taken = bytes.subspan(place, size);
	place += size;
	return taken;
}

std::uint64_t TlvReader::Number(int size) {
	std::uint64_t value = 0;
	for (const std::byte byte : Take(std::size_t(size))) value = value << 8 | std::uint64_t(byte);
	return value;
}

TlvReader::FieldHead TlvReader::TakeHead() {
	const auto first = int(Number(1));
	const int tag = first >> 4;
	return {TlvType(first & 15), tag < firstLongTag ? tag : int(Number(1))};
}

bool TlvReader::Find(int tag) {
	try {
		while (true) {
			const std::size_t start = place;
			const FieldHead head = TakeHead();
			if (head.tag >= tag || head.type == TlvType::End) {
				// Back to the head, because Read takes it again; a field with a higher tag stays
				// there for a later call. Skipped fields are gone, which is why tags must be asked
				// for in ascending order.
				place = start;
				return head.tag == tag;
			}
			Skip(head.type, 0);
		}
	} catch (const TlvDecodeException&) {
		// Damage met while skipping counts as absence too: a required field then throws, an
		// optional one takes its fallback.
		return false; // the bytes end before it
	}
}

void TlvReader::Skip(TlvType type, int level) {
	// Bounds the recursion, which the input would otherwise control.
	if (level == deepestLevel) Throw("fields nested too deeply");
	const auto skipFields = [&](std::int64_t count) {
		while (count-- > 0) Skip(TakeHead().type, level + 1);
	};
	switch (type) {
	case TlvType::Int8: Take(1); return;
	case TlvType::Int16: Take(2); return;
	case TlvType::Int32:
	case TlvType::Float: Take(4); return;
	case TlvType::Int64:
	case TlvType::Double: Take(8); return;
	case TlvType::ShortText: Take(Number(1)); return;
	case TlvType::LongText: Take(Number(4)); return;
	// A map has a key and a value for each entry. The product is taken in 64 bits because twice a
	// large int would overflow.
	case TlvType::Map: skipFields(2 * std::int64_t(Count(0, type))); return;
	case TlvType::List: skipFields(Count(0, type)); return;
	// Inner records are skipped whole by the recursion, so the first End that SkipToEnd sees is
	// this record's own.
	case TlvType::Begin: SkipToEnd(level + 1); return;
	case TlvType::End:
	case TlvType::Zero: return;
	case TlvType::Bytes:
		if (const TlvType inner = TakeHead().type; inner != TlvType::Int8)
			Throw("skipField with invalid type, type value: {}, {}.", int(type), int(inner));
		Take(std::size_t(Count(0, type)));
		return;
	}
	Throw("skipField with invalid type, type value:{}.", int(type));
}

void TlvReader::SkipToEnd(int level) {
	for (TlvType type; (type = TakeHead().type) != TlvType::End;) Skip(type, level);
}

void TlvReader::ThrowOverflow() const { Throw("buffer overflow when peekBuf, over {}.", bytes.size()); }

void TlvReader::ThrowMissing(int tag, bool isChar) {
	Throw("require field not exist, tag: {}{}", tag, isChar ? "." : "");
}

void TlvReader::ThrowMismatch(const char* name, int tag, TlvType found) {
	Throw("read '{}' type mismatch, tag: {}, get type: {}.", name, tag, int(found));
}

void TlvReader::Expect(TlvType wanted, int tag, const char* name) {
	if (const TlvType type = TakeHead().type; type != wanted) ThrowMismatch(name, tag, type);
}

std::int64_t TlvReader::Integer(int tag, int size, const char* name) {
	const TlvType type = TakeHead().type;
	if (type == TlvType::Zero) return 0;
	// Types that aren't integers get 16, more than any wanted size, and so end as a mismatch. A
	// shorter integer fits a longer field, but not the other way round.
	const int found = type <= TlvType::Int64 ? 1 << int(type) : 16;
	if (found > size) ThrowMismatch(name, tag, type);
	const int unused = 64 - 8 * found;
	// Shifting up and back down extends the sign: the single byte 0xFE goes through 56 bits and
	// comes out as -2.
	return std::int64_t(Number(found) << unused) >> unused;
}

int TlvReader::Count(int tag, TlvType type) {
	int count = 0;
	(*this)(0, count);
	if (count < 0 && type == TlvType::Map) Throw("invalid map, tag: {}, size: {}", tag, count);
	if (count < 0)
		Throw(
			"invalid size, tag: {}, type: {}, size: {}", tag, type == TlvType::Bytes ? "13, 0" : "9", count);
	// Each element takes at least a byte, so a larger count is false. Checking here keeps a list
	// that claims a million elements in ten bytes from allocating them.
	if (std::size_t(count) > Left()) ThrowOverflow();
	return count;
}

void TlvReader::Read(int tag, float& value) {
	const TlvType type = TakeHead().type;
	if (type != TlvType::Float && type != TlvType::Zero) ThrowMismatch("Float", tag, type);
	value = type == TlvType::Zero ? 0 : std::bit_cast<float>(std::uint32_t(Number(4)));
}

void TlvReader::Read(int tag, std::string& text) {
	const TlvType type = TakeHead().type;
	if (type != TlvType::ShortText && type != TlvType::LongText) ThrowMismatch("string", tag, type);
	const std::size_t size = Number(type == TlvType::ShortText ? 1 : 4);
	if (size > longestText) Throw("invalid string size, tag: {}, size: {}", tag, size);
	text = AsText(Take(size));
}

void TlvReader::Read(int tag, Bytes& value) {
	const TlvType type = TakeHead().type;
	if (type == TlvType::Bytes) {
		if (const TlvType inner = TakeHead().type; inner != TlvType::Int8)
			Throw("type mismatch, tag: {}, type: {}, {}", tag, int(type), int(inner));
		const ByteView content = Take(std::size_t(Count(tag, type)));
		value.assign(content.begin(), content.end());
		return;
	}
	// A list of single numbers is accepted as well, each with its own head.
	if (type != TlvType::List) Throw("type mismatch, tag: {}, type: {}", tag, int(type));
	value.assign(std::size_t(Count(tag, type)), {});
	for (std::byte& byte : value) {
		std::int8_t number;
		(*this)(0, number);
		byte = std::byte(number);
	}
}

} // namespace analytics
