#include "publisher/sdk/login_data.h"

#include <fmt/format.h>

std::string NameOf(LoginKind kind) {
	switch (kind) {
	case LoginKind::None: break;
	case LoginKind::ZQ: return "ZQ";
	case LoginKind::Pixtal: return "Pixtal";
	case LoginKind::Guest: return "Guest";
	}
	return {};
}

LoginDataRecord::LoginDataRecord(std::string_view text) {
	for (std::string* field : {&loginType, &openID, &accessToken, &pf, &pfKey, &payToken, &channelID,
			 &sessionID, &sessionType, &extra}) {
		const std::size_t end = text.find('|');
		*field = text.substr(0, end);
		if (end == text.npos) return;
		text.remove_prefix(end + 1);
	}
}

std::string LoginDataRecord::ToText() const {
	return fmt::format("{}|{}|{}|{}|{}|{}|{}|{}|{}", loginType, openID, accessToken, pf, pfKey, payToken,
		channelID, sessionID, sessionType);
}
