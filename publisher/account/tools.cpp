#include "publisher/account/tools.h"

#include "platform/digest.h"
#include "platform/text.h"

#include <algorithm>
#include <charconv>

namespace account {

namespace {

constexpr std::string_view encoded = "!*'();:@&=+$,/?%#[]";

} // namespace

void AddSDKInfo(const Device& device, Params& params) {
	const std::string& version = device.systemVersion;
	params["sdkv"] = sdkVersion;
	params["sdkp"] = "i";
	params["status_os"] = version;
	params["status_machine"] = device.model.empty() ? "i386" : device.model;
	params["status_version"] = std::to_string(std::atoi(version.c_str()));
}

std::string AddressOf(const Application& application, std::string_view hostKey, std::string_view path,
	std::string_view scheme) {
	std::string host = application.Setting(hostKey);
	if (host.empty()) return {};
	if (host.find("://") == host.npos) host = std::string(scheme) + "://" + host;
	return host + std::string(path);
}

bool IsRegisteredScheme(const Application& application, std::string_view scheme) {
	const auto schemes = application.UrlSchemes();
	return std::ranges::find(schemes, scheme) != schemes.end();
}

// "… .bundle/bar.png" or just "bar" among the resources.
std::filesystem::path NavigationBarPicture(const Platform& platform) {
	const Json& info = platform.application.content.value("info", Json::object());
	const std::string name = JsonText(info.value("vantrelSDKResource", Json::object()), "NavigationBar");
	std::error_code error;
	for (const char* ending : {"", ".png"}) {
		const auto file = platform.folders.resources / (name + ending);
		if (!name.empty() && std::filesystem::is_regular_file(file, error)) return file;
	}
	return {};
}

std::string StringByEncodeUrl(std::string_view text) { return PercentEscape(PercentUnescape(text), encoded); }

Texts ParseUrlFromSeparator(std::string_view url, char separator) {
	const std::size_t start = url.find(separator);
	if (start == url.npos) return {};
	Texts params;
	for (const std::string& piece : Split(url.substr(start + 1), '&')) {
		const auto parts = Split(piece, '=');
		if (parts.size() == 2 && !parts[0].empty())
			params[PercentUnescape(parts[0])] = PercentUnescape(parts[1]);
	}
	return params;
}

Texts ParseURLParams(std::string_view url) {
	std::size_t start = url.find('#');
	if (start == url.npos) start = url.find('?');
	if (start == url.npos) return {};
	Texts params;
	for (const std::string& piece : Split(url.substr(start + 1), '&')) {
		const auto parts = Split(piece, '=');
		if (parts.size() > 1) params[parts[0]] = PercentUnescape(parts[1]);
	}
	return params;
}

std::string GetURLWithParam(std::string base, const Texts& params) {
	char separator = '?';
	for (const auto& [name, value] : params) {
		base += separator + name + "=" + PercentEscape(value, "!*();:&=+$,/?%#[]");
		separator = '&';
	}
	return base;
}

std::optional<std::string> DecodeAccessToken(std::string_view text, std::string_view key) {
	if (key.empty() || text.size() % 2 != 0) return {};
	std::string token;
	for (std::size_t i = 0; i < text.size(); i += 2) {
		unsigned char pair = 0;
		const char* end = text.data() + i + 2;
		if (std::from_chars(text.data() + i, end, pair, 16).ptr != end) return {};
		token += char(pair ^ key[i / 2 % key.size()]);
	}
	return token;
}

std::string Random16Str() {
	const std::size_t length = 2 * (std::size_t(RandomBytes(1)[0]) % 8) + 2;
	return RandomHex(length / 2);
}

} // namespace account
