#include "platform/fake.h"
#include "publisher/sdk/vn_platform.h"
#include "tests/publisher/analytics/test_server.h"
#include "tests/publisher/stats/test_server.h"

#include <gmock/gmock.h>

TEST(LoginDataRecord, IsOneTextOfNineFields) {
	const std::string text = "ZQ|id|token|pf|key|pay|channel|session|type";
	const LoginDataRecord record(text);
	EXPECT_EQ(record.loginType + record.openID + record.sessionType + record.extra, "ZQidtype");
	EXPECT_EQ(record.ToText(), text);
	EXPECT_EQ(LoginDataRecord("ZQ|id").accessToken, "");
	EXPECT_EQ(LoginDataRecord(text + "|ten|eleven").extra, "ten");
}

TEST(VNPlatform, TheLocalAccountOutlivesLogoutAndWipes) {
	FakePlatform platform;
	LoginDataRecord first, second;
	{
		VNPlatform sdk(platform);
		EXPECT_FALSE(sdk.LoginData() || sdk.GetPaymentInfo() || sdk.Token());
		const Connection done =
			sdk.loginSucceeded.Connect([&](const LoginDataRecord& record) { first = record; });
		sdk.Login(LoginKind::ZQ);
		EXPECT_EQ(first.openID, "");
		platform.Turn();
		EXPECT_EQ(first.loginType, "ZQ");
		EXPECT_EQ(first.openID, "local-installation");
		EXPECT_EQ(first.accessToken.size(), 32u);
		EXPECT_EQ(sdk.GetPaymentInfo()->accessToken, first.accessToken);
		sdk.Logout(LoginKind::ZQ);
		EXPECT_FALSE(sdk.LoginData());
	}
	platform.preferences.RemoveAll();
	platform.credentials.RemoveAll();

	VNPlatform sdk(platform);
	const Connection done =
		sdk.loginDataReceived.Connect([&](const LoginDataRecord& record) { second = record; });
	sdk.RefreshToken(LoginKind::Guest);
	platform.Turn();
	EXPECT_EQ(second.openID + second.accessToken, first.openID + first.accessToken);
}

// Starts three times, with what befalls the installation's names after each: the same account every time.
static void ExpectOneAccount(const std::function<void(FakePlatform&)>& befall) {
	FakePlatform platform;
	VNPlatform sdk(platform);
	std::vector<std::string> accounts;
	const Connection done = sdk.loginSucceeded.Connect(
		[&](const LoginDataRecord& record) { accounts.push_back(record.openID + record.accessToken); });
	for (int start = 0; start < 3; ++start) {
		sdk.Login(LoginKind::Guest);
		platform.Turn();
		befall(platform);
	}
	EXPECT_EQ(accounts, std::vector(3, accounts.at(0)));
}

TEST(VNPlatform, TheLocalAccountOutlivesItsLostFile) {
	ExpectOneAccount([](FakePlatform& platform) {
		platform.identity.RemoveAll();
		platform.device.installationId = "another";
	});
}

TEST(VNPlatform, TheLocalAccountOutlivesOneWrongCharacter) {
	for (const char* key : {"localAccessToken", "localOpenId", "localDigest", "installationId"}) {
		SCOPED_TRACE(key);
		ExpectOneAccount([key](FakePlatform& platform) {
			std::string text = platform.identity.Text(key).value_or("none");
			text[0] = text[0] == 'x' ? 'y' : 'x';
			platform.identity.SetText(key, text);
			if (key == std::string_view("installationId")) platform.device.installationId = text;
		});
	}
}

TEST(VNPlatform, EveryLoginGetsOneAnswer) {
	FakePlatform platform;
	VNPlatform sdk(platform);
	std::string answers;
	const Connection good =
		sdk.loginSucceeded.Connect([&](const LoginDataRecord& record) { answers += record.loginType; });
	const Connection bad =
		sdk.loginFailed.Connect([&](LoginFailure failure) { answers += std::to_string(int(failure)); });
	sdk.Login(LoginKind::ZQ);
	sdk.Login(LoginKind::Pixtal);
	platform.Turn();
	platform.Turn();
	EXPECT_EQ(answers, "-2Pixtal");
	answers.clear();
	sdk.Login(LoginKind::None);
	platform.Turn();
	sdk.CancelLogin();
	sdk.Login(LoginKind::Guest);
	sdk.CancelLogin();
	platform.Turn();
	platform.Turn();
	EXPECT_EQ(answers, "-1-2");
}

TEST(VNPlatform, StoresFriendsPictures) {
	FakePlatform platform;
	VNPlatform sdk(platform);
	std::string loaded;
	const Connection connection =
		sdk.imageDownloaded.Connect([&](const std::string& folder, const std::string& file) {
			loaded += folder.substr(folder.rfind('/')) + file;
		});
	platform.http.On("GET", "http://pictures/1", {.body = "picture"});
	const auto folder = platform.folders.documents / "pictures";
	sdk.DownloadImages({"http://pictures/1", "http://pictures/2"}, {folder / "ZQ1", folder / "ZQ2"});
	platform.Turn();
	EXPECT_EQ(loaded, "/picturesZQ1");
	EXPECT_EQ(ReadTextFile(folder / "ZQ1"), "picture");
	EXPECT_FALSE(std::filesystem::exists(folder / "ZQ2"));
}

TEST(VNPlatform, ReportsEveryPlayerOnce) {
	using namespace analytics;
	FakePlatform platform(TestSettings());
	CommonStrategy strategy;
	strategy.modules = {{EventModuleKey}};
	std::string names, values, user;
	platform.http.On("POST", testUrl, [&](const HttpRequest& request) -> FakeAnswer {
		const auto package = ReadRequest(request.body);
		if (package.command != 11) return {.body = Answer(CommonAnswer, ToTlv(strategy))};
		user = package.userId;
		for (const Event& event : FromTlv<EventList>(package.body).events) {
			names += event.name + " ";
			values += event.value;
		}
		return {.body = Answer()};
	});
	VNPlatform sdk(platform);
	platform.Advance(1);
	for (const LoginKind kind : {LoginKind::Pixtal, LoginKind::Guest}) {
		sdk.Login(kind);
		platform.Advance(61);
	}
	EXPECT_EQ(names, "vnLogin login plv_applaunched ");
	EXPECT_EQ(user, "local-installation");
	EXPECT_THAT(values, testing::HasSubstr("&loginType=Dorvan&"));
}

TEST(VNPlatform, MeasuresAsThePlayerWishes) {
	using namespace analytics;
	Json settings = TestSettings();
	settings["info"]["ZQAppID"] = "7";
	settings["settings"]["stats.host"] = "stats";
	FakePlatform platform(settings);
	CommonStrategy strategy;
	strategy.modules = {{EventModuleKey}};
	std::string values;
	platform.http.On("POST", testUrl, [&](const HttpRequest& request) -> FakeAnswer {
		const auto package = ReadRequest(request.body);
		if (package.command != 11) return {.body = Answer(CommonAnswer, ToTlv(strategy))};
		for (const Event& event : FromTlv<EventList>(package.body).events) values += event.value;
		return {.body = Answer()};
	});
	VNPlatform(platform).SetMeasuring(false);
	platform.http.requests.clear();

	VNPlatform sdk(platform); // the next start
	EXPECT_TRUE(sdk.CanMeasure());
	EXPECT_FALSE(sdk.IsMeasuring());
	sdk.loginType = "mail";
	platform.Advance(100);
	EXPECT_FALSE(sdk.ReportEvent("odd", "what", Delivery::RealTime));
	EXPECT_TRUE(platform.http.requests.empty());
	sdk.SetMeasuring(true);
	platform.Advance(1);
	EXPECT_TRUE(sdk.ReportEvent("odd", "what", Delivery::RealTime));
	platform.Advance(100);
	EXPECT_THAT(
		values, testing::AllOf(testing::HasSubstr("evtBody=what"), testing::HasSubstr("loginType=mail")));
}

TEST(VNPlatform, TellsNobodyWithoutAnAnalyticsServer) {
	FakePlatform platform;
	VNPlatform sdk(platform);
	sdk.Login(LoginKind::Guest);
	platform.Advance(7200);
	platform.lifecycle.Quit();
	platform.Advance(1);
	EXPECT_TRUE(platform.crash.isInstalled);
	EXPECT_TRUE(platform.http.requests.empty());
	EXPECT_EQ(analytics::Store(platform.folders.sdk, "anaRsp01").Count({}), 0); // nobody would fetch it
}

TEST(VNPlatform, CountsTheLoginsOfEveryRun) {
	FakePlatform platform({{"info", {{"ZQAppID", "7"}}}, {"settings", {{"stats.host", "server"}}}});
	std::vector<Json> logins;
	std::vector<std::string> accounts;
	platform.http.On("POST", "http://server/mstat/report", [&](const HttpRequest& request) -> FakeAnswer {
		for (const Json& event : ReadUpload(request.body, *request.headers.Get("content-encoding"))) {
			if (event.value("ei", "") == "login") logins.push_back(event);
			if (event.contains("zq")) accounts.push_back(event["zq"]);
		}
		return {};
	});
	for (int run = 0; run < 2; ++run) {
		VNPlatform sdk(platform);
		sdk.Login(LoginKind::ZQ);
		platform.Advance(120);
		EXPECT_THAT(std::exchange(accounts, {}), testing::Contains("local-installation"));
	}
	ASSERT_EQ(logins.size(), 2u);
	EXPECT_EQ(logins[0]["ky"], "Iqc7|Izv7");
	EXPECT_EQ(logins[0]["kv"]["loginType"], "ZQ");
	EXPECT_EQ(logins[0]["kv"]["A8"], "local-installation");
}

TEST(VNPlatform, AnswersEveryPurchaseOnce) {
	const Json pack{{"id", "pack"}, {"diamonds", 6}, {"price", "0.99"}, {"locale", "en@currency=XTS"}};
	const Json settings{{"pay.sandbox", "server"}, {"store.products", Json::array({pack})}};
	FakePlatform platform(Json{{"settings", settings}});
	std::string delivery = R"({"ret":0})";
	double delay = 0;
	int orders = 0;
	platform.http.On("POST", "https://server/v1/r/gems/mobile_get_key", [](const HttpRequest& request) {
		const bool isSecret = AsText(request.body).find("type=secret") != std::string_view::npos;
		const std::string key = isSecret ? "3f8a1c6e9b2d7045" : "0123456789abcdef";
		return FakeAnswer{.body = WriteJson({{"key_info", pay::EncipherMessage("key=0123456789abcdef", key)},
							  {"key_info_len", 20}})};
	});
	platform.http.On(
		"POST", "http://server/v1/r/gems/iap_proc", [&](const HttpRequest& request) -> FakeAnswer {
			const bool isOrder = AsText(request.body).find("cmd=order") != std::string_view::npos;
			if (!isOrder) return {.body = delivery, .delay = delay};
			return {.body = WriteJson({{"ret", 0}, {"billno", std::to_string(++orders)}}), .delay = delay};
		});
	VNPlatform sdk(platform);
	std::string answers;
	const Connection good = sdk.purchaseSucceeded.Connect([&] { answers += "done "; });
	const Connection bad = sdk.purchaseFailed.Connect(
		[&](PurchaseFailure failure, const std::string&) { answers += std::to_string(int(failure)) + " "; });
	const Connection late = sdk.purchaseDeliveredLate.Connect([&] { answers += "late "; });
	const Connection refused = sdk.purchaseRefusedLate.Connect(
		[&](const std::string& number) { answers += "refused" + number + " "; });
	const auto buy = [&] {
		sdk.Purchase({.product = "pack", .player = "2"});
		sdk.Purchase({.product = "pack", .player = "2"});
		platform.Advance(1);
	};
	ASSERT_TRUE(sdk.CanPay());
	EXPECT_TRUE(sdk.DiamondPacks().at(0).isPretend);
	buy(); // without a login
	sdk.Login(LoginKind::Guest);
	platform.Turn();
	buy();
	platform.store.Fail({storeErrorDomain, StoreError::Cancelled, {}});
	platform.Advance(1);
	buy();
	platform.store.Complete();
	platform.Advance(1);
	EXPECT_EQ(answers, "-1 -2 done ");

	answers.clear();
	delivery = "<html>";
	buy();
	platform.store.Complete();
	platform.Advance(100);
	EXPECT_EQ(answers, "-5 ");
	delivery = R"({"ret":0})";
	platform.Advance(100);
	EXPECT_EQ(answers, "-5 late ");

	// Refused for good, at once or later: he hears of it until he has read it, and it stays on record.
	answers.clear();
	delivery = R"({"ret":7})";
	buy();
	platform.store.Complete();
	platform.Advance(1);
	EXPECT_EQ(answers, "-6 ");
	sdk.Login(LoginKind::Guest);
	platform.Advance(100);
	EXPECT_EQ(answers, "-6 ");
	{
		answers.clear();
		VNPlatform next(platform);
		const Connection told = next.purchaseRefusedLate.Connect([&](const std::string& number) {
			answers += "refused" + number + " ";
			next.MarkRefusalAsTold(number);
		});
		for (int i = 0; i < 2; ++i) {
			next.Login(LoginKind::Guest);
			platform.Advance(1);
		}
		EXPECT_EQ(answers, "refused4 ");
		EXPECT_EQ(next.RefusedPurchases(), std::vector<std::string>{"4"});
	}
	answers.clear();
	delivery = "<html>";
	buy();
	platform.store.Complete();
	platform.Advance(1);
	delivery = R"({"ret":7})";
	platform.Advance(100);
	EXPECT_EQ(answers, "-5 refused5 ");

	// Silence holds him for a moment only; what he has paid for follows.
	answers.clear();
	delivery = R"({"ret":0})";
	delay = 25;
	buy();
	platform.Advance(16);
	EXPECT_EQ(answers, "-3 ");
	const std::string lastPayment = platform.store.waiting;
	platform.Advance(30);
	EXPECT_EQ(platform.store.waiting, lastPayment) << "nothing may be paid any more";
	delay = 0;
	buy();
	delay = 25;
	platform.store.Complete();
	platform.Advance(16);
	EXPECT_EQ(answers, "-3 -5 ");
	platform.Advance(15);
	EXPECT_EQ(answers, "-3 -5 late ");
}

TEST(VNPlatform, TellsWhatComesOnTopAndWhatWasBoughtForGood) {
	FakePlatform platform(Json{{"settings", {{"pay.sandbox", "server"}}}});
	platform.http.On("POST", "https://server/v1/r/gems/mobile_get_key", [](const HttpRequest& request) {
		const bool isSecret = AsText(request.body).find("type=secret") != std::string_view::npos;
		const std::string key = isSecret ? "3f8a1c6e9b2d7045" : "0123456789abcdef";
		return FakeAnswer{.body = WriteJson({{"key_info", pay::EncipherMessage("key=0123456789abcdef", key)},
							  {"key_info_len", 20}})};
	});
	platform.http.On("POST", "http://server/v1/r/gems/mobile_mp_info",
		{.body = R"({"ret":0,"present_level":"[60,6,300,40]","firstsave_present_count":"5"})"});
	platform.http.On("POST", "http://server/v1/r/gems/iap_reprovide", {.body = R"({"ret":0})"});
	VNPlatform sdk(platform);
	std::string told;
	const Connection presents = sdk.presentsTold.Connect([&](const pay::MpInfo& info) {
		told += info.firstPresentCount.value_or("") + " " + info.mpPresentList.at(1) + " ";
	});
	const Connection restored =
		sdk.purchaseRestored.Connect([&](const std::string& product) { told += product; });
	sdk.RequestPresents(); // nobody is logged in
	sdk.Login(LoginKind::Guest);
	platform.Turn();
	sdk.RequestPresents();
	platform.Advance(1);
	EXPECT_EQ(told, "5 40 ");

	sdk.RestorePurchases();
	platform.store.updated.Raise({{.id = "1", .product = "map", .state = StoreTransaction::Restored}});
	platform.Advance(1);
	EXPECT_EQ(told, "5 40 map");
}

TEST(VNPlatform, SellsNothingWithoutAPaymentServer) {
	FakePlatform platform;
	VNPlatform sdk(platform);
	EXPECT_FALSE(sdk.CanPay());
	sdk.Login(LoginKind::Guest);
	platform.Turn();
	sdk.Purchase({.product = "com.vantrel.gems.diamonds6"});
	platform.Advance(100);
	EXPECT_TRUE(platform.http.requests.empty());
}
