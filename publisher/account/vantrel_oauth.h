#pragma once

#include "publisher/account/api_base.h"
#include "publisher/account/data_report.h"
#include "publisher/account/open_api.h"
#include "publisher/account/ui_kit.h"
#include "publisher/account/web_view_load_js.h"

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>

namespace account {

// What the session can ask the open API on the player's behalf.
enum class OpenCall {
	GetUserInfo,
	GetListAlbum,
	GetListPhoto,
	AddShare,
	UploadPic,
	AddAlbum,
	AddOneBlog,
	CheckPageFans,
	AddTopic,
	GetVipInfo,
	GetVipRichInfo,
	MatchNickTips,
	GetIntimateFriends,
	SetUserHeadpic,
};

enum class UpdateFailure { Failed = 1, Cancelled = 2, NoNetwork = 3 };

class VantrelSessionDelegate {
public:
	virtual ~VantrelSessionDelegate() = default;

	// Each login ends in one of these, unless the player just comes back.
	virtual void VantrelDidLogin() {}
	virtual void VantrelDidNotLogin(bool /*cancelled*/) {}
	virtual void VantrelDidNotNetWork() {}
	virtual void VantrelDidLogout() {}
	// The same for a login that only adds or renews permissions.
	virtual void VantrelDidUpdate() {}
	virtual void VantrelFailedUpdate(UpdateFailure) {}

	virtual std::optional<Permissions> GetAuthorizedPermissions() { return {}; } // instead of those asked for
	// The server wants another permission for a call: true passes its answer on.
	virtual bool VantrelNeedPerformIncrAuth(const Permissions&) { return true; }
	// The server accepts the login no more: the same.
	virtual bool VantrelNeedPerformReAuth(OpenCall) { return true; }

	virtual void OnResponse(OpenCall, const APIResponse&) {}
	virtual void DidSendBodyData(const APIBase&, int /*sent*/, int /*total*/, int /*expected*/) {}
	virtual void SendStoryResponse(const APIResponse&) {}
	virtual void DoCloseViewController() {}
	// Draws the screen until it is told null. False when it can't.
	virtual bool ShowHeadImageScreen(SetHeadImageViewController*) { return false; }

	virtual void ShowNotice(
		const std::string& /*title*/, const std::string& /*text*/, const std::string& /*button*/) {}
};

struct Story {
	Texts texts; // "title" and whatever else the page reads
	std::vector<std::string> friends;
};

// A player's login at the open SDK: through the ZQ app, else on a web page. The delegate outlives it.
class VantrelOAuth {
public:
	VantrelOAuth(Platform&, const std::string& appId, VantrelSessionDelegate&, stats::KPQ* statistics);
	~VantrelOAuth();

	bool CanLogin() const; // whether there is any road
	void Authorize(Permissions);
	bool IncrAuthWithPermissions(const Permissions&); // adds some; false without a login
	void ReauthorizeWithPermissions(Permissions);
	void LeaveTokenToPages(); // of the publisher, if the app gave one for them
	void CancelLogin();       // without a word; a late answer doesn't count
	void Logout();
	bool HandleOpenURL(const std::string& url); // false when it is none of ours

	bool IsSessionValid() const;
	bool IsOpenIdValid() const;

	// False without a login. The answer goes to the delegate.
	bool Call(OpenCall, Params = {});
	bool Cancel(const std::string& userData); // the first call with it
	// Opens the screen to cut the picture; the upload's answer goes to the delegate, too.
	bool SetUserHeadpic(Image, std::string fileName = {});
	bool SendStory(Story); // needs web pages in the game

	// Any other request to the publisher's servers, with the login. None without a host.
	std::unique_ptr<VantrelRequest> OpenUrl(
		const std::string& url, Params, const std::string& httpMethod, RequestEvents) const;
	std::unique_ptr<VantrelRequest> RequestWithMethodName(
		const std::string& name, Params, const std::string& httpMethod, RequestEvents) const;
	std::unique_ptr<VantrelRequest> RequestWithParams(Params, RequestEvents) const; // named by "method"
	std::unique_ptr<VantrelRequest> RequestWithGraphPath(
		const std::string& path, Params, const std::string& httpMethod, RequestEvents) const;

	enum class State { Idle, InApp, OnWebPage };
	State AuthorizeState() const { return state; }

	const std::string appId; // empty when the given one was no id
	Credentials login;
	std::string uin, skey; // the older kind of login, instead
	std::string userNick;

private:
	enum class Outcome { LoggedIn, Failed, Cancelled, NoNetwork };
	using Observer = std::function<void(Outcome)>;

	void AuthorizeWithPermissions(const Permissions&, Texts extraParams, Observer);
	bool StartWebLogin(const Permissions&, Texts extraParams, Observer);
	void Observe(Outcome);
	void ObserveUpdate(Outcome);
	void OnAppAnswer(const AppAnswer&);
	void OnWebLogin(const Credentials&, const std::string& serial);
	void OnWebFailure(const std::optional<Error>&, const std::string& serial);
	void RequestOpenId(const std::string& serial);
	void End(const std::string& serial, Outcome);
	void WatchNetwork();
	void AlertNoNetwork();
	Caller Who() const;
	std::string ApiAddress(const std::string& path) const;
	int Start(OpenCall, Params);
	void OnResponse(OpenCall, APIResponse);
	int UploadHeadpic(const Image&, const std::string& fileName);
	bool OnStoryPage(const std::string& url);

	Platform& platform;
	VantrelSessionDelegate& delegate;
	ConfigManager config;
	KZDataReport report;
	KZUiKit ui;
	OpenApi app;
	KZLoginViewKit webLogin;
	KZWebViewLoadJs tokenScript;
	State state = State::Idle;
	Permissions permissions;
	Observer appObserver;                      // of the login that the ZQ app has
	std::map<std::string, Observer> loginDict; // of those on web pages, by serial
	std::map<int, std::unique_ptr<APIBase>> apiRequests;
	std::unique_ptr<VantrelRequest> openIdRequest;
	bool nickForHeadImage = false;
	Timer networkWatch, closing;
	const Connection active;
};

} // namespace account
