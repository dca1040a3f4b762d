#include "platform/fake.h"
#include "platform/text.h"
#include "publisher/account/api_base.h"
#include "publisher/account/app_id.h"
#include "publisher/account/data_report.h"

#include <gmock/gmock.h>

using namespace account;
using testing::HasSubstr;

TEST(AppIds, TurnIntoEachOther) {
	const std::tuple<const char*, const char*, const char*> cases[] = {
		{"100393032", "100393032", "ZQ25397024"}, {"ZQ25397024", "100393032", "ZQ25397024"},
		{"ZQ075bcd15", "100383924", "ZQ075BCD15"}, {"12345", "12345", "ZQ00003039"},
		{"ZQ0000abcd", "43981", "ZQ0000ABCD"}, {"", "0", "ZQ00000000"}};
	for (const auto& [text, connection, zq] : cases) {
		const auto ids = ConvertAppId(text);
		ASSERT_TRUE(ids) << text;
		EXPECT_EQ(ids->connection + " " + ids->zq, std::string(connection) + " " + zq) << text;
	}
	for (const char* text : {"zq25397024", "12345678901", "9999999999", "ZQ2539702", "ZQ2539702x"})
		EXPECT_FALSE(ConvertAppId(text)) << text;
}

TEST(OpenErrors, SpeakThePlayersWords) {
	EXPECT_EQ(ErrorForServer(100030).msg, "请重新登录");
	EXPECT_EQ(ErrorForServer(100032).ret, 8);
	EXPECT_EQ(ErrorForPlatform({httpErrorDomain, HttpError::TimedOut, "late"}).ret, 9);
	EXPECT_EQ(ErrorForPlatform({httpErrorDomain, HttpError::TimedOut, "late"}).extraInfo, "late");
	EXPECT_EQ(ErrorForPlatform({httpErrorDomain, -999}).ret, 1);
	EXPECT_EQ(ErrorForPlatform({"other", HttpError::TimedOut}).ret, 1);
	EXPECT_EQ(ErrorFor(14).msg, "未知错误");

	APIResponse response{.detailRetCode = 7, .jsonResponse = {{"data", 1}}};
	Explain(response);
	EXPECT_EQ(response.detailRetCode, 7);
	response.jsonResponse = {{"ret", 100031}, {"msg", "the server's"}};
	Explain(response);
	EXPECT_EQ(response.errorMsg, "应用没有操作权限");
}

TEST(OpenTools, ReadAndWriteQueries) {
	EXPECT_EQ(StringByEncodeUrl("a%20b/c"), "a%20b%2Fc");
	EXPECT_EQ(GetURLWithParam("http://x", {{"a", "m@n'/"}}), "http://x?a=m@n'%2F");
	EXPECT_EQ(GetURLWithParam("http://x", {}), "http://x");
	EXPECT_EQ(ParseUrlFromSeparator("x#a=1&b=2=3&=4&c&a=%35", '#'), (Texts{{"a", "5"}}));
	EXPECT_TRUE(ParseUrlFromSeparator("x?a=1", '#').empty());
	EXPECT_EQ(ParseURLParams("x?no=1#a%20=%20&b=2=3&c"), (Texts{{"a%20", " "}, {"b", "2"}}));

	EXPECT_EQ(DecodeAccessToken("0001", "ab"), "ac");
	EXPECT_EQ(DecodeAccessToken("", "ab"), "");
	for (const char* bad : {"000", "0x", "zz"}) EXPECT_FALSE(DecodeAccessToken(bad, "ab")) << bad;
	EXPECT_FALSE(DecodeAccessToken("00", ""));
	EXPECT_FALSE(ParseJson(std::string(100'000, '[') + std::string(100'000, ']')));
	EXPECT_TRUE(ParseJson("[\"" + std::string(100, '[') + "\\\"[\"]"));
}

namespace {

struct Transport : testing::Test {
	FakePlatform platform;
	std::string told;

	HttpRequest Send(const std::string& method, Params params, FakeAnswer answer = {}) {
		platform.http.On(method, "http://open/call", std::move(answer));
		RequestEvents events;
		events.onRaw = [&](ByteView) { told += "raw "; };
		events.onError = [&](const Error& error) { told += "error " + std::to_string(error.code); };
		events.onLoad = [&](const Json& json, ByteView) { told += WriteJson(json); };
		VantrelRequest request(platform, "http://open/call", method, std::move(params), std::move(events));
		request.Connect();
		EXPECT_TRUE(request.Loading());
		platform.Turn();
		EXPECT_FALSE(request.Loading());
		return platform.http.requests.back();
	}
	std::string Read(std::string body) {
		told.clear();
		Send("GET", {}, {.body = std::move(body)});
		return told;
	}
};

} // namespace

TEST_F(Transport, RequestsCarryWhatServersRead) {
	EXPECT_EQ(Send("GET", {}).url, "http://open/call?");
	HttpRequest request = Send("GET", {{"a", "x/y z"}, {"b", Image{}}, {"skey", "k"}, {"uin", ""}});
	EXPECT_EQ(request.url, "http://open/call?a=x%2Fy%20z&skey=k&uin=");
	EXPECT_EQ(request.headers.Get("User-Agent"), "VantrelConnect");
	EXPECT_FALSE(request.headers.Get("Cookie"));
	EXPECT_EQ(SerializeURL("http://open?x=1", {{"a", "1"}}), "http://open?x=1&a=1");

	request = Send("POST", {{"a", "x y"}, {"skey", "k"}, {"uin", "7"}});
	EXPECT_EQ(AsText(request.body), "a=x%20y&skey=k&uin=7");
	EXPECT_EQ(request.headers.Get("Cookie"), "_uin=7;_oskey=k;uin=7;skey=k;");
	EXPECT_FALSE(request.headers.Get("Content-Type"));

	request = Send("POST", {{"a", "1"}, {"b", "2"}, {"filename", "me"}, {"picture", ToBytes("PNG")}});
	const std::string line = "--od2ER5ioefd682HE14eh2n82n9M7rEu2nH85XQY1";
	EXPECT_EQ(request.headers.Get("Content-Type"), "multipart/form-data; boundary=" + line.substr(2));
	EXPECT_EQ(
		AsText(request.body), line + "\r\nContent-Disposition: form-data; name=\"a\"\r\n\r\n1\r\n" + line +
								  "\r\nContent-Disposition: form-data; name=\"b\"\r\n\r\n2\r\n" + line +
								  "\r\nContent-Disposition: form-data; name=\"picture\"; filename=\"me\"\r\n"
								  "Content-Type: image/jpeg\r\n\r\nPNG\r\n" +
								  line + "--\r\n");
	EXPECT_THAT(AsText(Send("POST", {{"p", Bytes()}}).body), HasSubstr("filename=\"picture\""));
}

TEST_F(Transport, AnswersAreReadAsResultOrError) {
	const std::pair<std::string, const char*> cases[] = {{"true", "raw {\"result\":\"true\"}"},
		{"false", "raw error 10000"}, {"{\"error_code\": 3}", "raw error 3"},
		{"{\"error\": 3}", "raw error 10000"}, {"{\"error_msg\": \"\"}", "raw error 10000"},
		{"{\"ret\":0}", "raw {\"ret\":0}"}, {"[1]", "raw [1]"}, {"no JSON", "raw null"},
		{"{\"a\":\"\xC4\xE3\"}", "raw {\"a\":\"你\"}"}};
	for (const auto& [body, expected] : cases) EXPECT_EQ(Read(body), expected) << body;
	told.clear();
	Send("GET", {}, {.status = 0, .error = Error{httpErrorDomain, HttpError::TimedOut}});
	EXPECT_EQ(told, "error -1001");
}

TEST_F(Transport, CallsEndInOneAnswer) {
	std::vector<APIResponse> answers;
	APIBase call(platform, "GET", [&](APIResponse answer) { answers.push_back(std::move(answer)); });
	const std::string url = "https://open/user/get_simple_userinfo";
	const auto ask = [&](std::string body) {
		platform.http.On("GET", url, {.body = std::move(body)});
		call.OpenUrl(url, {.appId = "12", .token = "t", .openId = "o"}, {{"userData", "mine"}});
		platform.Turn();
	};
	ask("{\"ret\":0}");
	ask("{}");
	ASSERT_EQ(answers.size(), 2u);
	EXPECT_EQ(platform.http.requests[0].url,
		url +
			"?access_token=t&format=json&oauth_consumer_key=12&openid=o&sdkp=i&sdkv=1.10&status_machine=i386&"
			"status_os=7.1&status_version=7");
	EXPECT_EQ(answers[0].retCode, 0);
	EXPECT_EQ(answers[0].userData, "mine");
	EXPECT_EQ(answers[0].seq, call.seq);
	EXPECT_EQ(answers[1].errorMsg, "服务器返回内容不正确");
	EXPECT_EQ(APIBase(platform, "GET", {}).seq, call.seq + 1);

	std::string permission;
	call.needPermission = [&](const std::string& name) { return permission = name, false; };
	ask("{\"ret\":100030}");
	EXPECT_EQ(permission, "get_simple_userinfo");
	call.OpenUrl(url, {}, {});
	call.Cancel();
	platform.Turn();
	EXPECT_EQ(answers.size(), 2u);
}

TEST(OpenPolicy, IsAskedForOnceADay) {
	FakePlatform platform(Json{{"settings", {{"openSdk.connect", "connect"}, {"openSdk.report", "report"}}}});
	const std::string url = "http://connect/zqconnectopen/openapi/policy_conf";
	std::vector<bool> told;
	const auto answer = [&](ConfigManager& config, std::string body) {
		platform.http.On("GET", url, {.body = std::move(body)});
		config.RequestConfig();
		platform.Turn();
	};
	{
		ConfigManager config(platform, "12");
		config.reportsAllowed = [&](bool allowed) { told.push_back(allowed); };
		EXPECT_TRUE(config.IsDataReportEnable());
		answer(config, "{\"ret\":1,\"Common_ta_enable\":0}");
		EXPECT_TRUE(told.empty());
		answer(config, "{\"ret\":0}");
		EXPECT_FALSE(std::filesystem::exists(platform.folders.sdk / "KZSdkConfig.plist"));
		answer(config, "{\"ret\":0,\"Common_ta_enable\":0,\"Common_frequency\":\"1\"}");
		EXPECT_EQ(told, (std::vector<bool>{true, false}));
	}
	platform.http.requests.clear();
	ConfigManager config(platform, "12");
	EXPECT_FALSE(config.IsDataReportEnable());
	platform.clock.now += 86400;
	config.UpdateConfig();
	EXPECT_TRUE(platform.http.requests.empty());
	platform.clock.now += 1;
	config.UpdateConfig();
	EXPECT_EQ(platform.http.requests.size(), 1u);

	KZDataReport report(platform, config, "12", nullptr);
	report.ReportData("10784", 2.9);
	EXPECT_EQ(platform.http.requests.back().url,
		"http://report/report/report?elt=2&nValue=10784&qver=ios.SDK.1.5&strValue=12&tag=0");
}
