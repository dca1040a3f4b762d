/*
 * Fixes the formats of the payment code: the purchases and keys kept on disk, the bodies sent to
 * the servers, their answers and the settings file. SomePurchase is the common sample, and its
 * text, its enciphered entry and its requests are compared with constants, so a change of field
 * order, padding or encoding shows at once. PurchaseFile works on a fresh folder with the
 * persistence class, while PaymentWire calls the functions that write and read messages, with keys
 * and time held fixed.
 */
#include "platform/digest.h"
#include "platform/files.h"
#include "platform/text.h"
#include "publisher/pay/persistence.h"
#include "publisher/pay/wire.h"
#include "tests/temporary_folder.h"

#include <gtest/gtest.h>

using namespace pay;

static constexpr const char* purchaseText =
	"payopenid=local-1&appid=gems&realtype=1&productid=pack&product_type=0&payitem=6&receipt=cmVjZWlwdA=="
	"&amt=0.99&pfrom=local&pfkey=(null)&billno=b1&session_type=local&session_id=local&quantity=1"
	"&currencyType=XTS&zoneid=2&wefrom=default";

// The same, enciphered by another program.
static constexpr const char* purchaseEntry =
	"vANJM7R6oysGpnC2cyYIh9jdebXifyhVpLWuBtuFFuqDpbaalIVf9ZKTzfNhaeebKsHTLlgKLzDtCgZSEeGU2nJ1YeomXv+Jdlx5W8fs"
	"4K3dUlD4HmNWhUwMlbPhEQYSLvkH/sE1DxXn4hQiVpBhhslidH2iRrrDiKGrjLWPNsTU2xk1fh+M/Q+VW1WRpdCFKqcC/HFtLxxj0Amc"
	"wivc82uptWrWYewuBmXKjUfU9KWQ4rV7GtHqlToMcGce/0UW19webFZGAUvqMw6m4Qe6kV9YIN3urwDCNEYi8Ewu+uOGw6yg4tjnBBOQ"
	"nGiNWLRj49lDhSqiBjrgOsV6H+BQCaVHOeRghZ8gFMUwMZbU9hBMe61hhlLatUZgVUn8I7e2RXgvqhU+Ud80OLzGDaOuLTOg6q0kRbVN"
	"lxgDZW9x2oQ=";
// Counts the text in Base64, not the text itself: 232 characters make 78 groups of four, which is
// 312.
static constexpr int purchaseLength = 312;

// The pfkey is left unset on purpose; it appears as (null) in the text. The openKey is set but
// isn't part of that text.
static RequestInfo SomePurchase() {
	RequestInfo info;
	info.openid = "local-1";
	info.openKey = "token";
	info.appid = "gems";
	info.isDepositGameCoin = true;
	info.productid = "pack";
	info.payitem = "6";
	info.receipt = "cmVjZWlwdA==";
	info.amt = "0.99";
	info.pf = info.sessionType = info.sessionId = "local";
	info.billno = "b1";
	info.quantity = 1;
	info.currencyType = "XTS";
	info.zoneid = "2";
	info.from = "default";
	return info;
}

struct PurchaseFile : testing::Test {
	const TemporaryFolder folder;
	const PayIAPInfoPersistence store{folder.path, "vn4k8t2m6q1x9c3z"};
	const std::filesystem::path file = folder.path / "APprovideInfo.plist";
};

TEST_F(PurchaseFile, IsWhatOtherProgramsReadAndWrite) {
	const Plist entry{Plist::Map{
		{"encrypt_msg", {*FromBase64(purchaseEntry)}}, {"msg_len", {std::int64_t(purchaseLength)}}}};
	EXPECT_EQ(PurchaseText(SomePurchase()), purchaseText);
	// Works only because the enciphering adds nothing random: the same purchase gives the same
	// bytes every time.
	EXPECT_EQ(store.Encipher(SomePurchase()), entry);

	WriteFile(file, WritePlist({Plist::List{entry}}));
	const auto records = store.GetAllResoreProvideInfo("local-1");
	ASSERT_TRUE(records && records->size() == 1);
	// Compared as text, since that holds just the fields that are kept.
	EXPECT_EQ(PurchaseText(*records->front()), purchaseText);
	// An unset value comes back unset, not as the word (null).
	EXPECT_EQ(records->front()->pfkey, std::nullopt);
	EXPECT_EQ(records->front()->purpose, Purpose::Redelivery);

	// Deliberately longer than one cipher block of 16: the 18 characters are padded to 32 bytes,
	// and the length kept beside them tells where the key ends.
	store.SaveSecretKey("0123456789abcdef01");
	const auto key = ReadPlist(*ReadFile(folder.path / "APkeyInfo.plist"));
	ASSERT_TRUE(key);
	EXPECT_EQ(ToBase64(*key->Find<Bytes>("key")), "WhJg0jt4WxtFTuX6k2A2DTputmJ2IuGgy2e345ccZSY=");
	EXPECT_EQ(*key->Find<std::string>("length"), "18");
	EXPECT_EQ(store.GetSecretKey(), "0123456789abcdef01");
}

TEST_F(PurchaseFile, KeepsWhatPlayersWrote) {
	RequestInfo odd = SomePurchase();
	// Contains the very signs that separate fields, and the beginning of a later field's name.
	// Reading can't simply split at each & and =.
	odd.payitem = "a=b&amt=5&receipt of Zoë";
	// Empty and unset are different: this one is written as nothing, the two below as (null).
	odd.pfkey = "";
	odd.zoneid = std::nullopt;
	odd.currencyType = std::nullopt;
	const Record read = store.FromTag(store.ToTag(odd));
	ASSERT_TRUE(read);
	EXPECT_EQ(PurchaseText(*read), PurchaseText(odd));
	EXPECT_EQ(read->payitem, odd.payitem);
	EXPECT_FALSE(read->zoneid || read->currencyType);
	// A text that lacks fields in between is refused as a whole, not filled up with blanks.
	for (const char* text : {"", "payopenid=1", "payopenid=1&appid=2&wefrom=3"})
		EXPECT_FALSE(ResolveByString(text));
}

TEST_F(PurchaseFile, LosesNoPurchase) {
	// No file gives no value, while a file without purchases of this player gives an empty list,
	// as for "somebody" below.
	EXPECT_FALSE(store.GetAllResoreProvideInfo("local-1"));
	RequestInfo other = SomePurchase();
	other.receipt = "b3RoZXI=";
	// The same purchase twice counts as two, because a player may buy the same thing again.
	// Deleting one of the three leaves two.
	for (const RequestInfo& each : {SomePurchase(), SomePurchase(), other})
		EXPECT_TRUE(store.SaveResoreProvideInfo(each));
	store.DeleteFinishProvide(SomePurchase()); // one at a time
	EXPECT_EQ(store.GetAllResoreProvideInfo("local-1")->size(), 2u);
	EXPECT_TRUE(store.GetAllResoreProvideInfo("somebody")->empty());

	WriteFile(file, AsBytes("damaged"));
	EXPECT_EQ(store.GetAllResoreProvideInfo("local-1")->size(), 2u) << "its copy goes on";
	WriteFile(file.string() + ".copy", AsBytes("damaged as well"));
	// With both files unreadable a new purchase must still be saved. The damaged file is put aside
	// under another name, not overwritten.
	EXPECT_TRUE(store.SaveResoreProvideInfo(other));
	EXPECT_TRUE(store.Has(other));
	EXPECT_EQ(ReadTextFile(file.string() + ".damaged-1"), "damaged");
}

struct PaymentWire : testing::Test {
	APGlobalInfoManager settings{Application(Json::object())};
	PaymentWire() {
		settings.appSecretKey = "fedcba9876543210";
		settings.appPayKey = "0123456789abcdef";
	}
	std::string Body(RequestKey key, RequestInfo info) {
		info.requestKey = key;
		// The time is fixed because it goes into the body as ts.
		return WriteBody(info, settings, 1380000000);
	}
	Answer Read(RequestKey key, std::string_view body, int status = 200, KeyType type = KeyType::Secret) {
		const auto info = std::make_shared<RequestInfo>();
		info->requestKey = key;
		info->keyType = type;
		return ReadAnswer(info, status, AsBytes(body), settings);
	}
};

TEST_F(PaymentWire, SendsWhatServersRead) {
	RequestInfo info = SomePurchase();
	const std::string common =
		"&appid=gems&ts=1380000000&quantity=1&uinType=local&pf=local&type=save&zoneid=2"
		"&from=default";
	// msg_len is the size before padding: 118 bytes are filled up to 128, which are the 256 hex
	// digits that follow. For the order, 55 become 64.
	EXPECT_EQ(Body(RequestKey::Provide, info),
		"uin=local-1&cmd=provide" + common +
			"&receipt=cmVjZWlwdA==&varitem=&billno=b1&msg_len=118&encrypt_msg="
			"78741320A9DCA45DC691BAC40438C09CB0A40E78516C183157A7288A5B4D1F0710DFC71DE4706B02CBAA3F98F2A2E372"
			"4953F6DCCDE7772B63E9792FA74B1D3340F7E1107880E5FC52A65E766C038014174417779C6FCE75DECB2E9B7C65A891"
			"7385C4481108D2291D5BE3981709CA95E5CCFD4EB1BE388435B2FBD066D8E486");
	// An order comes before the payment, so there is no receipt or price yet. The from that is
	// reset here is still sent as default.
	for (Text* later : {&info.receipt, &info.amt, &info.currencyType, &info.from}) later->reset();
	EXPECT_EQ(Body(RequestKey::Order, info),
		"uin=local-1&cmd=order" + common +
			"&varitem=&sig=order0001&msg_len=55&encrypt_msg="
			"78741320A9DCA45DC691BAC40438C09CB0A40E78516C183157A7288A5B4D1F0710DFC71DE4706B02CBAA3F98F2A2E372"
			"DFD380B1302DB5440CF9D209D533C1F7");
	EXPECT_EQ(Body(RequestKey::ChangeKey, info),
		"pf=local&pfkey=(null)&openid=local-1&type=secret&vid=cpay_test&msg_len=85&encrypt_msg="
		"1A726F9C48E417A3249C1CBF06E5B46F6EAB2AB3398B50EDB2F5297AEB6AA0D72D2CB88EEE35FF2E9F21446789DB0346"
		"D8D851179EB2B75B65DB5213D07C5ABDFA664D1D86D3A77FA6AFEBB9413C2ED0AD697A89F71FDD6F203A0F8957576DA3");
}

TEST_F(PaymentWire, TellsRefusalsFromBrokenAnswers) {
	// An answer is final only if it holds a ret other than 0 and other than the codes that ask for
	// another try. The HTTP status doesn't decide: a ret of "5" under status 500 is final, even as
	// a string. A ret of 2^32 is cut to INT_MAX, since chopping off its upper bits would turn it
	// into 0, a success.
	const struct {
		std::string_view body;
		int status;
		bool isEorror, isFinal;
		int code;
		std::string_view message;
	} cases[] = {
		{R"({"ret":0})", 200, false, false, 0, ""},
		{R"({"code":500})", 200, true, false, 0, "系统错误"},
		{R"({"ret":"5","msg":"x"})", 500, true, true, 5, "x"},
		{R"({"ret":4294967296})", 200, true, true, INT_MAX, ""},
		{R"({"ret":1002})", 200, true, false, 1002, ""},
		{R"({"ret":10001})", 200, true, false, 10001, ""},
		{R"({"error":"bad gateway"})", 502, true, false, 0, "系统错误"},
		{"<html>", 200, true, false, 0, "系统错误"},
		{"[]", 200, true, false, 0, "系统错误"},
		{"", 200, true, false, -1, "服务器错误"},
	};
	for (const auto& expected : cases) {
		const Answer answer = Read(RequestKey::Provide, expected.body, expected.status);
		EXPECT_EQ(answer.isEorror, expected.isEorror) << expected.body;
		EXPECT_EQ(answer.IsFinal(), expected.isFinal) << expected.body;
		EXPECT_EQ(answer.eorrorCode, expected.code) << expected.body;
		EXPECT_EQ(answer.eorrorMessage, expected.message) << expected.body;
	}
}

TEST_F(PaymentWire, ReadsKeysAndOffers) {
	const std::string digits = "5FDAB995BCDEBD6178D291D8E283CB58"; // openid=x&key=abc
	const auto key = [&](int length) {
		return Read(RequestKey::ChangeKey,
			R"({"key_info":")" + digits + R"(","key_info_len":)" + std::to_string(length) + "}");
	};
	// The length cuts off the padding and is taken at its word: 16 covers the whole text, 14 ends
	// after the "a", and 5 leaves "openi", in which there is no key.
	EXPECT_EQ(key(16).key, "abc");
	EXPECT_EQ(key(14).key, "a");
	EXPECT_TRUE(key(5).isEorror);
	EXPECT_TRUE(Read(RequestKey::ChangeKey, "{}").isEorror);

	// The lists come as strings within the JSON. Their items are split at the commas and keep
	// their spaces, and an end_time that isn't a string is ignored.
	const MpInfo mp =
		Read(RequestKey::Mp, R"({"rate":"2","list":"[ 1, 2]","present_level":"[6,1,30,5]","end_time":7})").mp;
	EXPECT_EQ(mp.rate, "2");
	EXPECT_EQ(mp.mplist, (std::vector<std::string>{" 1", " 2"}));
	// The levels alternate between a value and its present: 6 brings 1, and 30 brings 5.
	EXPECT_EQ(mp.mpValueList, (std::vector<std::string>{"6", "30"}));
	EXPECT_EQ(mp.mpPresentList, (std::vector<std::string>{"1", "5"}));
	EXPECT_EQ(mp.endTime, std::nullopt);
	// Three numbers leave a value without its present, so none of the levels are taken.
	EXPECT_TRUE(Read(RequestKey::Mp, R"({"list":"1,2","present_level":"[6,1,30]"})").mp.mpValueList.empty());
}

TEST_F(PaymentWire, ReadsItsSettingsFile) {
	const auto load = [&](std::string_view xml) {
		LoadConfigFile(settings, xml);
		return settings.currentSetting;
	};
	EXPECT_EQ(
		load(
			"<c><configFile>test</configFile><offerId>a&amp;b</offerId><outputAllLogs>1</outputAllLogs></c>"),
		Setting::Test);
	EXPECT_EQ(settings.offerID, "a&b");
	EXPECT_TRUE(settings.isPrintLog);
	EXPECT_EQ(load("<c><configFile>dev</configFile></c>"), Setting::Development);
	// Each load starts afresh; what the new file doesn't name doesn't linger from the one before.
	EXPECT_EQ(settings.offerID, std::nullopt);
	// Whatever can't be read as one of the other settings falls back to Release, even a file that
	// breaks off right after "test".
	for (const char* xml : {"", "<c><configFile>Release</configFile></c>", "<c><configFile>test"})
		EXPECT_EQ(load(xml), Setting::Release) << xml;
}
