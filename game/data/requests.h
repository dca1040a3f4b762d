#pragma once

#include "game/data/answers.h"

// Every request to the game server: its path, how the client waits for it, its parameters and its answer.
namespace request {

// How a request waits. Any other value: milliseconds until the player sees that the game is waiting.
enum WaitMode {
	QuietTwice = -1, // unseen, sent once more by itself
	Quiet = 1,       // unseen
	Background = 4,  // nobody waits for the answer
	Visible = 1000,
};

struct EndPoint {
	std::string_view path;
	int waitMode = Visible;
	// Nothing goes on without the answer: trouble is shown to the player.
	bool awaited = waitMode == Visible || waitMode == 0;
};

// The publisher's eight texts, sent with whatever costs or earns something.
struct Credentials {
	std::string openId, accessToken, pf, pfKey, payToken, channelId, sessionId, sessionType;

	static void Fields(auto& p, auto& field) {
		std::string mode = "1", payId = p.openId;
		field("pay_mode", mode)("openid", p.openId)("access_token", p.accessToken)("pf", p.pf);
		field("pfkey", p.pfKey)("pay_token", p.payToken)("session_id", p.sessionId);
		field("channel_id", p.channelId)("session_type", p.sessionType)("pay_id", payId);
	}
};
using Payment = std::optional<Credentials>;

struct NoParameters {
	static void Fields(auto&, auto&) {}
};

// Requests with an action send the stored login type in it.
struct ActionOnly {
	std::string action;
	static void Fields(auto& r, auto& field) { field("action", r.action); }
};

struct OfUser {
	int user = 0;
	static void Fields(auto& r, auto& field) { field("user", r.user); }
};

// Start and account

struct ConfigEntry : NoParameters {
	using Answer = GameJSON::Entry;
	static constexpr EndPoint endPoint{"config/entry"};
};

struct AccountRecord {
	std::string action, account, secret, extra, last;
	static void Fields(auto& r, auto& field) {
		field("action", r.action)("account", r.account)("secret", r.secret)("extra", r.extra);
		field("last", r.last);
	}
};

struct VerifyAccount : AccountRecord {
	using Answer = GameJSON::Verify;
	static constexpr EndPoint endPoint{"account/verify", QuietTwice, true};
};

struct RegisterAccount : AccountRecord {
	using Answer = GameJSON::Verify;
	static constexpr EndPoint endPoint{"account/register"};
};

struct SubmitAccountKind {
	using Answer = GameJSON::Verify;
	static constexpr EndPoint endPoint{"account/create"};
	std::string name;
	int starter = 1; // 1-3
	std::string action;

	static void Fields(auto& r, auto& field) {
		field("name", r.name)("starter", r.starter)("action", r.action);
	}
};

struct VerifyAccountQuiet : ActionOnly {
	using Answer = GameJSON::Verify;
	static constexpr EndPoint endPoint{"account/check", QuietTwice};
};

struct VerifyBinding : ActionOnly {
	using Answer = GameJSON::Binding;
	static constexpr EndPoint endPoint{"account/bound", QuietTwice};
};

struct BindAccount {
	using Answer = GameJSON::Binding;
	static constexpr EndPoint endPoint{"account/bind", QuietTwice};
	std::string action, account, secret;

	static void Fields(auto& r, auto& field) {
		field("action", r.action)("account", r.account)("secret", r.secret);
	}
};

struct NewLogin {
	using Answer = GameJSON::NewLogin;
	static constexpr EndPoint endPoint{"login/new"};
	std::optional<std::string> accessToken, payId;
	std::string deviceId, deviceInfo, text1, text2;

	static void Fields(auto& r, auto& field) {
		field("access_token", r.accessToken)("pay_id", r.payId)("device_id", r.deviceId);
		field("device_info", r.deviceInfo)("text1", r.text1)("text2", r.text2);
	}
};

struct Login : ActionOnly {
	using Answer = GameJSON::Login;
	static constexpr EndPoint endPoint{"login/full", QuietTwice};
};

struct RawRequest : NoParameters {
	using Answer = GameJSON::BaseJson;
	static constexpr EndPoint endPoint{"login/raw", Visible, false};
};

struct PlayerRefresh {
	using Answer = GameJSON::BaseJson;
	static constexpr EndPoint endPoint{"player/refresh", QuietTwice};
	std::string action;
	int refresh = 1;
	std::optional<int> diff; // seconds by which the server is ahead

	static void Fields(auto& r, auto& field) {
		field("action", r.action)("refresh", r.refresh)("diff", r.diff);
	}
};

// Floors

struct FloorHelpers {
	using Answer = GameJSON::FloorHelpers;
	static constexpr EndPoint endPoint{"floor/helpers"};
	int floor = 0;
	static void Fields(auto& r, auto& field) { field("floor", r.floor); }
};

struct FloorEnter {
	using Answer = GameJSON::FloorEnter;
	static constexpr EndPoint endPoint{"floor/enter"};
	std::string action, identity;
	Payment payment;
	int floor = 0, team = 0;
	std::vector<int> cards; // five uids, 0 empty
	int helper = 0, helperCard = 0;

	static void Fields(auto& r, auto& field) {
		field("action", r.action)("identity", r.identity)("", r.payment)("floor", r.floor);
		field("team", r.team)("cards", r.cards)("helper", r.helper)("helper_card", r.helperCard);
	}
};

struct FloorClear {
	using Answer = GameJSON::FloorClear;
	static constexpr EndPoint endPoint{"floor/clear", QuietTwice, true};
	int floor = 0;
	int index = 0; // finished waves
	std::string label;
	Payment payment;
	std::optional<int> helper;
	std::string report, reportSignature; // the client's figures as JSON
	Params figures;                      // and one by one, r01 to r35

	static void Fields(auto& r, auto& field) {
		field("floor", r.floor)("index", r.index)("label", r.label)("", r.payment)("helper", r.helper);
		field("report", r.report)("report_sig", r.reportSignature);
		for (auto& [name, value] : r.figures) field(name.c_str(), value);
	}
};

struct FloorRetry {
	using Answer = GameJSON::FloorRetry;
	static constexpr EndPoint endPoint{"floor/retry", QuietTwice, true};
	std::string action, label;
	Payment payment;

	static void Fields(auto& r, auto& field) { field("action", r.action)("label", r.label)("", r.payment); }
};

struct FloorFail {
	using Answer = GameJSON::FloorFail;
	static constexpr EndPoint endPoint{"floor/fail", QuietTwice};
	std::string action, label;
	int index = 0;

	static void Fields(auto& r, auto& field) {
		field("action", r.action)("label", r.label)("index", r.index);
	}
};

struct FloorNumber {
	using Answer = GameJSON::BaseJson;
	static constexpr EndPoint endPoint{"floor/number", QuietTwice};
	int number = 0;
	std::string mode = "wave";

	static void Fields(auto& r, auto& field) { field("number", r.number)("mode", r.mode); }
};

// Cards and teams

struct TeamSave {
	using Answer = GameJSON::UserTeam;
	static constexpr EndPoint endPoint{"team/save", QuietTwice, true};
	std::string action;
	int team = 0;
	std::vector<int> decks; // 25 uids, five for each team

	static void Fields(auto& r, auto& field) { field("action", r.action)("team", r.team)("decks", r.decks); }
};

struct CardMerge {
	using Answer = GameJSON::CardMerge;
	static constexpr EndPoint endPoint{"card/merge", QuietTwice, true};
	std::string action;
	int card = 0;
	std::vector<int> materials;
	int version = 1;

	static void Fields(auto& r, auto& field) {
		field("action", r.action)("card", r.card)("materials", r.materials)("version", r.version);
	}
};

struct CardEvolve {
	using Answer = GameJSON::CardEvolve;
	static constexpr EndPoint endPoint{"card/evolve", QuietTwice, true};
	std::string action;
	int card = 0;
	std::vector<int> materials;

	static void Fields(auto& r, auto& field) {
		field("action", r.action)("card", r.card)("materials", r.materials);
	}
};

struct CardSell {
	using Answer = GameJSON::CardSell;
	static constexpr EndPoint endPoint{"card/sell", QuietTwice, true};
	std::string action;
	std::vector<int> cards;

	static void Fields(auto& r, auto& field) { field("action", r.action)("cards", r.cards); }
};

struct BoxExpand {
	using Answer = GameJSON::BaseJson;
	static constexpr EndPoint endPoint{"box/expand"};
	int count = 1; // times master::placesAtOnce
	Payment payment;

	static void Fields(auto& r, auto& field) { field("count", r.count)("", r.payment); }
};

struct StaminaRestore {
	using Answer = GameJSON::DiamondRestoreStamina;
	static constexpr EndPoint endPoint{"stamina/restore"};
	Payment payment;

	static void Fields(auto& r, auto& field) { field("", r.payment); }
};

struct LuckyDraw {
	using Answer = GameJSON::LuckyDraw;
	static constexpr EndPoint endPoint{"draw/"}; // draw/<kind>/one or draw/<kind>/many
	std::string kind = "friend";                 // or "paid"
	bool many = false;
	int count = 1;
	std::optional<std::string> extra;
	Payment payment;
	std::string state;

	std::string Path() const { return std::string(endPoint.path) + kind + (many ? "/many" : "/one"); }
	static void Fields(auto& r, auto& field) {
		field("count", r.count)("extra", r.extra)("", r.payment)("state", r.state);
	}
};

// Rewards and friends

struct RewardList {
	using Answer = GameJSON::UserRewardList;
	static constexpr EndPoint endPoint{"reward/list"};
	int a = 0, b = 0, c = 0;
	static void Fields(auto& r, auto& field) { field("a", r.a)("b", r.b)("c", r.c); }
};

struct RewardPage {
	using Answer = GameJSON::UserRewardList;
	static constexpr EndPoint endPoint{"reward/page"};
	int page = 0;
	static void Fields(auto& r, auto& field) { field("page", r.page); }
};

struct RewardClaim {
	using Answer = GameJSON::UserRewardList;
	static constexpr EndPoint endPoint{"reward/claim"};
	int id = 0;
	Payment payment;
	static void Fields(auto& r, auto& field) { field("id", r.id)("", r.payment); }
};

struct FriendList : NoParameters {
	using Answer = GameJSON::UserFriends;
	static constexpr EndPoint endPoint{"friend/list"};
};

struct FriendRequests : NoParameters {
	using Answer = GameJSON::UserFriendRequests;
	static constexpr EndPoint endPoint{"friend/requests"};
};

struct FriendsOf : OfUser {
	using Answer = GameJSON::UserFriends;
	static constexpr EndPoint endPoint{"friend/of"};
};

struct FriendSearch : OfUser {
	using Answer = GameJSON::UserSearch;
	static constexpr EndPoint endPoint{"friend/search"};
};

struct FriendAdd : OfUser {
	using Answer = GameJSON::BaseJson;
	static constexpr EndPoint endPoint{"friend/add"};
};

struct FriendAccept : OfUser {
	using Answer = GameJSON::UserAcceptFriendRequest;
	static constexpr EndPoint endPoint{"friend/accept"};
};

struct FriendDecline : OfUser {
	using Answer = GameJSON::UserRemoveFriendRequest;
	static constexpr EndPoint endPoint{"friend/decline"};
};

struct FriendRemove : OfUser {
	using Answer = GameJSON::BaseJson;
	static constexpr EndPoint endPoint{"friend/remove"};
};

struct FriendAcceptAll : NoParameters {
	using Answer = GameJSON::UserAcceptAllFriendRequest;
	static constexpr EndPoint endPoint{"friend/accept_all"};
};

struct FriendDeclineAll : NoParameters {
	using Answer = GameJSON::UserRemoveAllFriendRequest;
	static constexpr EndPoint endPoint{"friend/decline_all"};
};

struct SocialRanking : NoParameters {
	using Answer = GameJSON::VantrelRankingListData;
	static constexpr EndPoint endPoint{"social/ranking", QuietTwice};
};

struct SocialInbox : NoParameters {
	using Answer = GameJSON::VantrelInboxListData;
	static constexpr EndPoint endPoint{"social/inbox", QuietTwice};
};

struct SocialClaim {
	using Answer = GameJSON::VantrelClaimStaminaData;
	static constexpr EndPoint endPoint{"social/claim", QuietTwice};
	std::string ids; // joined by ","
	static void Fields(auto& r, auto& field) { field("ids", r.ids); }
};

struct SocialSend : OfUser {
	using Answer = GameJSON::VantrelSendStaminaData;
	static constexpr EndPoint endPoint{"social/send", QuietTwice};
};

// Notices and the rest

struct EmergencyNotice : NoParameters {
	using Answer = GameJSON::newEmergency;
	static constexpr EndPoint endPoint{"notice/emergency", Visible, false};
};

struct ServerMessage {
	using Answer = GameJSON::APIResultData;
	static constexpr EndPoint endPoint{"notice/server", QuietTwice};
	int mode = 0; // 0-3
	static void Fields(auto& r, auto& field) { field("mode", r.mode); }
};

struct SendChat {
	using Answer = GameJSON::Chat;
	static constexpr EndPoint endPoint{"chat", 0};
	int user = 0;
	std::string text;
	static void Fields(auto& r, auto& field) { field("user", r.user)("text", r.text); }
};

struct TextOnly {
	std::string text;
	static void Fields(auto& r, auto& field) { field("text", r.text); }
};

struct SubmitCode : TextOnly {
	using Answer = GameJSON::Chat;
	static constexpr EndPoint endPoint{"code"};
};

struct SyncValues : TextOnly {
	using Answer = GameJSON::Chat;
	static constexpr EndPoint endPoint{"sync", QuietTwice};
};

struct PushToken {
	using Answer = GameJSON::BaseJson;
	static constexpr EndPoint endPoint{"device/push", QuietTwice};
	std::string token, os, model;
	bool enabled = true, alert = true, badge = true, sound = true;

	static void Fields(auto& r, auto& field) {
		field("push_token", r.token)("os", r.os)("model", r.model)("enabled", r.enabled);
		field("alert", r.alert)("badge", r.badge)("sound", r.sound);
	}
};

struct ClientError {
	using Answer = GameJSON::BaseJson;
	static constexpr EndPoint endPoint{"device/error", QuietTwice};
	std::string e1, e2, e3, e4;
	static void Fields(auto& r, auto& field) { field("e1", r.e1)("e2", r.e2)("e3", r.e3)("e4", r.e4); }
};

// Whatever the server need only acknowledge: misc/<name> with p1, p2, …
inline constexpr std::string_view miscPath = "misc/";

} // namespace request
