/*
 * Describes how rewards are listed and claimed, how the social inbox is read, claimed and answered
 * with gifts, and how a code is handed in. The three reward requests share one answer type, so a
 * claim is read just like a list.
 */
#pragma once

#include "game/data/requests/request.h"

// Rewards, gifts between friends and codes.

namespace GameJSON {

namespace Rewards {
// What can be given. The parameter says how much, or which monster.
enum Reward {
	// The values count on from the last one given: Draw is 6, and after the jump to 13 Friends is
	// 14. A new name put in between would shift those behind it up to the next explicit number.
	Diamonds = 1,
	Coins,
	OneCard,
	FriendPoints,
	Stamina,
	Draw,
	BoxPlaces = 13,
	Friends,
	Boost = 105
};
} // namespace Rewards

struct RewardRecord {
	int id = 0, kind = 0, param = 0;
	std::string text; // what it is for: a text key, and behind "|" the key of a name in it
	int end = 0;
	static void Fields(auto& r, auto& field) {
		field("id", r.id)("kind", r.kind)("param", r.param)("text", r.text)("end", r.end);
	}
};

struct RewardListData {
	std::vector<RewardRecord> rewards;
	static void Fields(auto& d, auto& field) { field("rewards", d.rewards); }
};

struct ReceivedData {
	std::vector<std::string> ids;
	static void Fields(auto& d, auto& field) { field("ids", d.ids); }
};

using UserRewardList = Answer<RewardListData>;
using VantrelInboxListData = Answer<LinesData>;
using VantrelClaimStaminaData = Answer<ReceivedData>;
using VantrelSendStaminaData = Answer<ReceivedData>;

} // namespace GameJSON

namespace request {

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
	// The payment has an empty name here because Credentials::Fields names its parts itself, such
	// as openid and pf.
	static void Fields(auto& r, auto& field) { field("id", r.id)("", r.payment); }
};

struct SocialInbox : NoParameters {
	using Answer = GameJSON::VantrelInboxListData;
	// QuietTwice alone would leave awaited false; the explicit true has trouble shown although the
	// waiting is not.
	static constexpr EndPoint endPoint{"social/inbox", QuietTwice, true};
};

struct SocialClaim {
	using Answer = GameJSON::VantrelClaimStaminaData;
	static constexpr EndPoint endPoint{"social/claim", QuietTwice, true};
	// One text such as "4,9" goes out for two entries, while ReceivedData brings ids back as a
	// list.
	std::string ids; // joined by ","
	static void Fields(auto& r, auto& field) { field("ids", r.ids); }
};

struct SocialSend : OfUser {
	using Answer = GameJSON::VantrelSendStaminaData;
	static constexpr EndPoint endPoint{"social/send", QuietTwice, true};
};

// The code is sent as "text", one of the names in signing::IsFormName, so it travels in the body
// and not in the address.
struct SubmitCode : TextOnly {
	using Answer = GameJSON::Chat;
	static constexpr EndPoint endPoint{"code"};
};

} // namespace request
