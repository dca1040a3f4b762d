#pragma once

#include "platform/application.h"
#include "platform/image.h"
#include "platform/platform.h"

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <variant>

namespace account {

using Texts = std::map<std::string, std::string>;

// What a request carries: texts, and in a POST also pictures and files.
using Parameter = std::variant<std::string, Image, Bytes>;
using Params = std::map<std::string, Parameter>;

inline constexpr const char* sdkVersion = "1.10";
void AddSDKInfo(const Device&, Params&); // version and machine, as every request names them

// An address on the host that a setting names; empty without one, and then nothing may be sent. The scheme
// holds unless the setting has its own.
std::string AddressOf(
	const Application&, std::string_view hostKey, std::string_view path, std::string_view scheme = "https");

bool IsRegisteredScheme(const Application&, std::string_view scheme);

// The picture behind the bar of web pages, as the application names it; empty without one.
std::filesystem::path NavigationBarPicture(const Platform&);

std::string StringByEncodeUrl(std::string_view text); // never escapes twice
// The parameters behind the first separator, decoded; a piece that isn't "name=value" is skipped.
Texts ParseUrlFromSeparator(std::string_view url, char separator);
// Behind "#", else behind "?": names as they are, values decoded.
Texts ParseURLParams(std::string_view url);
std::string GetURLWithParam(std::string base, const Texts& params);

// An access token comes scrambled with the key that its login sent. None when the text is no such token.
std::optional<std::string> DecodeAccessToken(std::string_view text, std::string_view key);
std::string Random16Str(); // a key of 2 to 16 hexadecimal digits

} // namespace account
