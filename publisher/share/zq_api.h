#pragma once

#include "publisher/share/zq_preview.h"
#include "publisher/share/zq_url.h"
#include "publisher/share/zq_web_share.h"

#include <string>
#include <string_view>
#include <variant>

namespace share {

enum class ZQApiSendResult {
	Sent = 0,
	AppNotInstalled = 1,
	ApiNotSupported = 2,
	BadMessageType = 3,
	NoContent = 4,
	BadContent = 5,
	AppNotRegistered = 6,
	PendingPreviewImage = 7, // sent as soon as its image is there
	OpenFailed = -1,
};

// The way to the ZQ app and back. Links can do without it: they fall back to a page in the browser.
class ZQApi {
public:
	explicit ZQApi(Platform& platform);

	// Nothing but chats and web pages can be sent before the application has registered its id.
	void RegisterPluginWithId(const std::string& id) { store.RegisterPluginWithId(id); }
	void RegisterZQConnectAppId(const std::string& id) { store.appId = id; }
	void RegisterZQConnectOpenId(const Text& id) { store.openId = id; }
	void RegisterZQUin(const std::string& uin) { store.uin = uin; }

	ZQApiSendResult SendMessage(ZQApiMessage);
	std::optional<ZQApiMessage> HandleOpenURL(std::string_view url) const; // none when it isn't the ZQ app's

	bool IsZQInstalled() const;
	bool IsZQSupportApi() const;
	bool IsZQSupportApiForWallet() const;
	bool IsZQSupportApiForWPA() const;
	std::string GetZQInstallURL() const;
	bool OpenZQApp();

	ZQApiDatastore store;

private:
	bool CheckZQApiURLMessage(const ZQApiURLObject&);
	ZQApiSendResult SendToApp(ZQApiMessage);
	bool Open(const std::string& url);

	Platform& platform;
	ZQApiLog log;
	ZQApiMessageAndUrlConverter converter{store, log};
	ZQWebViewKit web;
	ZQPreviewTasks previews;
};

struct GetMessageFromZQReq {}; // the ZQ app asks for content
struct SendMessageToZQReq {
	ZQContent message;
};
struct ShowMessageFromZQReq {
	ZQContent message;
};
using ZQRequest = std::variant<GetMessageFromZQReq, SendMessageToZQReq, ShowMessageFromZQReq>;

struct ShowMessageFromZQResp {
	Text result, errorDescription;
};
struct GetMessageFromZQResp {
	ZQContent message;
};
struct SendMessageToZQResp {
	Text result, errorDescription, extendInfo; // "0" is success, "-4" cancelled by the player
};
using ZQResponse = std::variant<ShowMessageFromZQResp, GetMessageFromZQResp, SendMessageToZQResp>;

class ZQApiInterfaceDelegate {
public:
	virtual ~ZQApiInterfaceDelegate() = default;
	virtual void OnReq(const ZQRequest&) {}
	virtual void OnResp(const ZQResponse&) {}
};

// The same in terms of requests and responses.
class ZQApiInterface {
public:
	explicit ZQApiInterface(ZQApi& api) : api(api) {}

	ZQApiSendResult SendReq(const ZQRequest&);
	ZQApiSendResult SendResp(const ZQResponse&);
	bool HandleOpenURL(std::string_view url, ZQApiInterfaceDelegate&); // false when it isn't the ZQ app's

private:
	ZQApi& api;
};

} // namespace share
