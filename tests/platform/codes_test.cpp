#include "platform/digest.h"
#include "platform/json.h"
#include "platform/text.h"

#include <gtest/gtest.h>

namespace {

std::string Hex(const std::optional<Bytes>& bytes) { return bytes ? ToHex(*bytes) : "none"; }

} // namespace

TEST(Digest, MatchesPublishedValues) {
	EXPECT_EQ(Md5("abc"), "900150983CD24FB0D6963F7D28E17F72");
	EXPECT_EQ(Md5(""), "D41D8CD98F00B204E9800998ECF8427E");
	EXPECT_EQ(Sha256(AsBytes("abc")), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
	EXPECT_EQ(HmacSha256("Jefe", "what do ya want for nothing?"),
		"5bdcc146bf60754e6a042426089575c75a003f089d2739839dec58b964ec3843");
	EXPECT_EQ(
		Hex(HmacSha1("Jefe", "what do ya want for nothing?")), "effcdf6ae5eb2fa2d27416d5f184df9c259a7c79");
}

TEST(Ciphers, MatchPublishedValuesAndRefuseTheRest) {
	const Bytes block = FromHex("6bc1bee22e409f96e93d7e117393172a");
	const Bytes key = FromHex("2b7e151628aed2a6abf7158809cf4f3c");
	const auto sealed = AesEncrypt(block, key);
	EXPECT_EQ(Hex(sealed), "3ad77bb40d7a3660a89ecaf32466ef97");
	EXPECT_EQ(AesDecrypt(*sealed, key), block);
	EXPECT_EQ(Hex(AesEncrypt(AsBytes("seventeen letters"), key)), "none");
	EXPECT_EQ(
		AesEncrypt(block, AsBytes("short")), AesEncrypt(block, FromHex("73686f72740000000000000000000000")));

	EXPECT_EQ(Hex(Rc4(AsBytes("Plaintext"), AsBytes("Key"))), "bbf316e8d940af0ad3");

	// One full block of padding; a weak key works like any other.
	for (const char* key : {"anaReq01", "\1\1\1\1\1\1\1\1"}) {
		const auto secret = DesEncrypt(AsBytes("8 bytes."), AsBytes(key));
		ASSERT_TRUE(secret);
		EXPECT_EQ(secret->size(), 16u);
		EXPECT_EQ(DesDecrypt(*secret, AsBytes(key)), ToBytes("8 bytes."));
		EXPECT_FALSE(DesDecrypt(ByteView(*secret).first(8), AsBytes(key)));
		EXPECT_FALSE(DesDecrypt(ByteView(*secret).first(7), AsBytes(key)));
	}
	EXPECT_FALSE(DesEncrypt(AsBytes("x"), AsBytes("7 bytes")));
}

TEST(TextCodes, GoThereAndBack) {
	for (const std::string text : {"f", "fo", "foo"})
		EXPECT_EQ(FromBase64(ToBase64(AsBytes(text))), ToBytes(text));
	EXPECT_EQ(ToBase64(AsBytes("fo")), "Zm8=");
	EXPECT_EQ(FromBase64("Zm\r\n8="), ToBytes("fo"));
	EXPECT_FALSE(FromBase64("Zm8=Z") || FromBase64(""));
	EXPECT_EQ(ToHex(FromHex("01ABc?")), "01abc0");
	EXPECT_EQ(ToHex(FromHex("abc")), "abc0");

	EXPECT_EQ(PercentEscape("a b%/é^", "/"), "a%20b%25%2F%C3%A9%5E");
	EXPECT_EQ(PercentEscapeAll("a-_.~ &ü"), "a-_.~%20%26%C3%BC");
	EXPECT_EQ(PercentUnescape("a%20b%C3%A9%2%zz%"), "a bé%2%zz%");

	EXPECT_TRUE(IsUtf8("aé€😀"));
	for (const char* text : {"\xff", "\xc3", "\xc0\xaf", "\xed\xa0\x80", "\xf4\x90\x80\x80"})
		EXPECT_FALSE(IsUtf8(text));
	EXPECT_EQ(FromGb18030(FromHex("c4e3bac3")), "你好");
	EXPECT_FALSE(FromGb18030(FromHex("c4")));
	EXPECT_EQ(ToUtf32("aé€😀\xffz\xc3"), U"aé€😀\xfffdz\xfffd");
	EXPECT_EQ(ToUtf8(U"aé€😀"), "aé€😀");
	EXPECT_EQ(ToUtf16("aé€😀\xff"), u"aé€😀\xfffd");
	EXPECT_EQ(FromUtf16(u"aé€😀"), "aé€😀");
	EXPECT_EQ(FromUtf16(std::u16string{0xd800, u'a'}), "\xef\xbf\xbd"
													   "a");
	EXPECT_EQ(Utf16Length("aé😀"), 4u);
	EXPECT_EQ(Utf16Prefix("aé😀b", 3), "aé");
	EXPECT_EQ(Hash32("foobar"), 0xbf9cf968u);
	EXPECT_EQ(Hash64("foobar"), 0x85944171f73967e8u);
}

TEST(JsonValues, AreRefusedWhenTheyNestTooDeep) {
	const auto nested = [](int levels) {
		return std::string(std::size_t(levels), '[') + R"("\"[[")" + std::string(std::size_t(levels), ']');
	};
	EXPECT_TRUE(ParseJson(nested(64)));
	EXPECT_FALSE(ParseJson(nested(65)));
}

TEST(JsonValues, ReadNumbersAndNumericTextsAlike) {
	const auto json =
		ParseJson(R"({"a": 5, "b": "6", "c": 7.5, "d": true, "e": "x", "big": 9007199254740993})");
	ASSERT_TRUE(json);
	EXPECT_EQ(JsonInteger(*json, "a") + JsonInteger(*json, "b") + JsonInteger(*json, "c"), 18);
	EXPECT_EQ(JsonInteger(*json, "big"), 9007199254740993);
	EXPECT_EQ(
		JsonInteger(*json, "e", -1) + JsonInteger(*json, "none", -1) + JsonInteger(Json(3), "a", -1), -3);
	EXPECT_EQ(JsonNumber(*json, "c"), 7.5);
	EXPECT_EQ(JsonText(*json, "a") + JsonText(*json, "e") + JsonText(*json, "d", "-"), "5x-");
	EXPECT_TRUE(JsonFlag(*json, "d") && JsonFlag(*json, "a") && !JsonFlag(*json, "e"));
	EXPECT_FALSE(ParseJson("{"));
	EXPECT_EQ(WriteJson(Json("\xff")), "\"\xef\xbf\xbd\"");
}
