#pragma once

#include "publisher/account/vantrel_oauth.h"
#include "publisher/sdk/login_data.h"
#include "publisher/sdk/sharing.h"

#include <functional>
#include <optional>
#include <string>
#include <variant>
#include <vector>

using LoginOutcome = std::variant<LoginDataRecord, LoginFailure>;

// The roads to the player's account at a messenger: its app, a web page, and the publisher's own server,
// which knows what else belongs to the account.
class MessengerLogin : account::VantrelSessionDelegate {
public:
	using Done = std::function<void(const LoginOutcome&)>;

	struct Signals {
		Signal<std::string, std::string, std::string>& notice;
		Signal<account::SetHeadImageViewController*>& headImageScreen;
	};
	using Player = std::function<std::optional<LoginDataRecord>()>; // who is logged in, in whatever way
	MessengerLogin(Platform&, Sharing&, stats::KPQ* statistics, Player, Signals);

	bool HasRoad(LoginKind) const; // whether this game is set up for it
	// One at a time; each ends in one call of done, unless it is cancelled or the player just comes back.
	void Login(LoginKind, Done);
	void Refresh(LoginKind, Done); // without bothering the player, as long as his login holds
	void CancelLogin();            // the player may want another account
	void Cancel();
	void Logout();
	bool HandleOpenURL(const std::string& url);

	// Always answer, if need be with nothing.
	void RequestFriendProfiles(std::function<void(std::vector<PublisherProfile>)> done);
	void RequestOwnProfile(std::function<void(PublisherProfile)> done);

	bool CanSetHeadImage() { return Current() != nullptr; }
	bool SetHeadImage(Image); // false without a login at ZQ

private:
	void OnPixtalAnswer(const share::SendAuthResp&);
	void Resume(LoginKind);
	void AskForAccount();
	void Ask(const std::string& path, account::Texts query, const std::string& app, LoginDataRecord known);
	void OnAnswer(const HttpAnswer&, LoginDataRecord known);
	void Complete(const LoginDataRecord&);
	void End(const LoginOutcome&);
	account::Credentials Stored() const;
	bool CanResume(LoginKind) const;
	account::VantrelOAuth* Current();
	account::Permissions UsualPermissions() const;

	void VantrelDidLogin() override;
	void VantrelDidNotLogin(bool cancelled) override;
	void VantrelDidNotNetWork() override { End(LoginFailure::NoNetwork); }
	void VantrelDidUpdate() override;
	bool VantrelNeedPerformIncrAuth(const account::Permissions&) override;
	bool VantrelNeedPerformReAuth(account::OpenCall) override;
	void OnResponse(account::OpenCall, const account::APIResponse&) override;
	void ShowNotice(const std::string& title, const std::string& text, const std::string& button) override {
		signals.notice.Raise(title, text, button);
	}
	bool ShowHeadImageScreen(account::SetHeadImageViewController* screen) override {
		return signals.headImageScreen.Raise(screen);
	}

	Platform& platform;
	Sharing& sharing;
	const Player player;
	const Signals signals;
	std::optional<account::VantrelOAuth> session;
	Done done;
	bool isTokenFresh = true; // no server has had a word on the stored login since the last real one
	std::string pixtalState;  // of the question that the Pixtal app has
	std::vector<std::function<void(std::vector<PublisherProfile>)>> friendsWanted;
	std::vector<std::function<void(PublisherProfile)>> ownWanted;
	HttpTransfer transfer;
	const Connection pixtalAnswered;
};
