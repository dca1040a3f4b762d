/*
 * Shares through a web page when given content, and reads the page's answer from the callback URL.
 * Both directions depend on the scheme built from the store's appId: ShareToFriend requires it to
 * be registered, and MessageWithSafariUrl accepts just URLs that begin with it and the configured
 * callback host.
 */
#include "publisher/share/zq_web_share.h"

#include "platform/text.h"
#include "publisher/account/tools.h"

namespace share {

namespace {

std::string Cut(const Text& text, std::size_t limit) {
	// With a limit of 40, a text of 40 units stays whole, and one of 41 is cut to a prefix of 39.
	// A missing text gives an empty string.
	return Utf16Length(text.value_or("")) > limit ? Utf16Prefix(*text, limit - 1) : text.value_or("");
}

} // namespace

std::string ZQWebViewKit::Scheme() const { return store.appId ? "vantrel" + *store.appId : ""; }

bool ZQWebViewKit::ShareToFriend(const ZQContent& content) {
	const auto* object = ContentAs<ZQApiObject>(content);
	if (!object || std::holds_alternative<ZQApiExtendObject>(content)) return false;
	const std::string page = account::AddressOf(platform.application, "openSdk.api", "/api/check");
	if (page.empty() || !account::IsRegisteredScheme(platform.application, Scheme())) return false;
	account::Params info;
	account::AddSDKInfo(platform.device, info);
	account::Texts params{{"appId", *store.appId}, {"page", "shareindex.html"}, {"style", "9"}};
	// The values must all be strings, since std::get throws on any other alternative.
	for (const auto& [key, value] : info) params[key] = std::get<std::string>(value);
	const auto* text = ContentAs<ZQApiTextObject>(content);
	// A text object sends its text as the summary and no title; other kinds send their description
	// and title.
	const Text& summary = text ? text->text : object->description;
	if (summary) params["summary"] = Cut(summary, 200);
	if (!text && object->title) params["title"] = Cut(object->title, 40);
	if (const auto* link = ContentAs<ZQApiURLObject>(content); link && link->url)
		params["targeturl"] = *link->url;
	return platform.urls.Open(account::GetURLWithParam(page, params));
}

bool ZQWebViewKit::CanHandleOpenUrlFromSafari(std::string_view url) const {
	const std::string scheme = Scheme();
	std::string host = platform.application.Setting("openSdk.authCallback");
	if (const std::size_t start = host.find("://"); start != host.npos) host.erase(0, start + 3);
	if (scheme.empty() || host.empty() || Lower(url.substr(0, scheme.size())) != scheme) return false;
	// Compares the beginning only, so path and parameters may follow.
	return url.substr(scheme.size()).starts_with("://" + host);
}

std::optional<ZQApiMessage> ZQWebViewKit::MessageWithSafariUrl(std::string_view url) const {
	const std::size_t start = url.find("?#");
	if (!CanHandleOpenUrlFromSafari(url) || start == url.npos) return {};
	// The parameters stand behind "?#", so the query alone would be empty.
	account::Texts params = account::ParseUrlFromSeparator(url.substr(start), '#');
	// Looking up a missing key gives an empty text, which matches none of the expected values.
	if (params["action"] != "shareToZQ") return {};
	ZQApiResultObject result;
	if (params["result"] == "cancel") {
		result.error = "-4";
		result.errorDescription = "the user give up the current operation";
	} else if (params["result"] == "complete") {
		// An answer that isn't JSON is treated as an empty one, and "-5" is the fallback for a
		// missing code.
		const Json answer = ParseJson(params["response"]).value_or(Json());
		result.error = JsonText(answer, "ret", "-5");
		result.errorDescription = JsonText(answer, "msg");
	} else {
		result.error = "-5";
		result.errorDescription = "unknown error";
	}
	return ZQApiMessage{std::move(result), ZQApiMessageType::ResponseFromZQ};
}

} // namespace share
