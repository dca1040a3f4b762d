#pragma once

#include "publisher/account/tools.h"
#include "publisher/account/web_view_kit.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace account {

using Permissions = std::vector<std::string>;
std::string Joined(const Permissions&); // with commas

// What a login yields.
struct Credentials {
	std::string accessToken, openId, payToken;
	double expirationDate = 0; // seconds since 1970; 0 is none
	std::string encryToken;    // for web pages of the publisher
	bool IsComplete() const { return !accessToken.empty() && expirationDate > 0; }
};

// The login on the authorisation server's page: in a window over the game where pages can be shown, else in
// the browser, which comes back by a URL with the game's own scheme.
class KZLoginViewKit {
public:
	KZLoginViewKit(Platform& platform, std::string appId);

	// Whether the settings name all that a login needs.
	bool IsConfigured() const;

	// False when no page could be shown. The serial comes back with the result.
	bool OpenWithExtraParams(const Permissions&, std::string serial, Texts extraParams = {});
	void Close() { window.DoClose(); }
	// True when the URL was an answer to this kit.
	bool HandleOpenURL(std::string url);

	std::function<void(const Credentials&, const std::string& serial)> didSucceed;
	// Without an error the player didn't want to.
	std::function<void(std::optional<Error>, const std::string& serial)> didFail;

private:
	bool OpenInWebView();
	bool OpenWithSafari();
	bool ShouldStart(const std::string& url);
	bool OnBrowserRequest(const std::string& url);
	void OnClosed(std::optional<Error>, const std::string& serial);
	void TellAnswer(const Texts& params, const std::string& serial, const std::string& key);
	Texts Query(const std::string& redirect) const;
	WebViewEvents Events();
	std::string SafariRedirect() const;
	std::string SafariCallback() const;

	Platform& platform;
	const std::string appId, scheme, redirectURI;
	KZWebViewKit window;

	Permissions permissions;
	std::string serial;
	Texts extraParams;
	Credentials received;                         // in the window
	std::map<std::string, std::string> tokenKeys; // of the logins in the browser, by serial
	bool isUseSafari = false, isBrowserError = false, isUserCancel = false;
};

} // namespace account
