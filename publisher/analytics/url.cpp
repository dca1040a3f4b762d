/*
 * Splits an address into host, port and request target by scanning string views. The scheme has to
 * be there but is not returned.
 */
#include "publisher/analytics/url.h"

#include <algorithm>
#include <charconv>

namespace analytics {

std::optional<Url> ParseUrl(std::string_view text) {
	const std::size_t scheme = text.find("://");
	if (scheme == text.npos || std::ranges::any_of(text, [](unsigned char c) { return c <= ' '; })) return {};
	text = text.substr(scheme + 3, text.find('#') - scheme - 3);
	const std::size_t end = std::min(text.find_first_of("/?"), text.size());
	std::string_view host = text.substr(0, end);
	// Without an '@', rfind gives npos, and npos + 1 wraps to 0, so nothing is cut.
	host.remove_prefix(host.rfind('@') + 1);

	Url url;
	url.target = text.substr(end);
	if (!url.target.starts_with('/')) url.target.insert(0, "/");
	// A bracketed host without a port, such as [::1], ends in ']'; its colons belong to the
	// address.
	const std::size_t colon = host.ends_with(']') ? host.npos : host.rfind(':');
	if (colon != host.npos) {
		const std::string_view port = host.substr(colon + 1);
		const auto [rest, error] = std::from_chars(port.data(), port.data() + port.size(), url.port);
		if (error != std::errc() || rest != port.data() + port.size()) return {};
	}
	url.host = host.substr(0, colon);
	if (url.host.empty()) return {};
	return url;
}

} // namespace analytics
