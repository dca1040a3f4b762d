#pragma once

#include "publisher/share/px_store.h"

#include <string>
#include <string_view>

namespace share {

class PXApiDelegate {
public:
	virtual ~PXApiDelegate() = default;
	virtual void OnReq(const PXRequest&) {}
	virtual void OnResp(const PXResponse&) {}
};

// The way to the Pixtal app and back. Without a registered application id it refuses everything.
class PXApi {
public:
	explicit PXApi(Platform& platform) : platform(platform), store(platform) {}

	bool RegisterApp(const std::string& id, const Text& description = {});
	bool IsPXAppInstalled() const;
	bool IsPXAppSupportApi() const;
	std::string GetPXAppInstallUrl() const;
	bool OpenPXApp();

	// False when the content is incomplete or over a limit, or the app could not be opened.
	bool SendReq(const PXRequest&);
	bool SendResp(const PXResponse&);

	// False when the URL isn't the Pixtal app's, or what it announces isn't there.
	bool HandleOpenURL(std::string_view url, PXApiDelegate&);

private:
	bool Auth(const SendAuthReq&);
	bool Pay(const PayReq&);
	bool Open(const std::string& command);
	bool HandleAuthOpenUrl(std::string_view url, PXApiDelegate&) const;
	bool HandlePayOpenUrl(std::string_view url, PXApiDelegate&) const;
	bool IsAppOpenUrl(std::string_view url, std::string_view rest = {}) const;

	Platform& platform;
	AppCommunicate store;
	std::string appID;
	Text conversationAccount; // of the last record; goes back with the next one
};

} // namespace share
