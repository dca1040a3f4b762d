/*
 * Plays both sides of the talk between the game and the Pixtal app on a faked platform. PXApi
 * sends by leaving a record for the app, by the URL it opens, or by both; peer takes that record
 * under the app ID, or leaves one before the game is handed a URL. What HandleOpenURL makes of it
 * lands in Seen. The fixture registers pxGame before a test body starts, and its tests run on an
 * old and a new system, because logins and the keeping of records differ between them.
 */
#include "platform/fake.h"
#include "platform/text.h"
#include "publisher/share/device_info.h"
#include "publisher/share/px_api.h"
#include "publisher/share/px_register_info.h"

#include <gtest/gtest.h>

using namespace share;

namespace {

// A real PNG, because a thumbnail must be a readable image: a hundred zero bytes are refused
// further down.
const Bytes picture = EncodePng({1, 1, {1, 2, 3, 255}});

// Keeps copies in order of arrival, so a test can count deliveries and pick one by its place.
struct Seen : PXApiDelegate {
	void OnReq(const PXRequest& request) override { requests.push_back(request); }
	void OnResp(const PXResponse& response) override { responses.push_back(response); }
	std::vector<PXRequest> requests;
	std::vector<PXResponse> responses;
};

// The game with the Pixtal app beside it, on a system of either kind.
struct PixtalTest : testing::TestWithParam<const char*> {
	PixtalTest() {
		platform.device.systemVersion = GetParam();
		// A scheme in peers counts as an installed app; clearing the map later makes Pixtal
		// disappear.
		for (const char* scheme : {"dorvan", "pixtal"})
			platform.urls.peers[scheme] = [](const std::string&) {};
		api.RegisterApp("pxGame");
	}
	bool Send(const PXMediaMessage& message) {
		SendMessageToPXReq request;
		request.message = message;
		request.scene = 1;
		return api.SendReq(request);
	}

	// The display name is empty, so registration has to fall back to CFBundleName, gems. Members
	// are built in declaration order, so platform must stay ahead of api and peer, which are
	// constructed from it.
	FakePlatform platform{{{"info",
		{{"CFBundleIdentifier", "com.game"}, {"CFBundleDisplayName", ""}, {"CFBundleName", "gems"}}}}};
	PXApi api{platform};
	AppCommunicate peer{platform};
	Seen seen;
};

PXMediaMessage With(PXMediaObject object) {
	return {.title = "Title", .description = "日本", .thumbData = picture, .mediaObject = std::move(object)};
}

} // namespace

INSTANTIATE_TEST_SUITE_P(OldAndNew, PixtalTest, testing::Values("6.1.3", "7.1"));

TEST_P(PixtalTest, TheAppFindsWhatItWasSent) {
	const PXMediaObject objects[] = {
		PXImageObject{picture, "http://image"},
		PXMusicObject{"http://music", "low", "data", "low data"},
		PXVideoObject{"http://video", "low"},
		PXWebpageObject{"http://page"},
		PXFileObject{"txt", ToBytes("file")},
		PXAppExtendObject{"level 7", ToBytes("extra"), "http://app"},
		PXEmoticonObject{picture},
	};
	for (const PXMediaObject& object : objects) {
		SCOPED_TRACE(object.index());
		ASSERT_TRUE(Send(With(object)));
		EXPECT_EQ(platform.urls.urls.back(), "dorvan://app/pxGame/sendreq/?");
		const auto record = peer.TakeAppCommunicateData("pxGame");
		ASSERT_TRUE(record);
		// Taking a record removes it, so one message cannot be read twice.
		EXPECT_FALSE(peer.TakeAppCommunicateData("pxGame"));
		EXPECT_EQ(record->scene, 1);
		const auto flat = record->MediaInternalMessage();
		ASSERT_TRUE(flat);
		// The type on the wire is the variant's index plus one, which makes the order of
		// alternatives in PXMediaObject part of the format: type 7 in the next test reads back as
		// PXAppExtendObject, index 6.
		EXPECT_EQ(flat->objectType, object.index() + 1);
		const auto message = record->MediaMessage();
		ASSERT_TRUE(message);
		EXPECT_EQ(message->description, "日本");
		EXPECT_EQ(message->thumbData, picture);

		// Sent once more, it must lie on the wire as before.
		ASSERT_TRUE(Send(*message));
		const auto again = peer.TakeAppCommunicateData("pxGame");
		// Comparing whole records also covers the fields that are not checked by name above, such
		// as extInfo.
		EXPECT_EQ(again->propertList, record->propertList);
		EXPECT_EQ(again->fileData, record->fileData);
	}
	SendMessageToPXReq text;
	text.bText = true;
	text.text = "Hello";
	text.openID = "player";
	EXPECT_TRUE(api.SendReq(text));
	const auto record = peer.TakeAppCommunicateData("pxGame");
	EXPECT_EQ(record->TextMessage(), "Hello");
	EXPECT_EQ(record->openID, "player");
}

TEST_P(PixtalTest, AnswersAndRequestsOfTheAppArrive) {
	// Acts as the Pixtal app: leaves a record for pxGame, then opens the game. The lower-case
	// scheme shows that matching it with the app ID ignores case.
	const auto leave = [&](Plist::Map list, Data data = {}) {
		AppCommunicateData record{Plist{std::move(list)}};
		record.fileData = std::move(data);
		peer.SetAppCommunicateData(record, "pxGame");
		return api.HandleOpenURL("pxgame://", seen);
	};
	const auto text = [](const char* value) { return Plist{std::string(value)}; };
	EXPECT_FALSE(api.HandleOpenURL("pxGame://", seen));
	EXPECT_TRUE(leave({{"command", text("2010")}, {"result", text("-2")}, {"account", text("friend")}}));
	EXPECT_EQ(std::get<SendMessageToPXResp>(seen.responses.at(0)).errCode, -2);
	EXPECT_TRUE(leave({{"command", text("2020")}}));
	// The record held no result, and the error code then reads 1.
	EXPECT_EQ(std::get<SendMessageToPXResp>(seen.responses.at(1)).errCode, 1);
	EXPECT_TRUE(leave({{"command", text("2040")}, {"openID", text("player")}, {"account", text("friend")}}));
	EXPECT_EQ(std::get<LaunchFromPXReq>(seen.requests.at(0)).openID, "player");
	// Accepted but not delivered, hence the total of four below: two responses, from 2010 and
	// 2020, and two requests, from 2040 and the last 1010.
	EXPECT_TRUE(leave({{"command", text("1500")}}));
	EXPECT_FALSE(
		leave({{"command", text("1010")}, {"objectType", text("5")}, {"mediaUrl", text("http://a")}}));
	EXPECT_FALSE(leave({{"command", text("1010")}, {"objectType", text("-1")}}));
	EXPECT_TRUE(leave({{"command", text("1010")}, {"objectType", text("7")}, {"extInfo", text("level 7")},
						  {"account", text("friend")}},
		ToBytes("extra")));
	const auto& shown = std::get<ShowMessageFromPXReq>(seen.requests.at(1)).message;
	EXPECT_EQ(std::get<PXAppExtendObject>(shown.mediaObject).extInfo, "level 7");
	EXPECT_EQ(std::get<PXAppExtendObject>(shown.mediaObject).fileData, ToBytes("extra"));
	EXPECT_EQ(seen.requests.size() + seen.responses.size(), 4u);

	// The conversation goes on with the next record, and ends there.
	ShowMessageFromPXResp answer;
	answer.errCode = -3;
	for (const char* account : {"friend", ""}) {
		EXPECT_TRUE(api.SendResp(answer));
		const auto record = peer.TakeAppCommunicateData("pxGame");
		EXPECT_EQ(record->command, AppCommunicateData::ShowAnswer);
		EXPECT_EQ(record->result, -3);
		// The account comes from the last record received, and one answer uses it up: the first
		// carries friend, the second has none.
		EXPECT_EQ(record->conversationAccount.value_or(""), account);
	}
}

TEST_P(PixtalTest, RecordsOfOtherAppsStay) {
	AppCommunicateData other{Plist{Plist::Map{{"command", {std::string("2000")}}}}};
	peer.SetAppCommunicateData(other, "pxOther");
	if (!IsiOS7plus(platform.device)) { // newer ones keep the last record only
		EXPECT_TRUE(Send(With(PXWebpageObject{"http://page"})));
		EXPECT_TRUE(peer.TakeAppCommunicateData("pxGame"));
	}
	// No record for pxGame is left here, so the call must fail without touching the one for
	// pxOther.
	EXPECT_FALSE(api.HandleOpenURL("pxGame://", seen));
	EXPECT_TRUE(peer.TakeAppCommunicateData("pxOther"));
}

TEST_P(PixtalTest, LogsInByUrlWhereItCan) {
	SendAuthReq login;
	EXPECT_FALSE(api.SendReq(login));
	login.scope = "a,b c";
	login.state = "é=1";
	EXPECT_TRUE(api.SendReq(login));
	if (IsiOS7plus(platform.device)) {
		EXPECT_EQ(platform.urls.urls.back(), "dorvan://app/pxGame/auth/?scope=a%2Cb%20c&state=%C3%A9%3D1");
		// A login by URL leaves no record; the older system passes the same request through the
		// record.
		EXPECT_FALSE(peer.TakeAppCommunicateData("pxGame"));
	} else {
		EXPECT_EQ(peer.TakeAppCommunicateData("pxGame")->AuthRequest()->state, "é=1");
	}

	// The code is taken as it stands, without percent decoding, and ends at a second equals sign:
	// c%20=x gives c%20. The word authdeny becomes error -4, and a missing code -1.
	const struct {
		const char* url;
		int errCode;
		Text code, state;
	} answers[] = {
		{"pxGame://oauth?code=c%20=x&state=s", 0, "c%20", "s"},
		{"pxGame://oauth?code=authdeny&state=s", -4, {}, "s"},
		{"pxgame://oauth", -1, {}, {}},
	};
	for (const auto& [url, errCode, code, state] : answers) {
		EXPECT_TRUE(api.HandleOpenURL(url, seen));
		const auto& answer = std::get<SendAuthResp>(seen.responses.back());
		EXPECT_EQ(answer.errCode, errCode);
		EXPECT_EQ(answer.code, code);
		EXPECT_EQ(answer.state, state);
	}
}

TEST_P(PixtalTest, PaysByUrl) {
	PayReq pay;
	pay.package = "p=1";
	pay.partnerId = pay.prepayId = pay.sign = "x";
	EXPECT_FALSE(api.SendReq(pay));
	pay.nonceStr = "n";
	// Lies beyond the signed 32-bit range, which ends at 2147483647, but must reach the URL
	// unchanged.
	pay.timeStamp = 4'000'000'000;
	EXPECT_TRUE(api.SendReq(pay));
	EXPECT_EQ(platform.urls.urls.back(),
		"dorvan://app/pxGame/pay/?nonceStr=n&package=p%3D1&partnerId=x&prepayId=x&"
		"timeStamp=4000000000&sign=x&signType=SHA1");
	EXPECT_FALSE(api.HandleOpenURL("pxGame://pay/", seen));
	EXPECT_TRUE(api.HandleOpenURL("pxGame://pay/?ret=-2&returnKey=k&notifyStr=n", seen));
	EXPECT_EQ(std::get<PayResp>(seen.responses.back()).errCode, -2);
	EXPECT_EQ(std::get<PayResp>(seen.responses.back()).returnKey, "k");
}

TEST_P(PixtalTest, RefusesWhatIsOverTheLimits) {
	const auto thumb = [](Bytes bytes) {
		PXMediaMessage message = With(PXWebpageObject{"http://page"});
		message.thumbData = std::move(bytes);
		return message;
	};
	Bytes large = picture;
	// Pads the PNG with zeros to exactly the largest size accepted; it still counts as an image.
	large.resize(32768);
	const struct {
		PXMediaMessage message;
		bool isSent;
	} cases[] = {
		{With({}), false},
		{With(PXWebpageObject()), false},
		{With(PXAppExtendObject{.extInfo = "only"}), true},
		{With(PXAppExtendObject{.extInfo = std::string(2049, 'x')}), false},
		{With(PXEmoticonObject{Bytes(10'496'000)}), true},
		{With(PXEmoticonObject{Bytes(10'496'001)}), false},
		{thumb(large), true},
		{thumb(Bytes(100)), false},
		{thumb(Bytes(32769)), false},
	};
	for (const auto& [message, isSent] : cases)
		EXPECT_EQ(Send(message), isSent) << &message - &cases[0].message;
	SendMessageToPXReq text;
	text.bText = true;
	for (const std::size_t length : {0u, 10240u, 10241u}) {
		text.text = std::string(length, 'x');
		EXPECT_EQ(api.SendReq(text), length == 10240);
	}

	PXApi unregistered(platform);
	EXPECT_FALSE(unregistered.IsPXAppInstalled() || unregistered.OpenPXApp() || unregistered.SendReq(text));
	// An empty app ID must not match a URL with an empty scheme.
	EXPECT_FALSE(unregistered.HandleOpenURL("://oauth?code=c", seen));
	platform.urls.peers.clear();
	text.text = "x";
	EXPECT_FALSE(api.SendReq(text));
}

TEST_P(PixtalTest, RegistersBesideOthers) {
	const auto apps = [&] {
		return *ReadPlist(platform.pasteboards.Named("pixtal_register").Get("content").value());
	};
	platform.Advance(60.5);
	// A description that is too long does not stop the registration; it is dropped.
	EXPECT_TRUE(PXApi(platform).RegisterApp("pxOther", std::string(1025, 'x')));
	EXPECT_TRUE(api.RegisterApp("pxGame", "Match them"));
	EXPECT_FALSE(apps().Find("pxOther")->Find("appDescriptionSDK"));
	// The first launch time stays from the fixture's registration, while the last one moves on by
	// 60.5 seconds, cut to 60. The odd spelling laststLaunchTime is the stored key and has to
	// stay.
	EXPECT_EQ(*apps().Find("pxGame"),
		(Plist{Plist::Map{{"appID", {std::string("pxGame")}}, {"appIdentifier", {std::string("com.game")}},
			{"appName", {std::string("gems")}}, {"firstLaunchTime", {std::string("1380000000")}},
			{"laststLaunchTime", {std::string("1380000060")}},
			{"appDescriptionSDK", {std::string("Match them")}}}}));
}

TEST(AppRegisterInfo, GoesThereAndBack) {
	AppRegisterInfo info;
	info.appDescription4ZhTw = "日本";
	info.appInfoFlag = 0xffffffff;
	info.isNewApp = true;
	const auto again = AppRegisterInfo::Unarchive(info.Archive());
	EXPECT_EQ(again->appDescription4ZhTw, "日本");
	EXPECT_FALSE(again->appDescription || again->appCanShowNew);
	EXPECT_TRUE(again->isNewApp && again->appInfoFlag == 0xffffffff);
	// Archive keys lack the app prefix of the members, so renaming a key would break the exchange
	// even if the round trip still passed.
	EXPECT_EQ(
		*ReadArchive(info.Archive(), {"AppRegisterInfo"})->Find<std::string>("description4ZhTw"), "日本");
	// The class name in the archive is checked, so one structure is not read as another.
	EXPECT_FALSE(AppSettingItem::Unarchive(info.Archive()));
	EXPECT_EQ(AppSettingItem::Unarchive(AppSettingItem{.openID = "player", .flag = 7}.Archive())->flag, 7u);
}
