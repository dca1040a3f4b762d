#include "publisher/account/login_view_kit.h"

#include "platform/text.h"
#include "publisher/account/request.h"

#include <algorithm>

namespace account {

namespace {

std::string WithoutScheme(const std::string& address) {
	const std::size_t mark = address.find("://");
	return mark == address.npos ? address : address.substr(mark + 3);
}

std::string Value(const Texts& params, const char* name) {
	const auto found = params.find(name);
	return found == params.end() ? std::string() : found->second;
}

// At most a century: more is no answer of our server.
double Lifetime(const Texts& params) {
	return std::clamp(std::strtod(Value(params, "expires_in").c_str(), nullptr), 0.0, 3.2e9);
}

bool IsIdentifier(std::string_view text) {
	const auto isFit = [](unsigned char c) { return std::isalnum(c) || c == '_' || c == '$'; };
	return !text.empty() && !std::isdigit(static_cast<unsigned char>(text[0])) &&
		   std::ranges::all_of(text, isFit);
}

} // namespace

std::string Joined(const Permissions& permissions) {
	std::string all;
	for (const std::string& permission : permissions) all += (all.empty() ? "" : ",") + permission;
	return all;
}

KZLoginViewKit::KZLoginViewKit(Platform& platform, std::string id)
	: platform(platform), appId(std::move(id)), scheme("vantrel" + appId),
	  redirectURI(WithoutScheme(platform.application.Setting("openSdk.web"))), window(platform) {}

bool KZLoginViewKit::IsConfigured() const {
	const Application& application = platform.application;
	return !appId.empty() && !redirectURI.empty() && !application.Setting("openSdk.auth").empty() &&
		   IsRegisteredScheme(application, scheme);
}

std::string KZLoginViewKit::SafariRedirect() const { return scheme + "://" + redirectURI; }

std::string KZLoginViewKit::SafariCallback() const {
	const std::string host = WithoutScheme(platform.application.Setting("openSdk.authCallback"));
	return host.empty() ? SafariRedirect() : scheme + "://" + host;
}

Texts KZLoginViewKit::Query(const std::string& redirect) const {
	Texts query{{"response_type", "token"}, {"client_id", appId}, {"redirect_uri", redirect},
		{"display", "mobile"}, {"state", "test"}, {"switch", "1"}};
	Params information;
	AddSDKInfo(platform.device, information);
	for (const auto& [name, value] : information) query[name] = std::get<std::string>(value);
	for (const auto& [name, value] : extraParams) query[name] = value;
	if (!permissions.empty()) query["scope"] = Joined(permissions);
	return query;
}

bool KZLoginViewKit::OpenWithExtraParams(const Permissions& wanted, std::string number, Texts extra) {
	if (!IsConfigured()) return false;
	permissions = wanted;
	serial = std::move(number);
	extraParams = std::move(extra);
	isBrowserError = isUserCancel = false;
	return platform.web ? OpenInWebView() : OpenWithSafari();
}

WebViewEvents KZLoginViewKit::Events() {
	WebViewEvents events;
	events.shouldStart = [this](const std::string& url) { return ShouldStart(url); };
	// A page may still slide out when the next login has begun.
	events.didFinish = [this, number = serial](
						   std::optional<Error> error) { OnClosed(std::move(error), number); };
	events.networkError = [this, number = serial](const Error& error) {
		const bool hasNoEngine = error.domain == webErrorDomain && error.code == WebError::NoEngine;
		if (hasNoEngine && OpenWithSafari()) return window.DoClose();
		// A dead link on the login page is no failed login.
		if (!isUseSafari && !window.HasShown() && didFail) didFail(error, number);
	};
	return events;
}

bool KZLoginViewKit::OpenInWebView() {
	isUseSafari = false;
	received = {};
	Texts query = Query("auth://" + redirectURI);
	if (std::exchange(isBrowserError, false)) query["browser_error"] = "1";
	std::string url = AddressOf(platform.application, "openSdk.auth", "/oauth2.0/m_authorize");
	char separator = '?';
	for (const auto& [name, value] : query) {
		url += separator + name + "=" + StringByEncodeUrl(value);
		separator = '&';
	}
	return window.LoadURL(url, "", Events());
}

bool KZLoginViewKit::OpenWithSafari() {
	const std::string key = Random16Str();
	Params query{{"browser", "1"}, {"token_key", key}, {"serial", serial}};
	for (auto& [name, value] : Query(SafariRedirect())) query.emplace(name, value);
	const std::string url =
		SerializeURL(AddressOf(platform.application, "openSdk.auth", "/oauth2.0/m_authorize"), query);
	isUseSafari = platform.urls.CanOpen(url) && platform.urls.Open(url);
	if (isUseSafari) tokenKeys[serial] = key;
	return isUseSafari;
}

bool KZLoginViewKit::ShouldStart(const std::string& url) {
	if (url.starts_with("auth://browser")) return OnBrowserRequest(url);
	if (url.starts_with("auth://" + redirectURI)) {
		Texts params = ParseUrlFromSeparator(url, '#');
		if (params.empty()) params = ParseUrlFromSeparator(url, '?');
		if (params.contains("access_token"))
			received = {Value(params, "access_token"), Value(params, "openid"), Value(params, "pay_token"),
				platform.clock.Now() + Lifetime(params)};
		window.DoClose();
		return false;
	}
	if (url.starts_with(SafariCallback() + "/")) {
		HandleOpenURL(url);
		return false;
	}
	if (url == scheme + "://cancel") {
		isUseSafari = false;
		isUserCancel = true;
		window.DoClose();
		return false;
	}
	return true;
}

// The page would rather be in the browser.
bool KZLoginViewKit::OnBrowserRequest(const std::string& url) {
	const Texts params = ParseUrlFromSeparator(url, '?');
	if (OpenWithSafari()) return false;
	if (Value(params, "fall_to_wv") == "1") {
		isBrowserError = true;
		OpenInWebView();
		return false;
	}
	const std::string errorUrl = Value(params, "redir");
	if (errorUrl.empty()) return true;
	const std::string target = SchemeOf(errorUrl);
	if (target == "http" || target == "https") window.LoadURL(errorUrl, "错误", Events());
	return false;
}

void KZLoginViewKit::OnClosed(std::optional<Error> error, const std::string& number) {
	if (received.IsComplete()) {
		if (didSucceed) didSucceed(std::exchange(received, {}), number);
		return;
	}
	if (isUseSafari) return; // the answer comes from there
	if (std::exchange(isUserCancel, false)) error.reset();
	if (didFail) didFail(std::move(error), number);
}

bool KZLoginViewKit::HandleOpenURL(std::string url) {
	const std::string own = SchemeOf(url);
	url.replace(0, own.size(), own); // as browsers may have changed its case
	if (!url.starts_with(SafariCallback()) && !url.starts_with(SafariRedirect())) return false;
	const Texts params = ParseURLParams(url);
	const auto pending = tokenKeys.extract(Value(params, "serial"));
	if (!pending) return false;

	const std::string callback = Value(params, "cb");
	if (IsIdentifier(callback)) window.RunScript(callback + "(" + WriteJson(params) + ")");
	window.DoClose();
	TellAnswer(params, pending.key(), pending.mapped());
	return true;
}

void KZLoginViewKit::TellAnswer(const Texts& params, const std::string& number, const std::string& key) {
	const double lifetime = Lifetime(params);
	const Credentials answer{DecodeAccessToken(Value(params, "access_token"), key).value_or(""),
		Value(params, "openid"), Value(params, "pay_token"),
		lifetime > 0 ? platform.clock.Now() + lifetime : 0};
	if (answer.IsComplete()) {
		if (didSucceed) didSucceed(answer, number);
		return;
	}
	const std::string error = Value(params, "error");
	if (error == "service_disabled_use_browser" && OpenWithSafari()) return;
	const bool isRefused = !params.contains("error_code") && (error.empty() || error == "access_denied");
	if (didFail) didFail(isRefused ? std::nullopt : std::optional(Error{}), number);
}

} // namespace account
