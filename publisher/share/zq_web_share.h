#pragma once

#include "publisher/share/zq_store.h"

#include <optional>
#include <string>
#include <string_view>

namespace share {

// Shares on a page in the browser, for players without the ZQ app: links, texts, and what is said of a
// picture. The page answers like the app.
class ZQWebViewKit {
public:
	ZQWebViewKit(Platform& platform, const ZQApiDatastore& store) : platform(platform), store(store) {}

	bool ShareToFriend(const ZQContent&); // false for files, and when the page could not be opened
	bool CanHandleOpenUrlFromSafari(std::string_view url) const;
	std::optional<ZQApiMessage> MessageWithSafariUrl(std::string_view url) const;

private:
	std::string Scheme() const; // empty before the application has registered its id

	Platform& platform;
	const ZQApiDatastore& store;
};

} // namespace share
