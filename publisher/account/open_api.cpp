#include "publisher/account/open_api.h"

#include "platform/digest.h"
#include "platform/log.h"
#include "platform/plist.h"
#include "platform/text.h"

#include <fmt/format.h>

namespace account {

namespace {

constexpr const char* loginAddress = "mzqOpensdkSSoLogin://SSoLogin";
enum Command { Login = 0, Share = 1 };
constexpr const char* newerApi = "mzqopensdkapiV2://";
constexpr double thirtyDays = 2'592'000, forEver = 64'092'211'200; // the second is a date: 1 January 4001

std::string Text(const Plist& map, const char* key) {
	const Plist* value = map.Find(key);
	if (!value) return {};
	if (const auto* number = value->As<std::int64_t>()) return std::to_string(*number);
	if (const auto* number = value->As<double>()) return fmt::format("{}", *number);
	const auto* text = value->As<std::string>();
	return text ? *text : std::string();
}

Json ToJson(const Plist& value) {
	if (const auto* flag = value.As<bool>()) return *flag;
	if (const auto* integer = value.As<std::int64_t>()) return *integer;
	if (const auto* real = value.As<double>()) return *real;
	if (const auto* text = value.As<std::string>()) return *text;
	if (const auto* list = value.As<Plist::List>()) {
		Json all = Json::array();
		for (const Plist& item : *list) all.push_back(ToJson(item));
		return all;
	}
	Json all = nullptr;
	if (const auto* map = value.As<Plist::Map>()) {
		all = Json::object();
		for (const auto& [key, member] : *map) all[key] = ToJson(member);
	}
	return all;
}

} // namespace

bool OpenApi::IsAppInstalled() const {
	const bool isNewSystem = std::atoi(platform.device.systemVersion.c_str()) >= 7;
	return platform.urls.CanOpen(loginAddress) && (!isNewSystem || platform.urls.CanOpen(newerApi));
}

bool OpenApi::AuthorizeWithPermission(const Permissions& permissions) {
	if (!IsAppInstalled()) return false;
	const std::string name = platform.application.Info("CFBundleDisplayName");
	if (appId.empty() || name.empty()) {
		Log("SDK错误 拉起ZQ登录错误,请重新尝试登录");
		return false;
	}
	if (!IsRegisteredScheme(platform.application, scheme)) return false;

	const Bytes request = WriteArchive({Plist::Map{{"scope", {Joined(permissions)}}, {"app_id", {appId}},
		{"client_id", {appId}}, {"app_name", {name}}, {"response_type", {std::string("token")}}}});
	const bool isGeneral = platform.urls.CanOpen(newerApi);
	board = isGeneral ? "" : RandomUuid();
	type = isGeneral ? "com.vantrel." + scheme : "lrappDataType";
	Pasteboard place = isGeneral ? platform.pasteboards.General() : platform.pasteboards.Named(board);
	const std::string url = fmt::format(
		"{}/{}/{}?generalpastboard={}", loginAddress, scheme, isGeneral ? type : board, isGeneral ? 1 : 0);
	if (place.Set(type, request) && platform.urls.Open(PercentEscape(url))) return true;
	type.clear();
	return false;
}

std::optional<AppAnswer> OpenApi::HandleOpenURL(const std::string& url) {
	const std::string_view rest = std::string_view(url).substr(std::min(url.find(':'), url.size()));
	if (SchemeOf(url) != scheme || !rest.starts_with("://lrapp/")) return {};
	const auto path = Split(rest.substr(0, rest.find_first_of("?#")).substr(9), '/');
	if (path.size() != 2 || path[0].empty() || path[1].empty()) return {};
	const int command = std::atoi(path[1].c_str());
	if (type.empty()) return AppAnswer(); // nobody was asked

	const Texts query = ParseUrlFromSeparator(url, '?');
	const auto general = query.find("generalpastboard");
	const bool isGeneral = general != query.end() && general->second == "1";
	Pasteboard place = isGeneral ? platform.pasteboards.General() : platform.pasteboards.Named(board);
	const auto bytes = isGeneral || !board.empty() ? place.Get(type) : std::nullopt;
	if (bytes) place.Remove(type); // a token doesn't stay where others read
	return ReadAppAnswer(command, bytes.value_or(Bytes()), platform.clock.Now());
}

AppAnswer ReadAppAnswer(int command, ByteView archive, double now) {
	const auto read = ReadArchive(archive, {"APIResponse"});
	if (!read || !read->As<Plist::Map>())
		return command == Login ? AppAnswer(LoginUnreadable()) : AppAnswer();
	const Plist& answer = *read;
	if (command == Login) {
		if (Text(answer, "user_cancelled") == "YES") return LoginCancelled();
		const std::string expires = Text(answer, "expires_in");
		const double seconds = expires.empty() ? thirtyDays : std::strtod(expires.c_str(), nullptr);
		return Credentials{Text(answer, "access_token"), Text(answer, "openid"), Text(answer, "pay_token"),
			seconds == 0 ? forEver : now + seconds, Text(answer, "encrytoken")};
	}
	if (command != Share) return {};
	// It stands there as it is, or archived once more.
	const auto* archived = answer.Find<Bytes>("response_data");
	const auto inner = archived ? ReadArchive(*archived, {"APIResponse"}) : std::nullopt;
	const Plist* response = inner ? &*inner : answer.Find("response_data");
	if (!response || !response->As<Plist::Map>()) return {};
	const auto number = [&](const char* key) { return std::atoi(Text(*response, key).c_str()); };
	APIResponse result;
	result.retCode = number("retCode");
	result.detailRetCode = number("detailRetCode");
	result.seq = number("seq");
	result.errorMsg = Text(*response, "errorMsg");
	result.message = Text(*response, "message");
	if (const Plist* json = response->Find("jsonResponse")) result.jsonResponse = ToJson(*json);
	return result;
}

} // namespace account
