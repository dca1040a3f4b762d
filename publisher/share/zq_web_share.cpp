#include "publisher/share/zq_web_share.h"

namespace share {
bool ZQWebViewKit::ShareToFriend(const ZQApiMessage&) { return false; }
bool ZQWebViewKit::CanHandleOpenUrlFromSafari(std::string_view) const { return false; }
std::optional<ZQApiMessage> ZQWebViewKit::MessageWithSafariUrl(std::string_view) const { return {}; }
} // namespace share
