#pragma once

#include "publisher/share/zq_log.h"
#include "publisher/share/zq_store.h"

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace share {

using QueryItems = std::map<std::string, std::string, std::less<>>;

struct ZQApiURLDecoder {
	explicit ZQApiURLDecoder(std::string_view url);
	const std::string* Item(std::string_view key) const;
	Text TextItem(std::string_view key) const; // out of Base64; none when it is no text

	std::string scheme, host, path;
	QueryItems queryItem;
};

// Messages become URLs for the ZQ app, and its URLs messages. What is too large for a URL goes by the store.
class ZQApiMessageAndUrlConverter {
public:
	ZQApiMessageAndUrlConverter(ZQApiDatastore& store, ZQApiLog& log) : store(store), log(log) {}

	// None, and logged, when the content is incomplete or over a limit.
	std::optional<std::string> UrlWithMessage(const ZQApiMessage&);
	// None when the URL is no message of the ZQ app.
	std::optional<ZQApiMessage> MessageWithUrl(std::string_view url) const;
	// The message that the URL says is waiting in the store.
	std::optional<ZQApiMessage> MessageWithUrlUsedClipboard(std::string_view url) const;

private:
	ZQContent GetObjectByUrl(const ZQApiURLDecoder&) const;

	ZQApiDatastore& store;
	ZQApiLog& log;
};

} // namespace share
