#include "publisher/sdk/messenger_login.h"

#include "platform/digest.h"
#include "platform/log.h"
#include "platform/text.h"

#include <algorithm>

using namespace account;

namespace {

constexpr const char* expiresKey = "loginExpires"; // of the ZQ token, seconds since 1970
constexpr const char* refreshKey = "refreshToken"; // of the Pixtal account
constexpr const char* loginKey = "login";
constexpr const char* headImagePermission = "set_user_face";

LoginDataRecord NewRecord(LoginKind kind) {
	LoginDataRecord record;
	record.loginType = NameOf(kind);
	return record;
}

// What the record's text can hold.
bool IsFit(std::string_view text) {
	return text.size() <= 4096 && IsUtf8(text) &&
		   std::ranges::none_of(text, [](unsigned char c) { return c < ' ' || c == '|'; });
}

PublisherProfile ReadProfile(const Json& json, const std::string& openId) {
	return {JsonText(json, "openid", openId), PercentUnescape(JsonText(json, "nickname")),
		JsonText(json, "figureurl")};
}

} // namespace

MessengerLogin::MessengerLogin(
	Platform& platform, Sharing& sharing, stats::KPQ* statistics, Player player, Signals signals)
	: platform(platform), sharing(sharing), player(std::move(player)), signals(signals),
	  pixtalAnswered(sharing.loginAnswered.Connect(
		  [this](const share::SendAuthResp& answer) { OnPixtalAnswer(answer); })) {
	const std::string id = platform.application.Info("ZQAppID");
	if (id.empty()) return;
	session.emplace(platform, id, static_cast<VantrelSessionDelegate&>(*this), statistics);
	session->login = Stored();
}

// As the last run left it.
Credentials MessengerLogin::Stored() const {
	const LoginDataRecord record(platform.credentials.Text(loginKey).value_or(""));
	if (record.loginType != NameOf(LoginKind::ZQ) || !platform.credentials.Has(expiresKey)) return {};
	return {record.accessToken, record.openID, record.payToken, platform.credentials.Number(expiresKey)};
}

bool MessengerLogin::HasRoad(LoginKind kind) const {
	if (kind == LoginKind::ZQ) return session && session->CanLogin();
	const Application& application = platform.application;
	return kind == LoginKind::Pixtal && !application.Info("PXAppID").empty() &&
		   !application.Info("TRNX_URL").empty();
}

bool MessengerLogin::CanResume(LoginKind kind) const {
	return kind == LoginKind::ZQ ? session && session->IsSessionValid() && session->IsOpenIdValid()
								 : platform.credentials.Has(refreshKey);
}

// Who was logged in yesterday needn't do it again, unless that just failed him.
void MessengerLogin::Login(LoginKind kind, Done wanted) {
	Cancel();
	done = std::move(wanted);
	if (std::exchange(isTokenFresh, false) && CanResume(kind)) return Resume(kind);
	if (kind == LoginKind::ZQ) return session->Authorize(UsualPermissions());
	if (!sharing.pixtal.IsPXAppInstalled() || !sharing.pixtal.IsPXAppSupportApi())
		return End(LoginFailure::AppMissing);
	share::SendAuthReq request;
	request.scope = "userinfo";
	request.state = pixtalState = RandomHex(16);
	if (!sharing.pixtal.SendReq(request)) End(LoginFailure::Failed);
}

void MessengerLogin::Refresh(LoginKind kind, Done wanted) {
	Cancel();
	done = std::move(wanted);
	if (CanResume(kind))
		Resume(kind);
	else
		End(LoginFailure::Failed);
}

void MessengerLogin::Resume(LoginKind kind) {
	if (kind == LoginKind::ZQ) return AskForAccount();
	Ask("/auth/pxexpired_login/", {{"refreshToken", *platform.credentials.Text(refreshKey)}}, "PXApp",
		NewRecord(LoginKind::Pixtal));
}

void MessengerLogin::CancelLogin() {
	if (done) isTokenFresh = false;
	Cancel();
	if (session) session->login = Stored();
}

void MessengerLogin::Cancel() {
	done = nullptr;
	transfer.Cancel();
	pixtalState.clear();
	if (session) session->CancelLogin();
}

void MessengerLogin::Logout() {
	Cancel();
	if (session) session->Logout();
	platform.credentials.Remove(expiresKey);
	platform.credentials.Remove(refreshKey);
}

bool MessengerLogin::HandleOpenURL(const std::string& url) { return session && session->HandleOpenURL(url); }

void MessengerLogin::End(const LoginOutcome& outcome) {
	if (const Done told = std::exchange(done, nullptr)) told(outcome);
}

void MessengerLogin::VantrelDidLogin() {
	isTokenFresh = true;
	AskForAccount();
}

void MessengerLogin::AskForAccount() {
	const Credentials& login = session->login;
	if (!IsFit(login.openId) || !IsFit(login.accessToken) || !IsFit(login.payToken))
		return End(LoginFailure::Failed);
	LoginDataRecord record = NewRecord(LoginKind::ZQ);
	record.openID = login.openId;
	record.accessToken = login.accessToken;
	record.payToken = login.payToken;
	Ask("/auth/getlogin_info/", {{"openID", login.openId}, {"accessToken", login.accessToken}}, "ZQApp",
		std::move(record));
}

Permissions MessengerLogin::UsualPermissions() const {
	return Split(platform.application.Setting("openSdk.permissions", "get_simple_userinfo,add_share"), ',');
}

// The messenger asks the player for it. Only for what he himself has begun: nothing else may open a page.
bool MessengerLogin::VantrelNeedPerformIncrAuth(const Permissions& missing) {
	if (missing == Permissions{headImagePermission}) session->IncrAuthWithPermissions(missing);
	return true;
}

bool MessengerLogin::VantrelNeedPerformReAuth(OpenCall call) {
	if (call == OpenCall::SetUserHeadpic) session->ReauthorizeWithPermissions(UsualPermissions());
	return true;
}

// He has a new token, if it is still him.
void MessengerLogin::VantrelDidUpdate() {
	if (!Current()) {
		session->login = Stored();
		return;
	}
	LoginDataRecord record(platform.credentials.Text(loginKey).value_or(""));
	record.accessToken = session->login.accessToken;
	record.payToken = session->login.payToken;
	if (!IsFit(record.accessToken) || !IsFit(record.payToken)) return;
	platform.credentials.SetText(loginKey, record.ToText());
	platform.credentials.SetNumber(expiresKey, session->login.expirationDate);
	platform.credentials.Save();
}

void MessengerLogin::VantrelDidNotLogin(bool cancelled) {
	End(cancelled ? LoginFailure::Cancelled : LoginFailure::Failed);
}

// Any program can send an answer: one that logs in has to know what was asked. Refusals may come without.
void MessengerLogin::OnPixtalAnswer(const share::SendAuthResp& answer) {
	const bool isKnown = answer.state ? answer.state == pixtalState : !answer.code;
	if (pixtalState.empty() || !isKnown) return;
	pixtalState.clear();
	isTokenFresh = answer.code.has_value();
	if (answer.code)
		return Ask("/auth/pxfirst_login/", {{"code", *answer.code}}, "PXApp", NewRecord(LoginKind::Pixtal));
	const bool isCancelled = answer.errCode == -2 || answer.errCode == -4;
	End(isCancelled ? LoginFailure::Cancelled : LoginFailure::Failed);
}

// The publisher's server adds what it knows. Without one the login is complete as it is.
void MessengerLogin::Ask(
	const std::string& path, Texts query, const std::string& app, LoginDataRecord known) {
	const std::string host = platform.application.Info("TRNX_URL");
	if (host.empty()) return Complete(known);
	query["appID"] = platform.application.Info(app + "ID");
	std::string body;
	for (const auto& [name, value] : query) body += name + "=" + PercentEscapeAll(value) + "&";
	const std::string signature = Md5(body + platform.application.Info(app + "Key"));
	HttpRequest request{.url = (host.find("://") == host.npos ? "https://" : "") + host + path,
		.method = "POST",
		.body = ToBytes(body + "sig=" + signature),
		.maxBytes = 64 << 10};
	transfer = platform.http.Fetch(std::move(request),
		[this, known = std::move(known)](const HttpAnswer& answer) { OnAnswer(answer, known); });
}

void MessengerLogin::OnAnswer(const HttpAnswer& answer, LoginDataRecord record) {
	if (answer.error || answer.head.status != 200) isTokenFresh = true; // nobody refused it
	if (answer.error) {
		const bool isOffline = answer.error->code == HttpError::NoNetwork;
		return End(isOffline ? LoginFailure::NoNetwork : LoginFailure::Failed);
	}
	const auto json = answer.head.status == 200 ? ParseJson(answer.Text()) : std::nullopt;
	if (!json || JsonInteger(*json, "ret", -1) != 0) return End(LoginFailure::Failed);
	const std::pair<const char*, std::string&> fields[] = {{"openID", record.openID},
		{"accessToken", record.accessToken}, {"pf", record.pf}, {"pfKey", record.pfKey},
		{"payToken", record.payToken}, {"channelID", record.channelID}, {"sessionID", record.sessionID},
		{"sessionType", record.sessionType}};
	for (const auto& [name, field] : fields) {
		field = JsonText(*json, name, field);
		if (!IsFit(field)) return End(LoginFailure::Failed);
	}
	if (record.openID.empty() || record.accessToken.empty()) return End(LoginFailure::Failed);

	const std::string refreshToken = JsonText(*json, "refreshToken");
	if (!refreshToken.empty()) platform.credentials.SetText(refreshKey, refreshToken);
	Complete(record);
}

void MessengerLogin::Complete(const LoginDataRecord& record) {
	const bool isZQ = record.loginType == NameOf(LoginKind::ZQ);
	if (isZQ) {
		session->login.openId = record.openID;
		platform.credentials.SetNumber(expiresKey, session->login.expirationDate);
	}
	End(record);
	if (isZQ) session->LeaveTokenToPages();
}

// The session, while its player is the one who plays: somebody else may have come after him.
VantrelOAuth* MessengerLogin::Current() {
	const auto now = player();
	const bool isHis =
		session && now && now->loginType == NameOf(LoginKind::ZQ) && now->openID == session->login.openId;
	return isHis ? &*session : nullptr;
}

void MessengerLogin::RequestFriendProfiles(std::function<void(std::vector<PublisherProfile>)> wanted) {
	friendsWanted.push_back(std::move(wanted));
	if (friendsWanted.size() > 1) return; // they get the answer that is on its way
	if (auto* own = Current(); !own || !own->Call(OpenCall::GetIntimateFriends))
		OnResponse(OpenCall::GetIntimateFriends, {});
}

void MessengerLogin::RequestOwnProfile(std::function<void(PublisherProfile)> wanted) {
	ownWanted.push_back(std::move(wanted));
	if (ownWanted.size() > 1) return;
	if (auto* own = Current(); !own || !own->Call(OpenCall::GetUserInfo))
		OnResponse(OpenCall::GetUserInfo, {});
}

void MessengerLogin::OnResponse(OpenCall call, const APIResponse& response) {
	const Json& json = response.jsonResponse;
	if (call == OpenCall::GetUserInfo) {
		const PublisherProfile profile =
			json.is_object() ? ReadProfile(json, session->login.openId) : PublisherProfile();
		for (const auto& told : std::exchange(ownWanted, {})) told(profile);
	}
	if (call != OpenCall::GetIntimateFriends) return;
	std::vector<PublisherProfile> friends;
	const auto items = json.is_object() ? json.find("items") : json.end();
	if (items != json.end() && items->is_array()) {
		for (const Json& item : *items) friends.push_back(ReadProfile(item, ""));
	}
	std::erase_if(friends, [](const PublisherProfile& profile) { return profile.openId.empty(); });
	for (const auto& told : std::exchange(friendsWanted, {})) told(friends);
}

bool MessengerLogin::SetHeadImage(Image picture) {
	auto* own = Current();
	return own && own->SetUserHeadpic(std::move(picture));
}
