#include "publisher/account/api_base.h"

namespace account {

std::string ParsePermissionFromURL(std::string_view url) {
	constexpr const char* ends = "/ \r\n";
	const std::size_t first = url.find_first_not_of(ends);
	if (first == url.npos) return {};
	url = url.substr(first, url.find_last_not_of(ends) + 1 - first);
	const std::size_t slash = url.rfind('/');
	return slash == url.npos ? std::string() : std::string(url.substr(slash + 1));
}

void APIBase::OpenUrl(const std::string& url, const Caller& caller, Params params) {
	if (const auto own = params.extract("userData")) {
		const auto* text = std::get_if<std::string>(&own.mapped());
		userData = text ? *text : "";
	}
	AddSDKInfo(platform.device, params);
	params["format"] = std::string("json");
	const std::pair<const char*, const std::string&> common[] = {{"oauth_consumer_key", caller.appId},
		{"access_token", caller.token}, {"openid", caller.openId}, {"skey", caller.skey},
		{"uin", caller.uin}};
	for (const auto& [name, value] : common) {
		if (!value.empty()) params[name] = value;
	}
	RequestEvents events;
	events.onSent = onSent;
	events.onLoad = [this](const Json& json, ByteView bytes) { OnLoad(json, bytes); };
	events.onError = [this](const Error& error) { Answer({.retCode = 1, .errorMsg = error.text}); };
	request =
		std::make_unique<VantrelRequest>(platform, url, httpMethod, std::move(params), std::move(events));
	request->Connect();
}

void APIBase::OnLoad(const Json& json, ByteView bytes) {
	APIResponse response{.message = AnswerText(bytes)};
	if (json.is_object() && !json.empty()) {
		response.jsonResponse = json;
	} else {
		response.retCode = 1;
		response.errorMsg = "服务器返回内容不正确";
	}
	const std::string permission = ParsePermissionFromURL(request->url);
	const auto ret = json.is_object() ? json.find("ret") : json.end();
	const bool isRefused = ret != json.end() && ret->is_number() && *ret == missingPermission;
	if (needPermission && isRefused && !permission.empty() && !needPermission(permission)) return;
	Answer(std::move(response));
}

// Its owner may drop the call when it is answered.
void APIBase::Answer(APIResponse response) {
	response.seq = seq;
	response.userData = userData;
	const Done told = done;
	if (told) told(std::move(response));
}

} // namespace account
