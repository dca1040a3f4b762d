#pragma once

#include "publisher/account/errors.h"
#include "publisher/account/login_view_kit.h"

#include <string>
#include <variant>

namespace account {

struct LoginCancelled {};
struct LoginUnreadable {};
// What the ZQ app answered; the first is nothing to us.
using AppAnswer = std::variant<std::monostate, LoginCancelled, LoginUnreadable, Credentials, APIResponse>;

AppAnswer ReadAppAnswer(int command, ByteView archive, double now);

// Carries a login to the ZQ app and takes its answer back.
class OpenApi {
public:
	OpenApi(Platform& platform, std::string appId)
		: platform(platform), appId(std::move(appId)), scheme("vantrel" + this->appId) {}

	bool IsAppInstalled() const;
	bool AuthorizeWithPermission(const Permissions&); // false when the app can't be asked
	// None when the URL isn't the app's.
	std::optional<AppAnswer> HandleOpenURL(const std::string& url);

private:
	Platform& platform;
	const std::string appId, scheme;
	std::string board,
		type; // where the app was asked, and answers; the board's name is empty for the general
};

} // namespace account
