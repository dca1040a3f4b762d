/*
 * Pins the bytes of the tagged binary format and of the packets built on it. The Tlv tests turn
 * values into hex and hex into values through Written, ReadFrom and Refusal, so each expectation
 * can be read byte by byte. The Packet tests go one layer up: Pack zips and enciphers a request's
 * body and wraps the package in a UniPacket, and Unpack undoes the same for an answer. Exact error
 * texts are part of what is checked.
 */
#include "platform/digest.h"
#include "platform/gzip.h"
#include "platform/text.h"
#include "publisher/analytics/packet.h"

#include <gmock/gmock.h>

using namespace analytics;
using testing::ElementsAre;

namespace {

std::string Written(int tag, const auto& value) {
	TlvWriter writer;
	writer(tag, value);
	return ToHex(writer.bytes);
}

template <class T> T ReadFrom(std::string_view hex, int tag) {
	const Bytes bytes = FromHex(hex);
	TlvReader reader(bytes);
	T value{};
	reader(tag, value);
	return value;
}

// Gives the text of the refusal, or "none" if the bytes were read. Only TlvDecodeException is
// caught, so anything else that is thrown, such as a failed allocation, fails the test.
template <class T> std::string Refusal(std::string_view hex, int tag = 1) {
	try {
		ReadFrom<T>(hex, tag);
		return "none";
	} catch (const TlvDecodeException& exception) {
		return exception.what();
	}
}

struct Inner {
	int number = 0;
	// One list of fields serves both ways: the writer and the reader each pass themselves in as
	// the visitor.
	void Fields(auto& field) { field(0, number); }
};

struct Outer {
	std::vector<Inner> list;
	std::string name;
	// Differs from the 7 given to Optional below, so a test can tell an absent field from one that
	// was never visited.
	std::int64_t size = 5;
	void Fields(auto& field) {
		field(0, list);
		field(1, name);
		field.Optional(3, size, 7);
	}
};

} // namespace

TEST(Tlv, WritesEveryValueInItsShortestForm) {
	EXPECT_EQ(Written(0, 0), "0c");
	EXPECT_EQ(Written(0, true), "0001");
	// A field starts with one byte, the tag in its high half and the type in its low half: 10 is
	// tag 1 with type 0, a number of one byte. 128 no longer fits a signed byte, so it takes type
	// 1 and two bytes.
	EXPECT_EQ(Written(1, 127), "107f");
	EXPECT_EQ(Written(1, 128), "110080");
	EXPECT_EQ(Written(1, -129), "11ff7f");
	EXPECT_EQ(Written(1, 32768), "1200008000");
	EXPECT_EQ(Written(1, std::int64_t(2147483648)), "130000000080000000");
	// Tags from 15 up don't fit the half byte. It then holds f and the tag follows in a byte of
	// its own: 200 gives f0 c8, and then the value 01.
	EXPECT_EQ(Written(14, 0) + Written(15, 0) + Written(200, 1), "ecfc0ff0c801");
	EXPECT_EQ(Written(0, 0.0f) + Written(0, 1.5f), "0400000000043fc00000");
	EXPECT_EQ(Written(2, std::string("ab")), "26026162");
	// A length up to 255 takes one byte with type 6; 256 needs type 7 and four bytes.
	EXPECT_EQ(Written(2, std::string(255, 'a')).substr(0, 6), "26ff61");
	EXPECT_EQ(Written(2, std::string(256, 'a')).substr(0, 12), "270000010061");
	EXPECT_EQ(Written(3, Bytes()) + Written(3, ToBytes("a")), "3d000c3d00000161");
	// Keys have tag 0 and values tag 1, and the entries follow the map's order, so "a" comes
	// first. The last value is 0 and shrinks to 1c.
	EXPECT_EQ(Written(0, std::map<std::string, int>{{"b", 0}, {"a", 1}}), "08000206016110010601621c");
	// Each struct stands between 0a and 0b, so the second, whose number is 0, is 0a 0c 0b.
	EXPECT_EQ(Written(0, std::vector<Inner>{{5}, {0}}), "0900020a00050b0a0c0b");
	EXPECT_THROW(Written(0, std::string((100 << 20) + 1, 'a')), TlvDecodeException);
}

TEST(Tlv, ReadsEveryFormOfANumberAndSkipsWhatItDoesNotKnow) {
	// All bits set is -1 at every width, so the sign must be extended from the width that was
	// sent, not from that of the target.
	for (const char* hex : {"10ff", "11ffff", "12ffffffff", "13ffffffffffffffff"})
		EXPECT_EQ(ReadFrom<std::int64_t>(hex, 1), -1) << hex;
	EXPECT_EQ(ReadFrom<int>("1c", 1), 0);
	EXPECT_EQ(ReadFrom<float>("1c", 1), 0);
	// Bytes may also come as a plain list of numbers, each with its own head: 00 61, 00 62.
	EXPECT_EQ(AsText(ReadFrom<Bytes>("19000200610062", 1)), "ab");
	// Two fields of every kind come first.
	const std::string before = "0001"
							   "010001"
							   "0200000001"
							   "030000000000000001"
							   "0400000000"
							   "050000000000000000"
							   "060161"
							   "070000000161"
							   "0800010c1c"
							   "0900010c"
							   "0a0c0b"
							   "0c"
							   "0d00000161";
	EXPECT_EQ(ReadFrom<int>(before + before + "1007", 1), 7);
	// The key "a" comes twice, and the first value stays.
	EXPECT_EQ((ReadFrom<std::map<std::string, int>>("08000206016110010601611002", 0)),
		(std::map<std::string, int>{{"a", 1}}));

	// Tags 2 and 4 are unknown to Outer, and so is tag 2 inside the list's struct. They are passed
	// over up to the closing 0b. Tag 3 is absent, so size becomes 7.
	const auto outer = ReadFrom<Outer>("0a"
									   "0900010a0005200c0b"
									   "160161"
									   "2006"
									   "4061"
									   "0b",
		0);
	EXPECT_EQ(outer.list.at(0).number, 5);
	EXPECT_EQ(outer.name, "a");
	EXPECT_EQ(outer.size, 7);
}

TEST(Tlv, RefusesMalformedBytes) {
	EXPECT_EQ(Refusal<int>("", 3), "require field not exist, tag: 3");
	EXPECT_EQ(Refusal<std::int8_t>("", 3), "require field not exist, tag: 3.");
	EXPECT_EQ(Refusal<int>("36016a", 3), "read 'Int32' type mismatch, tag: 3, get type: 6.");
	EXPECT_EQ(Refusal<std::int8_t>("110001"), "read 'Char' type mismatch, tag: 1, get type: 1.");
	EXPECT_EQ(Refusal<float>("1001"), "read 'Float' type mismatch, tag: 1, get type: 0.");
	EXPECT_EQ(Refusal<std::string>("1001"), "read 'string' type mismatch, tag: 1, get type: 0.");
	EXPECT_EQ(Refusal<Bytes>("1001"), "type mismatch, tag: 1, type: 0");
	EXPECT_EQ(Refusal<Inner>("1001"), "read 'struct' type mismatch, tag: 1, get type: 0.");
	EXPECT_EQ(Refusal<std::vector<int>>("1900ff"), "invalid size, tag: 1, type: 9, size: -1");
	EXPECT_EQ(Refusal<Bytes>("1d0000ff"), "invalid size, tag: 1, type: 13, 0, size: -1");
	EXPECT_EQ((Refusal<std::map<int, int>>("1800ff")), "invalid map, tag: 1, size: -1");
	// 06400001 is 104857601, one more than the 100 << 20 bytes that a string may have.
	EXPECT_EQ(Refusal<std::string>("1706400001"), "invalid string size, tag: 1, size: 104857601");
	EXPECT_EQ(Refusal<std::string>("16056161"), "buffer overflow when peekBuf, over 4.");
	// Sizes near 2^31 with nothing behind them must be refused as malformed, before memory is
	// taken for them.
	for (const char* huge : {"19027fffffff", "1d00027fffffff"}) EXPECT_NE(Refusal<Bytes>(huge), "none");
	EXPECT_NE(Refusal<std::vector<Outer>>("19027fffffff"), "none");
	std::string nested; // ten thousand lists, each in the one before
	for (int i = 0; i < 10'000; ++i) nested += "090001";
	// The final 1001 is the element of the innermost list, so no field with tag 1 follows at the
	// top. Skipping has to cope with the depth.
	EXPECT_EQ(Refusal<int>(nested + "1001"), "require field not exist, tag: 1");
}

TEST(Packet, HasTheLayoutThatServersRead) {
	const RequestPackage query{.productId = "app",
		.productVersion = "1.0",
		.sdkId = "sdk",
		.sdkVersion = "1.6.2",
		.command = 200,
		.hardwareOs = "os",
		.userId = "10000",
		.bundleId = "id"};
	// The first four bytes count the whole packet, themselves included: 0x81 is 129. The 7 is
	// found in 4007, and the package lies in a map from "detail" to its type's name to its bytes.
	// No body is sent, so the empty key does no harm.
	EXPECT_EQ(ToHex(*Pack(query, 7, "").value),
		"0000008110022c3c4007560675706c6f616466066163636573737d00005e080001060664657461696c1800010615636f6d6d"
		"6f6e2e526571756573745061636b6167651d0000350a000216036170702603312e30360373646b4605312e362e325100c86d"
		"000c76026f73860531303030309cacb600c600d60269640b8c980ca80c");
}

TEST(Packet, PacksTheBodyAndReadsAnswers) {
	const RequestPackage upload{.command = 207, .body = ToBytes("events")};
	// A DES key has eight bytes, and this one has five.
	EXPECT_EQ(Pack(upload, 0, "short").error->code, ErrorCode::BadBody);
	UniPacket sent;
	sent.Decode(*Pack(upload, 0, "anaReq01").value);
	const auto package = sent.Get<RequestPackage>("detail");
	EXPECT_THAT((std::array{package.cipher, package.compression}), ElementsAre(1, 2));
	const auto zipped = DesDecrypt(package.body, AsBytes("anaReq01"));
	// These two bytes open every gzip stream, which shows that the body was zipped before it was
	// enciphered.
	EXPECT_EQ(ToHex(*zipped).substr(0, 4), "1f8b");
	EXPECT_EQ(AsText(*Gunzip(*zipped)), "events");
	EXPECT_THROW(sent.Get<ResponsePackage>("other"), std::runtime_error);

	const auto answer = [](ResponsePackage package) {
		UniPacket packet;
		packet.servant = packet.function = "x";
		packet.Put("detail", package);
		return packet.Encode();
	};
	// A body that is there is read by its cipher and compression, where -1 stands for none. The
	// packages that leave both unset show that their initial values are refused for a body but
	// don't matter without one.
	const struct {
		ResponsePackage package;
		int error;
		const char* body;
	} cases[] = {
		{{.body = *DesEncrypt(Gzip(AsBytes("all")), AsBytes("anaRsp01")), .cipher = 1, .compression = 2}, 0,
			"all"},
		{{.body = *DesEncrypt(AsBytes("one"), AsBytes("anaRsp01")), .cipher = 1, .compression = -1}, 0,
			"one"},
		{{.body = ToBytes("none"), .cipher = -1, .compression = -1}, 0, "none"},
		{{.body = {}}, 0, ""},
		{{.body = ToBytes("unknown")}, ErrorCode::BadBody, ""},
		{{.body = ToBytes("wrong"), .cipher = 1, .compression = 2}, ErrorCode::BadBody, ""},
	};
	for (const auto& [package, error, body] : cases) {
		const auto read = Unpack(answer(package), "anaRsp01");
		EXPECT_EQ(read.error ? read.error->code : 0, error) << AsText(package.body);
		EXPECT_EQ(read.value ? AsText(read.value->body) : "", body);
	}
	EXPECT_EQ(Unpack(AsBytes("abc"), "").error->text, "error decode rsp packet packet length too short");
	const Bytes request = *Pack(upload, 0, "anaReq01").value;
	// The type's name travels with the value, so a request can't be taken for an answer.
	EXPECT_EQ(Unpack(request, "").error->text,
		"error decode rsp packet UniAttribute type match fail,key:detail,type:common.ResponsePackage,may "
		"be:common.RequestPackage");
}
