/*
 * Writes property lists and keyed archives to bytes and reads them back, comparing the result with
 * one sample value of mixed content. Bytes that another program wrote show that the reader
 * understands more than its own writer. Input that is cut short, holds itself, nests too deeply or
 * repeats a large block too often must yield an empty result. ReadArchive is then checked for
 * resolving references and for letting through only the classes that its caller names.
 */
#include "platform/plist.h"
#include "platform/text.h"

#include <gtest/gtest.h>

namespace {

// As another program wrote it.
const Bytes foreign =
	FromHex("62706c6973743030d5010203040506070809155464617461546c6f6e6764006e00e4006d0065597075726368"
			"61736573547768656e4200015f101478787878787878787878787878787878787878786265e5672ca10ad50b"
			"0c0d0e0f10111213145362696755636f756e74526964547061696455707269636513000001000000000013ff"
			"fffffffffffffb516109233fe00000000000003341b6925e800000000813181d263035384f545661656b6e73"
			"79828b8d8e9700000000000001010000000000000016000000000000000000000000000000a0");

// The view states its length of 2, since a plain literal would end at the zero. Twenty letters are
// past the 14 that the format can count in an object's first byte, -5 must keep its sign, and 1 <<
// 40 needs more than 32 bits.
const Plist content{Plist::Map{
	{"data", {ToBytes(std::string_view("\0\1", 2))}},
	{"long", {std::string(20, 'x')}},
	{"näme", {std::string("日本")}},
	{"when", {PlistDate{378691200}}},
	{"purchases", {Plist::List{{Plist::Map{
					  {"id", {std::string("a")}},
					  {"paid", {true}},
					  {"count", {std::int64_t(-5)}},
					  {"big", {std::int64_t(1) << 40}},
					  {"price", {0.5}},
				  }}}}},
}};

} // namespace

TEST(Plist, GoesThereAndBack) {
	EXPECT_EQ(ReadPlist(foreign), content);
	EXPECT_EQ(ReadPlist(WritePlist(content)), content);
	// These are 10,000 items, more than one-byte references can number, with values up to 69993,
	// past what 16 bits hold.
	Plist::List many;
	for (std::int64_t i = 0; i < 70000; i += 7) many.push_back({i});
	EXPECT_EQ(ReadPlist(WritePlist({many})), Plist{many});
}

TEST(Plist, RefusesWhatIsMalformed) {
	for (std::size_t size = 0; size < foreign.size(); ++size)
		EXPECT_FALSE(ReadPlist(ByteView(foreign).first(size)));
	for (std::size_t place = 0; place < foreign.size(); ++place) {
		Bytes damaged = foreign;
		damaged[place] = std::byte(0xff);
		ReadPlist(damaged); // may mean something else, but must come back
	}
	// A list that holds itself.
	EXPECT_FALSE(ReadPlist(
		FromHex("62706c6973743030a10008000000000000010100000000000000010000000000000000000000000000000a")));
	Plist deep;
	for (int i = 0; i < 70; ++i) deep = {Plist::List{deep}};
	EXPECT_FALSE(ReadPlist(WritePlist(deep)));
}

// A small file may name the same large block as often as it likes.
TEST(Plist, CopiesNoBlockWithoutEnd) {
	constexpr unsigned size = 1 << 20;
	for (const unsigned times : {20u, 20'000u}) {
		// One list refers to object 1 again and again. For 20,000 times the count's bytes are 78
		// and 32, as 78 * 256 + 32 = 20,000; copied out in full, the 1 MiB block would fill about
		// 20 GB.
		std::string file = "bplist00\xaf\x11";
		file += {char(times >> 8), char(times & 0xff)};
		file.append(times, 1);
		const std::size_t block = file.size();
		file += {0x4f, 0x12, 0, char(size >> 16), 0, 0};
		file.append(size, 'x');
		const std::size_t table = file.size();
		// Two bytes for each object's place, then the trailer: places of two bytes, references of
		// one, two objects, the first on top, and where this table begins.
		file += {0, 8, char(block >> 8), char(block & 0xff)};
		file += {0, 0, 0, 0, 0, 0, 2, 1, 0, 0, 0, 0, 0, 0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0,
			char(table >> 16), char(table >> 8 & 0xff), char(table & 0xff)};
		EXPECT_EQ(ReadPlist(AsBytes(file)).has_value(), times == 20);

		// The same in an archive: each reference names index 3 of the objects, the one block.
		const Plist::List references(times, {PlistReference{3}});
		const Plist list{Plist::Map{{"NS.objects", {references}}, {"$class", {PlistReference{2}}}}};
		const Plist array{Plist::Map{{"$classname", {std::string("NSArray")}}}};
		const Plist::List objects{{std::string("$null")}, list, array, {Bytes(size)}};
		const Plist top{Plist::Map{{"root", {PlistReference{1}}}}};
		const Bytes archive = WritePlist({Plist::Map{{"$top", top}, {"$objects", {objects}}}});
		EXPECT_EQ(ReadArchive(archive).has_value(), times == 20);
	}
}

TEST(Archive, KeepsObjectsOfKnownClassesOnly) {
	const Plist message{Plist::Map{
		{"$class", {std::string("ZQApiMessage")}},
		{"ApiVersion", {std::int64_t(1)}},
		{"object", {ToBytes("inner")}},
		{"title", {std::string("Hello")}},
		{"none", {}},
		{"list", {Plist::List{{std::string("a")}, {Plist::Map{{"key", {0.5}}}}}}},
	}};
	const Bytes archive = WriteArchive(message);
	EXPECT_EQ(ReadArchive(archive, {"ZQApiMessage"}), message);
	EXPECT_FALSE(ReadArchive(archive, {"Another"}));
	EXPECT_FALSE(ReadArchive(foreign));
	const Plist text{std::string("Hello")}, data{ToBytes("data")};
	const Plist::Map changeable{{"$class", {std::string("NSMutableString")}}, {"NS.string", text}};
	EXPECT_EQ(ReadArchive(WriteArchive({changeable})), text);
	EXPECT_EQ(ReadArchive(
				  WriteArchive({Plist::Map{{"$class", {std::string("NSMutableData")}}, {"NS.data", data}}})),
		data);

	const auto raw = ReadPlist(archive);
	EXPECT_EQ(*raw->Find<std::string>("$archiver"), "NSKeyedArchiver");
	// Reference 0 thus stands for null, so real objects start at 1.
	EXPECT_EQ(*raw->Find<Plist::List>("$objects")->at(0).As<std::string>(), "$null");
}
