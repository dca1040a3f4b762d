/*
 * Runs the game's side of sharing with the ZQ app on a faked platform, where opened URLs are
 * recorded and HTTP answers are prepared. Content handed to ZQApi, directly or through
 * ZQApiInterface, is checked and turned into a URL, while bulky bytes wait in api.store. Incoming
 * URLs go through HandleOpenURL and end as requests or responses in Seen. The fixture registers
 * the plugin ID first, since a fresh ZQApi refuses to send. Further tests cover the fallback to
 * the browser, the fetching and uploading of previews, the archives shared with other programs,
 * image fitting and the log.
 */
#include "platform/fake.h"
#include "platform/image.h"
#include "platform/plist.h"
#include "platform/text.h"
#include "publisher/share/zq_api.h"

#include <gmock/gmock.h>

using namespace share;
using testing::HasSubstr;

namespace {

// Fills the fields that the link types have in common. The ü and the & and = in the address are
// there to show whether encoding keeps them whole.
template <class Link> Link MakeLink(const char* title = "News") {
	Link link;
	link.title = title;
	link.description = "Für alle";
	link.url = "http://game/news?id=1&a=b";
	return link;
}

const Bytes picture = EncodePng({1, 1, {1, 2, 3, 255}});

struct Seen : ZQApiInterfaceDelegate {
	void OnReq(const ZQRequest& request) override { requests.push_back(request); }
	void OnResp(const ZQResponse& response) override { responses.push_back(response); }
	std::vector<ZQRequest> requests;
	std::vector<ZQResponse> responses;
};

// The game with the ZQ app beside it, which takes everything that it is asked for.
struct ZQTest : testing::Test {
	// The scheme mzqopensdkapiv2 is left out on purpose: the test that needs the general form adds
	// it for its second pass.
	ZQTest() {
		for (const char* scheme : {"mzq", "mzqapi", "mzqapiwallet", "mzqwpa"})
			platform.urls.peers[scheme] = [](const std::string&) {};
		api.RegisterPluginWithId("ZQ0000002A");
	}
	std::string LastUrl() const { return platform.urls.urls.empty() ? "" : platform.urls.urls.back(); }

	// The game's own scheme, vantrel42, is what answers from the browser must come back on. The
	// openSdk.connect setting is a bare host to which https is added, while openSdk.api already
	// holds a whole address.
	FakePlatform platform{{{"info", {{"CFBundleIdentifier", "com.game"}, {"CFBundleDisplayName", "Gems"},
										{"CFBundleURLTypes", {{{"CFBundleURLSchemes", {"vantrel42"}}}}}}},
		{"settings", {{"openSdk.api", "https://api.test"}, {"openSdk.connect", "connect.test"},
						 {"openSdk.authCallback", "auth.test"}, {"zq.storePage", "https://store.test/zq"}}}}};
	ZQApi api{platform};
	// Wraps the same api object, so what is registered on api also holds for calls made through
	// interface.
	ZQApiInterface interface { api };
	Seen seen;
};

} // namespace

TEST_F(ZQTest, LinksTravelInOneUrl) {
	api.RegisterZQConnectOpenId("open");
	auto link = MakeLink<ZQApiNewsObject>();
	// The top bit alone is 9223372036854775808, too large for a signed 64-bit number, so the flag
	// has to be printed as unsigned.
	link.cflag = 1ull << 63;
	EXPECT_EQ(interface.SendReq(SendMessageToZQReq{link}), ZQApiSendResult::Sent);
	// Parameters stand in alphabetical order. Title, description, address and app name travel as
	// Base64, which keeps the & and = of the address from splitting the query: News becomes
	// TmV3cw==.
	EXPECT_EQ(LastUrl(), "mzqapi://share/to_fri?callback_name=ZQ0000002A&callback_type=scheme&"
						 "cflag=9223372036854775808&description=RsO8ciBhbGxl&file_type=news&"
						 "objectlocation=pasteboard&openId=open&src_type=app&thirdAppDisplayName=R2Vtcw==&"
						 "title=TmV3cw==&url=aHR0cDovL2dhbWUvbmV3cz9pZD0xJmE9Yg==&version=1");

	ZQApiPayObject payment;
	payment.OrderNo = "77";
	EXPECT_EQ(interface.SendReq(SendMessageToZQReq{payment}), ZQApiSendResult::Sent);
	// The open ID registered above goes with the share but not with payments or chats. The order
	// number is written as plain text, which is why one holding & or a space is refused in a later
	// test.
	EXPECT_EQ(LastUrl(),
		"mzqapiwallet://wallet/pay?callback_name=ZQ0000002A&callback_type=scheme&order_no=77&"
		"src_type=app&thirdAppDisplayName=R2Vtcw==&version=1");
	ZQApiWPAObject chat;
	chat.uin = "10001";
	EXPECT_EQ(interface.SendReq(SendMessageToZQReq{chat}), ZQApiSendResult::Sent);
	EXPECT_EQ(LastUrl(), "mzqwpa://im/chat?callback_name=ZQ0000002A&callback_type=scheme&chat_type=wpa&"
						 "src_type=app&thirdAppDisplayName=R2Vtcw==&uin=10001&version=1");
}

// The ZQ app shows what it was sent in the game again: the same content, in the same form.
TEST_F(ZQTest, EveryContentComesBackAsItWent) {
	ZQApiTextObject text;
	text.title = "Title";
	text.text = "日本 & more";
	ZQApiImageObject image;
	image.data = picture;
	image.previewImageData = ToBytes("preview");
	ZQApiExtendObject file;
	file.data = ToBytes("file");
	ZQApiCommonContentObject common;
	common.layoutType = 3;
	common.previewImageData = picture;
	common.textArray = {"text"};
	common.pictureDataArray = {picture};
	auto news = MakeLink<ZQApiNewsObject>();
	news.previewImageData = picture;
	const ZQContent contents[] = {text, image, file, common, news, MakeLink<ZQApiURLObject>(),
		MakeLink<ZQApiAudioObject>(), MakeLink<ZQApiVideoObject>()};

	// The pass without the general form has to come first, because the peer added for the second
	// is not removed again.
	for (const bool usesGeneral : {false, true}) {
		if (usesGeneral) platform.urls.peers["mzqopensdkapiv2"] = [](const std::string&) {};
		for (const ZQContent& content : contents) {
			SCOPED_TRACE(content.index());
			EXPECT_EQ(interface.SendReq(SendMessageToZQReq{content}), ZQApiSendResult::Sent);
			const std::string sent = LastUrl();
			// Puts the query of the sent URL behind the game's own scheme, as the app would; the
			// plugin ID appears there in lower case.
			const std::string shown = "zq0000002a://request_from_zq/view" + sent.substr(sent.find('?'));
			ASSERT_TRUE(interface.HandleOpenURL(shown, seen));
			const auto* request = std::get_if<ShowMessageFromZQReq>(&seen.requests.back());
			ASSERT_TRUE(request);
			EXPECT_EQ(request->message.index(), content.index());
			// Copied before the next send, which writes the store anew. Reading the request has
			// left the bytes in place, or there would be nothing to compare with.
			const auto large = api.store.GetApiLargeData();
			EXPECT_EQ(interface.SendReq(SendMessageToZQReq{request->message}), ZQApiSendResult::Sent);
			// Equal URLs show that the fields carried in the query survived the way there and
			// back, without naming them for each type.
			EXPECT_EQ(LastUrl(), sent);
			EXPECT_EQ(api.store.GetApiLargeData().fileData, large.fileData);
			EXPECT_EQ(api.store.GetApiLargeData().previewImageData, large.previewImageData);
		}
	}
}

TEST_F(ZQTest, SaysWhyNothingWasSent) {
	using enum ZQApiSendResult;
	const auto text = [](std::size_t length) {
		ZQApiTextObject object;
		object.text = std::string(length, 'x');
		return object;
	};
	const auto with = [](auto change) {
		auto link = MakeLink<ZQApiURLObject>();
		change(link);
		return link;
	};
	const auto order = [](const char* number) {
		ZQApiPayObject payment;
		payment.OrderNo = number;
		return payment;
	};
	ZQApiExtendObject file;
	// One byte more than 5 MiB, that is 5242881 bytes.
	file.data = Bytes((5 << 20) + 1);
	const struct {
		ZQContent content;
		ZQApiSendResult result;
	} cases[] = {
		{text(1536), Sent},
		{text(1537), BadContent},
		{text(0), BadContent},
		{file, BadContent},
		{order("7&uin=1"), BadContent},
		{order("7 8"), BadContent},
		{ZQApiImageObject(), BadContent},
		{ZQApiResultObject(), BadContent},
		{ZQContent(), NoContent},
		{with([](auto& link) { link.title = std::string(128, 'x'); }), Sent},
		{with([](auto& link) { link.title = std::string(129, 'x'); }), BadContent},
		{with([](auto& link) { link.url = "http://" + std::string(505, 'x'); }), Sent},
		{with([](auto& link) { link.url = "http://" + std::string(506, 'x'); }), BadContent},
		{with([](auto& link) { link.targetContentType = 7; }), Sent},
	};
	for (const auto& [content, result] : cases) {
		const std::size_t sent = platform.urls.urls.size();
		EXPECT_EQ(interface.SendReq(SendMessageToZQReq{content}), result);
		// A refused message must not open a URL, and a sent one opens exactly one.
		EXPECT_EQ(platform.urls.urls.size() - sent, result == Sent ? 1u : 0u);
	}
	// Looks at the last case of the table, the link with content type 7. A case that is sent and
	// added after it would break this check.
	EXPECT_THAT(LastUrl(), HasSubstr("file_type=unknown"));
	const std::string log = *ReadTextFile(platform.folders.sdk / "ZQApi.log");
	// The log names the source file that found the error, so moving the check out of zq_url.cpp
	// changes this text.
	EXPECT_THAT(log, HasSubstr("-ZQAPI- zq_url.cpp:"));
	EXPECT_THAT(log, HasSubstr(" param error: text is too long\n"));

	// The game cannot ask the app for a message; it can answer such a request, as the
	// GetMessageFromZQResp below does.
	EXPECT_EQ(interface.SendReq(GetMessageFromZQReq()), OpenFailed);
	EXPECT_EQ(interface.SendResp(ShowMessageFromZQResp{"0", {}}), BadContent);
	EXPECT_EQ(interface.SendResp(GetMessageFromZQResp{text(1)}), Sent);
	EXPECT_THAT(LastUrl(), HasSubstr("messagetype=responsefromapp"));
	// Registration belongs to the ZQApi object, not to the platform, so a second one starts
	// without it.
	EXPECT_EQ(ZQApi(platform).SendMessage({text(1)}), AppNotRegistered);

	platform.urls.peers.erase("mzqapi");
	// The other schemes still answer, so the app counts as installed and only its sharing
	// interface is missing. Once the whole map is cleared, the result changes to AppNotInstalled.
	EXPECT_EQ(api.SendMessage({text(1)}), ApiNotSupported);
	platform.urls.peers.clear();
	EXPECT_EQ(api.SendMessage({text(1)}), AppNotInstalled);
	ZQApiWPAObject chat;
	chat.uin = "10001";
	// Without the app a chat turns to the store page. That fails while nothing takes https, and
	// counts as Sent once a browser does, although no chat was opened.
	EXPECT_EQ(api.SendMessage({chat}), OpenFailed);
	platform.urls.peers["https"] = [](const std::string&) {};
	EXPECT_EQ(api.SendMessage({chat}), Sent);
	EXPECT_EQ(LastUrl(), "https://store.test/zq");
}

TEST_F(ZQTest, LinksFallBackToThePageInTheBrowser) {
	platform.urls.peers.clear();
	auto link = MakeLink<ZQApiNewsObject>();
	link.title = std::string(41, 'x');
	link.description.reset();
	EXPECT_EQ(api.SendMessage({link}), ZQApiSendResult::AppNotInstalled);
	platform.urls.peers["https"] = [](const std::string&) {};
	// A browser alone is not enough: the fallback page needs the app ID registered next.
	EXPECT_EQ(api.SendMessage({link}), ZQApiSendResult::AppNotInstalled);
	api.RegisterZQConnectAppId("42");
	EXPECT_EQ(api.SendMessage({link}), ZQApiSendResult::Sent);
	// Here values are percent-encoded instead of Base64, the title of 41 letters is cut to 39, and
	// status_version is the leading number of 7.1.
	EXPECT_EQ(LastUrl(), "https://api.test/api/check?appId=42&page=shareindex.html&sdkp=i&sdkv=1.10&"
						 "status_machine=i386&status_os=7.1&status_version=7&style=9&"
						 "targeturl=http%3A%2F%2Fgame%2Fnews%3Fid%3D1%26a%3Db&title=" +
							 std::string(39, 'x'));

	const std::string back = "Vantrel42://auth.test/?#action=shareToZQ&result=";
	// A completed share takes its result from the ret field of the JSON in response. Cut off after
	// the first brace it cannot be read and gives -5, as does an empty result; cancel gives -4.
	const std::pair<std::string, const char*> answers[] = {
		{back + "complete&response=%7B%22ret%22%3A0%7D", "0"}, {back + "complete&response=%7B", "-5"},
		{back + "cancel", "-4"}, {back, "-5"}};
	for (const auto& [url, result] : answers) {
		ASSERT_TRUE(interface.HandleOpenURL(url, seen));
		EXPECT_EQ(std::get<SendMessageToZQResp>(seen.responses.back()).result, result);
	}
	// Refused for another action, for parameters that do not stand behind the #, and for a scheme
	// that is not the game's.
	for (const char* foreign :
		{"vantrel42://auth.test/?#action=login", "vantrel42://auth.test/?action=shareToZQ",
			"vantrel43://auth.test/?#action=shareToZQ&result=cancel"})
		EXPECT_FALSE(interface.HandleOpenURL(foreign, seen));
}

TEST_F(ZQTest, ReadsWhatTheAppAsksAndAnswers) {
	// The description is Base64, Tm8h for No!. The extend info is not valid Base64 and stays
	// unset, and the bare x without a value does no harm.
	EXPECT_TRUE(interface.HandleOpenURL("zq0000002a://response_from_zq/x?error=-4&error_description=Tm8h&"
										"error_extend_info=%&x",
		seen));
	const auto& answer = std::get<SendMessageToZQResp>(seen.responses.at(0));
	EXPECT_EQ(answer.result, "-4");
	EXPECT_EQ(answer.errorDescription, "No!");
	EXPECT_FALSE(answer.extendInfo);
	EXPECT_TRUE(interface.HandleOpenURL("zq0000002a://request_from_zq/pick?version=1", seen));
	EXPECT_TRUE(std::holds_alternative<GetMessageFromZQReq>(seen.requests.at(0)));
	// A known host still needs a query, and a request also needs a known path: view shows a
	// message, pick asks for one.
	for (const char* foreign : {"", "zq0000002a://", "zq0000002a://response_from_zq",
			 "zq0000002a://other?error=0", "zq0000002a://request_from_zq/other?a=b"})
		EXPECT_FALSE(interface.HandleOpenURL(foreign, seen));
}

// Images are loaded one at a time. The slow one is given up after 5 seconds and its link sent
// without a picture; the good one then takes from 5 to 6, the bad one from 6 to 7. The clock is
// stopped at 4.9, 5.1, 6.09 and 7.09 to look just around these moments.
TEST_F(ZQTest, FetchesPreviewImagesOneAfterTheOther) {
	platform.http.On("GET", "http://game/good", {.body = std::string(AsText(picture)), .delay = 1});
	platform.http.On("GET", "http://game/bad", {.body = "no image", .delay = 1});
	platform.http.On("GET", "http://game/slow", {.body = std::string(AsText(picture)), .delay = 9});
	for (const char* image : {"http://game/slow", "http://game/good", "http://game/bad"}) {
		// The image address doubles as the title, so the URL tells which link was sent.
		auto link = MakeLink<ZQApiNewsObject>(image);
		link.previewImageURL = image;
		EXPECT_EQ(api.SendMessage({link}), ZQApiSendResult::PendingPreviewImage);
	}
	platform.Advance(4.9);
	EXPECT_EQ(LastUrl(), "");
	platform.Advance(0.2);
	EXPECT_THAT(LastUrl(), HasSubstr("title=" + ToBase64(AsBytes("http://game/slow"))));
	EXPECT_EQ(platform.http.requests.at(0).url, "http://game/slow?");
	EXPECT_EQ(platform.http.requests.at(0).headers.Get("User-Agent"), "VantrelConnect");
	EXPECT_FALSE(api.store.GetApiLargeData().previewImageData);
	platform.Advance(0.99);
	EXPECT_EQ(platform.urls.urls.size(), 2u);
	EXPECT_EQ(api.store.GetApiLargeData().previewImageData, picture);
	platform.Advance(1);
	EXPECT_EQ(platform.urls.urls.size(), 3u);
	// The last send must also clear the picture of the one before, or the bad link would show it.
	EXPECT_FALSE(api.store.GetApiLargeData().previewImageData);
}

TEST_F(ZQTest, UploadsPreviewImages) {
	platform.http.On("POST", "https://connect.test/zqconnectopen/upload_share_image",
		{.body = R"({"result":{"url":"http://picture"}})"});
	std::vector<ZQApiURLObject> sent;
	// The callback receives the message once its upload is settled, with the picture's address in
	// place of its bytes.
	ZQPreviewTasks tasks(platform,
		[&](const ZQApiMessage& message) { sent.push_back(*ContentAs<ZQApiURLObject>(message.object)); });
	auto link = MakeLink<ZQApiNewsObject>();
	for (const Bytes& preview : {picture, ToBytes("no image")}) {
		link.previewImageData = preview;
		tasks.Upload({link});
	}
	platform.Advance(1);
	ASSERT_EQ(sent.size(), 2u);
	EXPECT_EQ(sent[0].previewImageURL, "http://picture");
	// Bytes that are no image do not hold the message back; it goes on without a preview.
	EXPECT_FALSE(sent[1].previewImageURL || sent[1].previewImageData);
}

TEST_F(ZQTest, ShowsItselfOnTheListOfAllApplications) {
	ZQPluginMetadata other;
	other.bundleIdentifier = "com.other";
	other.iconFiles = {{"icon.png", picture}};
	api.store.RegisterWithMetadata(other);
	// The fixture has already registered the game under another ID. Registering again replaces
	// that entry and puts the game first, so the list holds two plugins and not three.
	api.RegisterPluginWithId("ZQ00000007");

	const auto item = platform.pasteboards.Named("com.vantrel.mzq.api.registerAppPlugin")
						  .Get("com.vantrel.mzq.api.registerAppPlugin");
	const auto array = ReadArchive(item.value(), {"ZQDataArray"});
	const auto& plugins = *array->Find<Plist::List>("array");
	ASSERT_EQ(plugins.size(), 2u);
	// Entries of the list are archives themselves, stored as bytes inside the outer archive.
	const auto game = ZQPluginMetadata::Unarchive(*plugins[0].As<Bytes>());
	EXPECT_EQ(*game->scheme + *game->bundleIdentifier + *game->displayName, "ZQ00000007com.gameGems");
	EXPECT_EQ(ZQPluginMetadata::Unarchive(*plugins[1].As<Bytes>())->iconFiles, other.iconFiles);

	ZQApiAdItem ad;
	ad.title = "Ad";
	ad.target = "http://game/ad";
	EXPECT_TRUE(api.store.SetAdItemArray({ad, ad}));
	EXPECT_EQ(api.store.GetAdItemArray().at(1).target, "http://game/ad");
}

TEST(ZQApiMessage, IsReadAsAnotherProgramWroteIt) {
	// Fixed bytes instead of our own Archive: a round trip would still pass if reader and writer
	// changed together, while this input fails as soon as reading departs from the format.
	const Bytes foreign = FromHex(
		"62706c6973743030d4010203040506070a582476657273696f6e592461726368697665725424746f7058246f626a6563"
		"747312000186a05f100f4e534b657965644172636869766572d1080954726f6f748001a40b0c151655246e756c6cd40d"
		"0e0f10111213145624636c6173735a41706956657273696f6e5474797065566f626a65637480031001100580024f1101"
		"f662706c6973743030d4010203040506070a582476657273696f6e592461726368697665725424746f7058246f626a65"
		"63747312000186a05f100f4e534b657965644172636869766572d1080954726f6f748001a90b0c1d1e1f25262c2d5524"
		"6e756c6cd80d0e0f101112131415161718191a1b1c5624636c6173735a6f626a656374547970655a4170695665727369"
		"6f6e557469746c655b6465736372697074696f6e5f1011746172676574436f6e74656e74547970655375726c5f101070"
		"726576696577496d61676544617461800880021001800380001003800480075f100f5a514170694e6577734f626a6563"
		"746265e5672cd30d2021222324574e532e626173655b4e532e72656c61746976658006800080055f1010687474703a2f"
		"2f67616d652f6e657773d22728292a5a24636c6173736e616d655824636c6173736573554e5355524ca2292b584e534f"
		"626a65637442ffd8d227282e2f5f10145a514170694f626a656374436f646572496d706ca22e2b00080011001a002400"
		"29003200370049004c00510053005d00630074007b00860091009700a300b700bb00ce00d000d200d400d600d800da00"
		"dc00de00f000f500fc010401100112011401160129012e013901420148014b01540157015c0173000000000000020100"
		"0000000000003000000000000000000000000000000176d21718191a5a24636c6173736e616d655824636c6173736573"
		"5c5a514170694d657373616765a2191b584e534f626a65637400080011001a00240029003200370049004c0051005300"
		"58005e0067006e0079007e008500870089008b008d0287028c029702a002ad02b0000000000000020100000000000000"
		"1c000000000000000000000000000002b9");
	const auto message = ZQApiMessage::Unarchive(foreign);
	ASSERT_TRUE(message);
	EXPECT_EQ(message->type, ZQApiMessageType::SendToZQ);
	const auto& news = std::get<ZQApiNewsObject>(message->object);
	EXPECT_EQ(news.title, "日本");
	EXPECT_FALSE(news.description);
	EXPECT_EQ(news.url, "http://game/news");
	EXPECT_EQ(news.previewImageData, FromHex("ffd8"));
	const auto again = ZQApiMessage::Unarchive(message->Archive());
	EXPECT_EQ(std::get<ZQApiNewsObject>(again->object).url, news.url);

	// What has no form of its own keeps its texts.
	ZQApiPayObject payment;
	payment.title = "Title";
	const auto plain = ZQApiMessage::Unarchive(ZQApiMessage{payment}.Archive());
	EXPECT_EQ(std::get<ZQApiObject>(plain->object).title, "Title");
	// A root object of an unknown class is refused, not read as a plain message.
	EXPECT_FALSE(ZQApiMessage::Unarchive(WriteArchive({Plist::Map{{"$class", {std::string("Other")}}}})));
}

// An image is shrunk until its shorter side fits, and the longer side is then held to the box:
// 280x560 halves to 140x280 and ends as 140x140. Small images are not enlarged, so 300x100 keeps
// its height. Orientation 6 lies on its side, so 100x300 counts as 300x100.
TEST(ZQApiFitImage, BringsTheShorterSideToTheBox) {
	const struct {
		int width, height, orientation, fitWidth, fitHeight;
	} cases[] = {
		{100, 50, 1, 100, 50}, {280, 560, 1, 140, 140}, {300, 100, 1, 140, 100}, {100, 300, 6, 140, 100}};
	for (const auto& [width, height, orientation, fitWidth, fitHeight] : cases) {
		const Image image{
			width, height, std::vector<std::uint8_t>(std::size_t(width * height * 4)), orientation};
		const Image fit = ZQApiFitImage(image, 140, 140);
		EXPECT_EQ(std::pair(fit.width, fit.height), std::pair(fitWidth, fitHeight));
	}
}

TEST(ZQApiLog, KeepsTheEndOfALongFile) {
	FakePlatform platform;
	const auto file = platform.folders.sdk / "ZQApi.log";
	for (const std::size_t more : {0u, 1u}) {
		WriteFile(file, AsBytes(std::string((1 << 20) + more, 'x')));
		ZQApiLog log(platform);
		log.Write("first");
		log.Write("second");
		const std::string text = *ReadTextFile(file);
		// At exactly 1 MiB the old text stays whole and the header starts at 1048576. One byte
		// more and 512 KiB are kept, so it starts at 524288. The year comes from the fake clock.
		EXPECT_EQ(text.find("\n\n\n\n\n********** BEGIN LOG ON 2013-"), more ? 512u << 10 : 1u << 20);
		// Two writes through one log object share a single header.
		EXPECT_EQ(text.find("BEGIN"), text.rfind("BEGIN"));
		EXPECT_THAT(text, testing::EndsWith(" second\n"));
	}
}
