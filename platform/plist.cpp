/*
 * Converts Plist values to and from binary property lists, and to and from keyed archives, which
 * are property lists whose objects refer to each other by number. Writer numbers the whole tree
 * before it writes a byte; Reader starts at the trailer and follows the offsets down from the
 * root. Archiver and Unarchiver rearrange Plist values only, and leave the bytes to the other two.
 * Both readers throw Malformed through Need on bad input, which ReadPlist and ReadArchive turn
 * into none, and each has a Budget for what it may produce.
 */
#include "platform/plist.h"

#include "platform/text.h"

#include <algorithm>
#include <bit>
#include <stdexcept>

namespace {

constexpr std::string_view magic = "bplist00";
constexpr std::size_t trailerSize = 32, maxObjects = 100'000, maxSize = 32 << 20;
// Also ends the reading of a list that names itself as its own part, which would otherwise recurse
// without end.
constexpr int maxDepth = 64;

// The upper four bits tell the kind, the lower four a size or a count. Null, False, True and Date
// are complete markers.
enum Marker : unsigned {
	Null = 0x00,
	False = 0x08,
	True = 0x09,
	Integer = 0x10,
	Real = 0x20,
	Date = 0x33,
	Data = 0x40,
	Ascii = 0x50,
	Utf16 = 0x60,
	Reference = 0x80,
	ListOf = 0xa0,
	MapOf = 0xd0,
};

struct Malformed : std::runtime_error {
	Malformed() : runtime_error("malformed property list") {}
};
void Need(bool holds) {
	if (!holds) throw Malformed();
}

// What one reading may make in all. A few bytes can name the same block again and again.
class Budget {
public:
	// Taking 0 bytes still counts an object, so empty values are limited as well. Comparing with
	// what is left, instead of adding up, can't overflow.
	void Take(std::uint64_t bytes) {
		Need(++objects <= maxObjects && bytes <= left);
		left -= bytes;
	}

private:
	std::size_t objects = 0;
	std::uint64_t left = maxSize;
};

// Highest byte first: 0x1234 in two bytes gives 12 34.
void Append(Bytes& out, std::uint64_t number, int size) {
	while (size-- > 0) out.push_back(std::byte(number >> 8 * size));
}

// 255 takes one byte, 256 two. Only powers of two come out, because an integer's marker stores the
// size as an exponent.
int SizeFor(std::uint64_t number) {
	return number < 0x100 ? 1 : number < 0x10000 ? 2 : number < 0x1'0000'0000 ? 4 : 8;
}

class Writer {
public:
	Bytes Write(const Plist& root) {
		// The whole tree must be numbered first, as the number of objects sets the width of each
		// reference: 200 objects need one byte, 300 need two.
		Number(root);
		referenceSize = SizeFor(objects.size());
		out = ToBytes(magic);
		std::vector<std::uint64_t> offsets;
		for (const Object& object : objects) {
			offsets.push_back(out.size());
			Put(object);
		}
		const std::uint64_t table = out.size();
		// Each offset is smaller than the table's own place, so a width that holds the latter
		// holds them all.
		const int offsetSize = SizeFor(table);
		for (const std::uint64_t offset : offsets) Append(out, offset, offsetSize);
		// The trailer: 6 + 1 + 1 + 8 + 8 + 8 = 32 bytes, which Reader picks apart at the same
		// distances.
		Append(out, 0, 6);
		Append(out, std::uint64_t(offsetSize), 1);
		Append(out, std::uint64_t(referenceSize), 1);
		Append(out, objects.size(), 8);
		Append(out, 0, 8); // the root comes first
		Append(out, table, 8);
		return std::move(out);
	}

private:
	struct Object {
		// Points into the caller's tree, which must stay unchanged until Write is done.
		const Plist* value;
		const std::string* key; // a map's key stands as an object of its own
		std::vector<std::uint64_t> parts;
	};

	// Takes its place before its parts do, so the root gets 0. A map numbers all its keys before
	// its items: {"a": 1, "b": 2} becomes map 0, keys 1 and 2, items 3 and 4, with the parts 1, 2,
	// 3, 4.
	std::uint64_t Number(const Plist& value) {
		const std::uint64_t place = objects.size();
		objects.push_back({&value, nullptr, {}});
		std::vector<std::uint64_t> parts;
		if (const auto* list = value.As<Plist::List>()) {
			for (const Plist& item : *list) parts.push_back(Number(item));
		}
		if (const auto* map = value.As<Plist::Map>()) {
			for (const auto& [key, item] : *map) {
				parts.push_back(objects.size());
				objects.push_back({nullptr, &key, {}});
			}
			for (const auto& [key, item] : *map) parts.push_back(Number(item));
		}
		// Looked up again by index, since the recursion may have moved the vector's elements.
		objects[place].parts = std::move(parts);
		return place;
	}

	// Either key or value is set. For lists and maps the visit writes only the head, and the
	// references to their parts follow here.
	void Put(const Object& object) {
		if (object.key) return Put(*object.key);
		std::visit([&](const auto& value) { Put(value); }, object.value->value);
		for (const std::uint64_t part : object.parts) Append(out, part, referenceSize);
	}
	void Put(std::monostate) { Append(out, Null, 1); }
	void Put(bool flag) { Append(out, flag ? True : False, 1); }
	void Put(std::int64_t number) {
		// Reader takes shorter integers as unsigned, so a negative one needs all eight bytes. 300
		// takes two bytes and the marker 0x11, as 2 is 2 to the power of 1.
		const int size = number < 0 ? 8 : SizeFor(std::uint64_t(number));
		Append(out, Integer | unsigned(std::countr_zero(unsigned(size))), 1);
		Append(out, std::uint64_t(number), size);
	}
	void Put(double number) {
		Append(out, Real | 3, 1);
		Append(out, std::bit_cast<std::uint64_t>(number), 8);
	}
	void Put(PlistDate date) {
		Append(out, Date, 1);
		Append(out, std::bit_cast<std::uint64_t>(date.seconds), 8);
	}
	void Put(const Bytes& bytes) {
		PutHead(Data, bytes.size());
		out.insert(out.end(), bytes.begin(), bytes.end());
	}
	void Put(const std::string& text) {
		const bool isAscii =
			std::ranges::all_of(text, [](char c) { return static_cast<unsigned char>(c) < 0x80; });
		if (isAscii) {
			PutHead(Ascii, text.size());
			const ByteView bytes = AsBytes(text);
			out.insert(out.end(), bytes.begin(), bytes.end());
			return;
		}
		const std::u16string wide = ToUtf16(text);
		// Counts 16-bit units, not bytes: "é" has the count 1 and two bytes.
		PutHead(Utf16, wide.size());
		for (const char16_t unit : wide) Append(out, unit, 2);
	}
	void Put(PlistReference reference) {
		const int size = SizeFor(reference.object);
		// Stores the size less one, not an exponent as integers do: object 300 gets the marker
		// 0x81.
		Append(out, Reference | unsigned(size - 1), 1);
		Append(out, reference.object, size);
	}
	void Put(const Plist::List& list) { PutHead(ListOf, list.size()); }
	void Put(const Plist::Map& map) { PutHead(MapOf, map.size()); }
	// From 15 on, the low bits are all set and the count follows as an integer: a list of 20
	// starts with af 10 14.
	void PutHead(unsigned marker, std::size_t count) {
		Append(out, marker | unsigned(std::min<std::size_t>(count, 15)), 1);
		if (count >= 15) Put(std::int64_t(count));
	}

	std::vector<Object> objects;
	int referenceSize = 1;
	Bytes out;
};

class Reader {
public:
	explicit Reader(ByteView bytes) : bytes(bytes) {}

	Plist Read() {
		Need(bytes.size() >= magic.size() + trailerSize && bytes.size() <= maxSize);
		Need(AsText(bytes).starts_with(magic));
		const std::size_t trailer = bytes.size() - trailerSize;
		offsetSize = Number(trailer + 6, 1);
		referenceSize = Number(trailer + 7, 1);
		count = Number(trailer + 8, 8);
		const std::uint64_t root = Number(trailer + 16, 8);
		table = Number(trailer + 24, 8);
		Need(offsetSize >= 1 && offsetSize <= 8 && referenceSize >= 1 && referenceSize <= 8);
		// The order matters: the limit on count keeps the product from overflowing, and table <=
		// trailer keeps the subtraction from wrapping.
		Need(count <= maxObjects && table <= trailer && count * offsetSize <= trailer - table);
		return Object(root, 0);
	}

private:
	std::uint64_t Number(std::uint64_t place, std::uint64_t size) const {
		// Written as a subtraction because place + size could wrap around for a huge place.
		Need(place <= bytes.size() && size <= bytes.size() - place);
		std::uint64_t number = 0;
		for (std::uint64_t i = 0; i < size; ++i) number = number << 8 | std::uint64_t(bytes[place + i]);
		return number;
	}
	// Charges the budget for content that is about to be copied, and moves place past it.
	ByteView Take(std::uint64_t& place, std::uint64_t size) {
		Need(place <= bytes.size() && size <= bytes.size() - place);
		budget.Take(size);
		const ByteView taken = bytes.subspan(place, size);
		place += size;
		return taken;
	}

	// Builds the object at this index with all its parts. One that is named several times is built
	// and counted each time.
	Plist Object(std::uint64_t index, int depth) {
		Need(index < count && depth < maxDepth);
		budget.Take(0);
		std::uint64_t place = Number(table + index * offsetSize, offsetSize);
		const auto marker = unsigned(Number(place++, 1));
		const unsigned kind = marker & 0xf0, low = marker & 0x0f;
		std::uint64_t length = low;
		// Here 15 means that the length follows as an integer of 1, 2, 4 or 8 bytes. A reference
		// is left out, because its low bits are a size.
		if (low == 15 && kind >= Data && kind != Reference) {
			const auto more = unsigned(Number(place++, 1));
			Need((more & 0xf0) == Integer && (more & 0x0f) <= 3);
			length = Number(place, 1u << (more & 3));
			place += 1u << (more & 3);
		}
		switch (kind) {
		case Null:
			// Null and both booleans share the upper bits 0, so the whole marker has to be
			// compared.
			Need(marker == Null || marker == True || marker == False);
			if (marker == Null) return {};
			return {marker == True};
		// Shorter integers are never negative: a single byte ff is 255. Eight bytes of ff are -1.
		case Integer: Need(low <= 3); return {std::int64_t(Number(place, 1u << low))};
		case Real:
			Need(low == 2 || low == 3);
			if (low == 2) return {double(std::bit_cast<float>(std::uint32_t(Number(place, 4))))};
			return {std::bit_cast<double>(Number(place, 8))};
		case Date & 0xf0: Need(marker == Date); return {PlistDate{std::bit_cast<double>(Number(place, 8))}};
		case Data: {
			const ByteView data = Take(place, length);
			return {Bytes(data.begin(), data.end())};
		}
		case Ascii: {
			const std::string text(AsText(Take(place, length)));
			Need(IsUtf8(text));
			return {text};
		}
		case Utf16: {
			// Must come before the doubling, which could wrap a huge length to a small one.
			Need(length <= maxSize);
			const ByteView data = Take(place, length * 2);
			std::u16string wide;
			for (std::size_t i = 0; i < data.size(); i += 2)
				wide += char16_t(unsigned(data[i]) << 8 | unsigned(data[i + 1]));
			return {FromUtf16(wide)};
		}
		case Reference: Need(low <= 7); return {PlistReference{Number(place, low + 1)}};
		case ListOf: {
			Plist::List list;
			// Keeps the multiplication in Part far from overflowing.
			Need(length <= maxObjects);
			for (std::uint64_t i = 0; i < length; ++i) list.push_back(Object(Part(place, i), depth + 1));
			return {std::move(list)};
		}
		case MapOf: {
			Plist::Map map;
			Need(length <= maxObjects);
			for (std::uint64_t i = 0; i < length; ++i) {
				const Plist key = Object(Part(place, i), depth + 1);
				Need(key.As<std::string>());
				// All keys come first, then all items: with three pairs, key 1 belongs to item 4.
				// If a key repeats, the last item stays.
				map[*key.As<std::string>()] = Object(Part(place, length + i), depth + 1);
			}
			return {std::move(map)};
		}
		}
		throw Malformed();
	}
	std::uint64_t Part(std::uint64_t place, std::uint64_t index) const {
		return Number(place + index * referenceSize, referenceSize);
	}

	const ByteView bytes;
	std::uint64_t offsetSize = 0, referenceSize = 0, count = 0, table = 0;
	Budget budget;
};

// Flattens a tree into the list "$objects", in which containers hold references instead of their
// parts. Its lists only grow, so one Archiver serves one archive.
class Archiver {
public:
	Bytes Write(const Plist& root) {
		// Has to be done before objects is moved into the archive below, since Add is what fills
		// it.
		const Plist top{Plist::Map{{"root", Add(root)}}};
		return WritePlist(
			{Plist::Map{{"$version", {std::int64_t(100000)}}, {"$archiver", {std::string("NSKeyedArchiver")}},
				{"$top", top}, {"$objects", {std::move(objects)}}}});
	}

private:
	Plist Place(Plist object) {
		objects.push_back(std::move(object));
		return {PlistReference{objects.size() - 1}};
	}

	// Returns a reference to the value's place. Parts are placed before the container that holds
	// them, so the root is not first; "$top" tells where it is.
	Plist Add(const Plist& value) {
		if (value.As<std::monostate>()) return {PlistReference{0}};
		Plist::Map object;
		if (const auto* list = value.As<Plist::List>()) {
			object = {{"NS.objects", AddAll(*list)}, {"$class", Class("NSArray")}};
		} else if (const auto* map = value.As<Plist::Map>()) {
			// A map with a string under "$class" is written as an object of that class, with its
			// members as fields. Other maps become an NSDictionary.
			if (const auto* name = value.Find<std::string>("$class")) {
				for (const auto& [key, item] : *map) {
					// Numbers and booleans stand directly in an object's fields; within lists and
					// dictionaries they get places of their own.
					const bool isInline = item.As<bool>() || item.As<std::int64_t>() || item.As<double>();
					object[key] = key == "$class" ? Class(*name) : isInline ? item : Add(item);
				}
			} else {
				Plist::List keys, items;
				for (const auto& [key, item] : *map) {
					keys.push_back({key});
					items.push_back(item);
				}
				// The two lists run in parallel: the key at an index belongs to the item at the
				// same index.
				object = {{"NS.keys", AddAll(keys)}, {"NS.objects", AddAll(items)},
					{"$class", Class("NSDictionary")}};
			}
		} else {
			return Place(value);
		}
		return Place({std::move(object)});
	}
	Plist AddAll(const Plist::List& items) {
		Plist::List references;
		for (const Plist& item : items) references.push_back(Add(item));
		return {std::move(references)};
	}
	// Describes a class once; later objects of that class share the reference.
	Plist Class(const std::string& name) {
		const auto known = classes.find(name);
		if (known != classes.end()) return known->second;
		return classes[name] = Place({Plist::Map{
				   {"$classname", {name}}, {"$classes", {Plist::List{{name}, {std::string("NSObject")}}}}}});
	}

	// Place 0 is taken from the start, so that a reference to 0 can stand for null.
	Plist::List objects = {{std::string("$null")}};
	std::map<std::string, Plist> classes;
};

class Unarchiver {
public:
	Unarchiver(const Plist& archive, const std::vector<std::string_view>& classes)
		: archive(archive), classes(classes) {}

	Plist Read() {
		objects = archive.Find<Plist::List>("$objects");
		const Plist* top = archive.Find("$top");
		Need(objects && top && top->Find("root"));
		return Resolve(*top->Find("root"), 0);
	}

private:
	// Follows a reference to its object and rebuilds the tree below it; anything else counts as a
	// value in place. The depth limit ends archives whose objects refer to each other in a circle.
	Plist Resolve(const Plist& value, int depth) {
		Need(depth < maxDepth);
		const auto* reference = value.As<PlistReference>();
		if (!reference) return Copied(value);
		if (reference->object == 0) return {};
		Need(reference->object < objects->size());
		const Plist& object = (*objects)[reference->object];
		const auto* map = object.As<Plist::Map>();
		if (!map) return Copied(object);

		const auto* classReference = object.Find<PlistReference>("$class");
		// The class has an index of its own, which must be checked like that of the object.
		Need(classReference && classReference->object < objects->size());
		const auto* name = (*objects)[classReference->object].Find<std::string>("$classname");
		Need(name);
		if (*name == "NSArray" || *name == "NSMutableArray") return {ResolveAll(object, "NS.objects", depth)};
		if (*name == "NSDictionary" || *name == "NSMutableDictionary") {
			const Plist::List keys = ResolveAll(object, "NS.keys", depth);
			Plist::List items = ResolveAll(object, "NS.objects", depth);
			Need(keys.size() == items.size());
			Plist::Map result;
			for (std::size_t i = 0; i < keys.size(); ++i) {
				Need(keys[i].As<std::string>());
				result[*keys[i].As<std::string>()] = std::move(items[i]);
			}
			return {std::move(result)};
		}
		if (*name == "NSMutableString" || *name == "NSMutableData") {
			const Plist* content = object.Find(*name == "NSMutableString" ? "NS.string" : "NS.data");
			Need(content);
			// These two wrap their content in an object; the result is the bare content, as for
			// the immutable kinds.
			return Resolve(*content, depth + 1);
		}
		// Beyond the classes handled above, only those that the caller listed are accepted; one
		// other name makes the whole archive unreadable.
		Need(std::ranges::find(classes, *name) != classes.end());
		Plist::Map result;
		for (const auto& [key, item] : *map)
			result[key] = key == "$class" ? Plist{*name} : Resolve(item, depth + 1);
		return {std::move(result)};
	}
	// Counts a value with all that it holds, before it is copied.
	const Plist& Copied(const Plist& value) {
		const auto* text = value.As<std::string>();
		const auto* data = value.As<Bytes>();
		budget.Take(text ? text->size() : data ? data->size() : 0);
		if (const auto* list = value.As<Plist::List>())
			for (const Plist& item : *list) Copied(item);
		if (const auto* map = value.As<Plist::Map>())
			for (const auto& [key, item] : *map) Copied(item);
		return value;
	}
	Plist::List ResolveAll(const Plist& object, std::string_view key, int depth) {
		const auto* references = object.Find<Plist::List>(key);
		Need(references);
		Plist::List items;
		for (const Plist& item : *references) items.push_back(Resolve(item, depth + 1));
		return items;
	}

	const Plist& archive;
	const std::vector<std::string_view>& classes;
	const Plist::List* objects = nullptr;
	Budget budget;
};

} // namespace

// Gives null for a value that isn't a map, too, so callers needn't check that first. The result
// points into this value and lives no longer than it.
const Plist* Plist::Find(std::string_view key) const {
	const auto* map = As<Map>();
	if (!map) return nullptr;
	const auto member = map->find(key);
	return member == map->end() ? nullptr : &member->second;
}

Bytes WritePlist(const Plist& root) { return Writer().Write(root); }

std::optional<Plist> ReadPlist(ByteView bytes) {
	try {
		return Reader(bytes).Read();
	} catch (const Malformed&) {
		return {};
	}
}

Bytes WriteArchive(const Plist& root) { return Archiver().Write(root); }

// None if the bytes are no property list, or if the list within is no archive that Unarchiver
// accepts.
std::optional<Plist> ReadArchive(ByteView bytes, const std::vector<std::string_view>& classes) {
	const auto archive = ReadPlist(bytes);
	if (!archive) return {};
	try {
		return Unarchiver(*archive, classes).Read();
	} catch (const Malformed&) {
		return {};
	}
}
