#pragma once

#include <string>
#include <string_view>

enum class LoginKind { None, ZQ, Pixtal, Guest };
std::string NameOf(LoginKind);
enum class LoginFailure { Failed = -1, Cancelled = -2, NoNetwork = -3, AppMissing = -4 };

// What a login yields. As one text: the fields in this order, joined by "|".
struct LoginDataRecord {
	std::string loginType, openID, accessToken, pf, pfKey, payToken, channelID, sessionID, sessionType, extra;

	LoginDataRecord() = default;
	explicit LoginDataRecord(std::string_view text); // missing fields are empty, surplus ones ignored
	std::string ToText() const;                      // without extra
};

// The login as paid requests send it.
struct PaymentInfo {
	std::string openID, accessToken, pf, pfKey, payToken, channelID, sessionID, sessionType;
};

struct PublisherProfile {
	std::string openId, name, pictureUrl;
};
