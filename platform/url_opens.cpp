#include "platform/url_opens.h"

#include "platform/text.h"

#include <algorithm>

std::string SchemeOf(std::string_view url) {
	const auto isFit = [](unsigned char c) { return std::isalnum(c) || c == '+' || c == '-' || c == '.'; };
	const std::size_t end = url.find(':');
	if (end == url.npos || end == 0 || !std::isalnum(static_cast<unsigned char>(url[0]))) return {};
	const std::string_view scheme = url.substr(0, end);
	return std::ranges::all_of(scheme, isFit) ? Lower(scheme) : std::string();
}

bool IsFitToOpen(std::string_view url) {
	const auto isControl = [](unsigned char c) { return c < ' ' || c == 127; };
	return url.size() <= 64 << 10 && !SchemeOf(url).empty() && std::ranges::none_of(url, isControl) &&
		   IsUtf8(url);
}
