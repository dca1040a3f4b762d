#include "publisher/account/vantrel_oauth.h"

#include "platform/text.h"
#include "publisher/account/app_id.h"

#include <algorithm>

namespace account {

namespace {

struct CallRow {
	const char *method, *path;
	bool isExplained = false; // the server's code becomes one of ours
	bool isReported = false;
};
constexpr CallRow calls[] = {
	{"GET", "user/get_simple_userinfo"},
	{"GET", "photo/list_album"},
	{"GET", "photo/list_photo"},
	{"POST", "share/add_share", false, true},
	{"POST", "photo/upload_pic", false, true},
	{"POST", "photo/add_album"},
	{"POST", "blog/add_one_blog"},
	{"GET", "user/check_page_fans"},
	{"POST", "vazeruvu/add_topic", false, true},
	{"GET", "user/get_vip_info", true},
	{"GET", "user/get_vip_rich_info", true},
	{"GET", "friends/match_nick_tips_mikro", true},
	{"GET", "friends/get_intimate_friends_mikro", true},
	{"POST", "user/set_user_face", true, true},
};

std::string Trimmed(const std::string& text) {
	constexpr const char* blanks = " \t\r\n";
	const std::size_t first = text.find_first_not_of(blanks);
	return first == text.npos ? "" : text.substr(first, text.find_last_not_of(blanks) + 1 - first);
}

std::string ConnectionId(const std::string& id) {
	const auto ids = ConvertAppId(id);
	return ids ? ids->connection : "";
}

} // namespace

VantrelOAuth::VantrelOAuth(
	Platform& platform, const std::string& id, VantrelSessionDelegate& delegate, stats::KPQ* statistics)
	: appId(ConnectionId(id)), platform(platform), delegate(delegate), config(platform, id),
	  report(platform, config, appId, statistics),
	  ui(platform, report,
		  [&delegate](SetHeadImageViewController* screen) { return delegate.ShowHeadImageScreen(screen); }),
	  app(platform, appId), webLogin(platform, appId), tokenScript(platform),
	  active(platform.lifecycle.didBecomeActive.Connect([this] {
		  if (state == State::InApp) state = State::Idle;
	  })) {
	webLogin.didSucceed = [this](const Credentials& answer, const std::string& serial) {
		OnWebLogin(answer, serial);
	};
	webLogin.didFail = [this](std::optional<Error> error, const std::string& serial) {
		OnWebFailure(error, serial);
	};
	if (!appId.empty()) config.RequestConfig();
}

VantrelOAuth::~VantrelOAuth() { webLogin.didSucceed = nullptr, webLogin.didFail = nullptr; }

bool VantrelOAuth::CanLogin() const {
	return !appId.empty() && (app.IsAppInstalled() || webLogin.IsConfigured());
}

void VantrelOAuth::Authorize(Permissions wanted) {
	permissions = std::move(wanted);
	userNick.clear();
	AuthorizeWithPermissions(permissions, {}, [this](Outcome outcome) { Observe(outcome); });
}

bool VantrelOAuth::IncrAuthWithPermissions(const Permissions& added) {
	if (added.empty() || login.accessToken.empty()) return false;
	const Texts extra{{"isadd", "1"}, {"access_token", login.accessToken}};
	AuthorizeWithPermissions(added, extra, [this](Outcome outcome) {
		if (outcome == Outcome::LoggedIn) report.ReportData("10788");
		ObserveUpdate(outcome);
	});
	return true;
}

void VantrelOAuth::ReauthorizeWithPermissions(Permissions wanted) {
	permissions = std::move(wanted);
	userNick.clear();
	AuthorizeWithPermissions(permissions, {}, [this](Outcome outcome) { ObserveUpdate(outcome); });
}

void VantrelOAuth::AuthorizeWithPermissions(const Permissions& wanted, Texts extraParams, Observer observer) {
	const Permissions asked = delegate.GetAuthorizedPermissions().value_or(wanted);
	if (app.AuthorizeWithPermission(asked)) {
		report.ReportData("10786");
		appObserver = std::move(observer);
		state = State::InApp;
	} else if (appId.empty() || !StartWebLogin(asked, std::move(extraParams), observer)) {
		observer(Outcome::Failed);
	}
}

bool VantrelOAuth::StartWebLogin(const Permissions& asked, Texts extraParams, Observer observer) {
	if (!webLogin.IsConfigured()) return false;
	if (!platform.network.Reachable(HostOf(AddressOf(platform.application, "openSdk.web", "")))) {
		observer(Outcome::NoNetwork);
		return true;
	}
	const std::string serial = std::to_string(APIBase::GetApiBaseSeq());
	loginDict[serial] = std::move(observer);
	if (!webLogin.OpenWithExtraParams(asked, serial, std::move(extraParams))) {
		loginDict.erase(serial);
		return false;
	}
	state = State::OnWebPage;
	WatchNetwork();
	return true;
}

void VantrelOAuth::CancelLogin() {
	appObserver = nullptr;
	loginDict.clear();
	webLogin.Close();
	networkWatch = {};
	state = State::Idle;
}

void VantrelOAuth::WatchNetwork() {
	networkWatch = platform.loop.Every(1, [this] {
		if (platform.network.Reachable(HostOf(AddressOf(platform.application, "openSdk.web", "")))) return;
		networkWatch = {};
		AlertNoNetwork();
	});
}

void VantrelOAuth::AlertNoNetwork() { delegate.ShowNotice("网络错误", "网络连接不可用。", "我知道啦"); }

void VantrelOAuth::Observe(Outcome outcome) {
	state = State::Idle;
	switch (outcome) {
	case Outcome::LoggedIn:
		if (!login.openId.empty()) report.KpqSetAccount(login.openId);
		return delegate.VantrelDidLogin();
	case Outcome::Failed: return delegate.VantrelDidNotLogin(false);
	case Outcome::Cancelled: return delegate.VantrelDidNotLogin(true);
	case Outcome::NoNetwork: return delegate.VantrelDidNotNetWork();
	}
}

void VantrelOAuth::ObserveUpdate(Outcome outcome) {
	state = State::Idle;
	switch (outcome) {
	case Outcome::LoggedIn: return delegate.VantrelDidUpdate();
	case Outcome::Failed: return delegate.VantrelFailedUpdate(UpdateFailure::Failed);
	case Outcome::Cancelled: return delegate.VantrelFailedUpdate(UpdateFailure::Cancelled);
	case Outcome::NoNetwork: return delegate.VantrelFailedUpdate(UpdateFailure::NoNetwork);
	}
}

void VantrelOAuth::Logout() {
	CancelLogin();
	login = {};
	permissions.clear();
	delegate.VantrelDidLogout();
}

bool VantrelOAuth::HandleOpenURL(const std::string& url) {
	if (appId.empty()) return false;
	const auto answer = app.HandleOpenURL(url);
	if (!answer) return webLogin.HandleOpenURL(url);
	OnAppAnswer(*answer);
	return true;
}

void VantrelOAuth::OnAppAnswer(const AppAnswer& answer) {
	if (const auto* response = std::get_if<APIResponse>(&answer))
		return delegate.SendStoryResponse(*response);
	if (std::holds_alternative<std::monostate>(answer)) return;
	const Observer observer = std::exchange(appObserver, nullptr);
	if (!observer) return; // nobody asked for a login
	if (std::holds_alternative<LoginCancelled>(answer)) return observer(Outcome::Cancelled);
	const auto* credentials = std::get_if<Credentials>(&answer);
	if (!credentials || !credentials->IsComplete() || credentials->openId.empty())
		return observer(Outcome::Failed);
	login = *credentials;
	observer(Outcome::LoggedIn);
}

void VantrelOAuth::LeaveTokenToPages() { tokenScript.LoadJS(appId, login.openId, login.encryToken); }

void VantrelOAuth::OnWebLogin(const Credentials& answer, const std::string& serial) {
	networkWatch = {};
	if (!loginDict.contains(serial)) return;
	login = answer;
	if (login.openId.empty())
		RequestOpenId(serial);
	else
		End(serial, Outcome::LoggedIn);
}

void VantrelOAuth::OnWebFailure(const std::optional<Error>& error, const std::string& serial) {
	networkWatch = {};
	const bool hasNoNetwork = error && error->code == HttpError::NoNetwork;
	if (hasNoNetwork && loginDict.contains(serial)) AlertNoNetwork();
	End(serial, hasNoNetwork ? Outcome::NoNetwork : error ? Outcome::Failed : Outcome::Cancelled);
}

void VantrelOAuth::End(const std::string& serial, Outcome outcome) {
	if (const auto entry = loginDict.extract(serial)) entry.mapped()(outcome);
}

void VantrelOAuth::RequestOpenId(const std::string& serial) {
	RequestEvents events;
	events.onRaw = [this, serial](ByteView bytes) {
		std::string text = AnswerText(bytes);
		if (text.starts_with("callback") && text.size() > 13) text = text.substr(10, text.size() - 13);
		const auto json = ParseJson(text);
		login.openId = json ? JsonText(*json, "openid") : "";
		End(serial, login.openId.empty() ? Outcome::Failed : Outcome::LoggedIn);
	};
	events.onError = [this, serial](const Error&) { End(serial, Outcome::Failed); };
	openIdRequest = RequestWithGraphPath("m_me", {}, "GET", std::move(events));
}

bool VantrelOAuth::IsSessionValid() const {
	return (!skey.empty() && !uin.empty()) ||
		   (!login.accessToken.empty() && login.expirationDate > platform.clock.Now());
}

bool VantrelOAuth::IsOpenIdValid() const { return (!skey.empty() && !uin.empty()) || !login.openId.empty(); }

std::unique_ptr<VantrelRequest> VantrelOAuth::OpenUrl(
	const std::string& url, Params params, const std::string& httpMethod, RequestEvents events) const {
	if (url.empty()) return nullptr;
	params["format"] = std::string("json");
	params["oauth_consumer_key"] = appId;
	if (IsSessionValid()) params["access_token"] = login.accessToken;
	if (IsOpenIdValid()) params["openid"] = login.openId;
	auto request =
		std::make_unique<VantrelRequest>(platform, url, httpMethod, std::move(params), std::move(events));
	request->Connect();
	return request;
}

std::unique_ptr<VantrelRequest> VantrelOAuth::RequestWithMethodName(
	const std::string& name, Params params, const std::string& httpMethod, RequestEvents events) const {
	return OpenUrl(AddressOf(platform.application, "openSdk.api", "/" + name), std::move(params), httpMethod,
		std::move(events));
}

std::unique_ptr<VantrelRequest> VantrelOAuth::RequestWithParams(Params params, RequestEvents events) const {
	const auto method = params.extract("method");
	const auto* name = method ? std::get_if<std::string>(&method.mapped()) : nullptr;
	return name ? RequestWithMethodName(*name, std::move(params), "GET", std::move(events)) : nullptr;
}

std::unique_ptr<VantrelRequest> VantrelOAuth::RequestWithGraphPath(
	const std::string& path, Params params, const std::string& httpMethod, RequestEvents events) const {
	return OpenUrl(AddressOf(platform.application, "openSdk.auth", "/oauth2.0/" + path), std::move(params),
		httpMethod, std::move(events));
}

Caller VantrelOAuth::Who() const {
	if (!uin.empty() && !skey.empty()) return {.appId = appId, .uin = uin, .skey = skey};
	return {.appId = appId, .token = login.accessToken, .openId = login.openId};
}

std::string VantrelOAuth::ApiAddress(const std::string& path) const {
	const bool isOldLogin = !uin.empty() && !skey.empty();
	return isOldLogin ? AddressOf(platform.application, "openSdk.api", "/api/" + path, "http")
					  : AddressOf(platform.application, "openSdk.api", "/" + path);
}

bool VantrelOAuth::Call(OpenCall call, Params params) { return Start(call, std::move(params)) != -1; }

int VantrelOAuth::Start(OpenCall call, Params params) {
	const CallRow& row = calls[std::size_t(call)];
	const std::string url = ApiAddress(row.path);
	if (!IsSessionValid() || !IsOpenIdValid() || url.empty()) return -1;
	if (row.isReported) report.KpqReportApi(row.path);
	auto request = std::make_unique<APIBase>(
		platform, row.method, [this, call](APIResponse response) { OnResponse(call, std::move(response)); });
	APIBase& api = *request;
	api.onSent = [this, &api](int sent, int total, int expected) {
		delegate.DidSendBodyData(api, sent, total, expected);
	};
	api.needPermission = [this](const std::string& permission) {
		return delegate.VantrelNeedPerformIncrAuth({permission});
	};
	apiRequests[api.seq] = std::move(request);
	api.OpenUrl(url, Who(), std::move(params));
	return api.seq;
}

bool VantrelOAuth::Cancel(const std::string& userData) {
	const auto found = std::ranges::find_if(
		apiRequests, [&](const auto& request) { return request.second->userData == userData; });
	if (found == apiRequests.end()) return false;
	apiRequests.erase(found);
	return true;
}

void VantrelOAuth::OnResponse(OpenCall call, APIResponse response) {
	apiRequests.erase(response.seq);
	if (calls[std::size_t(call)].isExplained && response.retCode == 0) Explain(response);
	if (call == OpenCall::GetUserInfo) {
		if (response.retCode == 0) userNick = PercentUnescape(JsonText(response.jsonResponse, "nickname"));
		if (std::exchange(nickForHeadImage, false)) {
			ui.SetViewControllerData(userNick);
			return;
		}
	}
	if (call == OpenCall::SetUserHeadpic) ui.SetViewControllerResponse(response);
	const int ret = int(JsonInteger(response.jsonResponse, "ret"));
	const bool isLoginOver = ret != missingPermission && ErrorForServer(ret).ret == LogInAgain;
	if (isLoginOver && !delegate.VantrelNeedPerformReAuth(call)) return;
	delegate.OnResponse(call, response);
}

bool VantrelOAuth::SetUserHeadpic(Image picture, std::string fileName) {
	constexpr double largest = 3264 * 2448;
	if (double(picture.width) * picture.height > largest) {
		delegate.OnResponse(OpenCall::SetUserHeadpic, ResponseFor(PictureTooLarge, 1));
		return false;
	}
	if (!IsSessionValid() || !IsOpenIdValid()) return false;
	SetHeadImageViewController::Events events;
	events.didFinish = [this](const Image& cut, const std::string& name) { return UploadHeadpic(cut, name); };
	events.didCancel = [this](int) {
		closing = platform.loop.After(0.1, [this] {
			ui.DoClose();
			delegate.DoCloseViewController();
		});
	};
	if (!ui.PopSetHeadImageViewWnd(std::move(events), std::move(picture), std::move(fileName), userNick))
		return false;
	if (userNick.empty()) nickForHeadImage = Call(OpenCall::GetUserInfo);
	return true;
}

int VantrelOAuth::UploadHeadpic(const Image& picture, const std::string& fileName) {
	constexpr std::size_t limit = 102'400;
	if (picture.pixels.empty()) return -1;
	Bytes file = EncodePng(picture);
	if (file.size() > limit) file = EncodeJpeg(picture, 0.5);
	return Start(OpenCall::SetUserHeadpic, {{"picture", std::move(file)}, {"filename", fileName}});
}

bool VantrelOAuth::SendStory(Story story) {
	for (const char* name : {"title", "summary", "description"}) {
		if (const auto text = story.texts.find(name); text != story.texts.end())
			text->second = Trimmed(text->second);
	}
	if (!IsSessionValid() || !IsOpenIdValid()) return false;
	if (story.texts["title"].empty()) {
		delegate.ShowNotice("分享失败", "标题不能为空", "我知道啦");
		return false;
	}
	const std::string page = AddressOf(
		platform.application, "openSdk.story", "/open/mobile/sendstory/sdk_sendstory_v1.3.html", "http");
	if (page.empty()) return false;
	if (!story.friends.empty()) report.ReportData("10784", platform.clock.Now());
	Texts params = std::move(story.texts);
	const std::pair<const char*, std::string> own[] = {{"source", "4"}, {"platform", "ioslr"},
		{"access_token", login.accessToken}, {"keytype", "21"}, {"openid", login.openId},
		{"oauth_consumer_key", appId}, {"receiver", Joined(story.friends)}};
	for (const auto& [name, value] : own) params[name] = value;
	report.KpqReportApi("story");
	WebViewEvents events;
	events.shouldStart = [this](const std::string& url) { return !OnStoryPage(url); };
	return ui.webViewKit.Open(GetURLWithParam(page, params), "分享", std::move(events));
}

// True when the page tells how it ended.
bool VantrelOAuth::OnStoryPage(const std::string& url) {
	const auto says = [&](const std::string& word) { return url.find(word) != url.npos; };
	if (!says("vantrel" + appId) || !says("sendStory")) return false;
	ui.webViewKit.DoClose();
	APIResponse response;
	if (says("success")) response = ResponseFor(Done);
	if (says("cancel")) response = ResponseFor(CancelledByUser, 1);
	if (says("fail")) response = ResponseFor(ServerFailed, 1);
	response.jsonResponse = ParseUrlFromSeparator(url, '?');
	delegate.SendStoryResponse(response);
	return true;
}

} // namespace account
