/*
 * Pairs each request about friends, the ranking and chat with the path it goes to and the type its
 * answer is read into. The answer types stand in GameJSON and come first, because the request
 * structs below name them as their Answer. A request lists its parameters in its own Fields or
 * takes them over from its base, such as OfUser for a single user number.
 */
#pragma once

#include "game/data/requests/request.h"

// Friends, their requests, ranking and chat.

namespace GameJSON {

struct PlayerData {
	// Optional, so that an answer about nobody can be told from one about a player whose record
	// holds only defaults.
	std::optional<FriendRecord> player;
	static void Fields(auto& d, auto& field) { field("player", d.player); }
};

// The best of all players, and he himself.
struct RankingData {
	int place = 0, players = 0;       // his, of so many
	std::vector<std::string> entries; // as the friends' ranking
	static void Fields(auto& d, auto& field) {
		field("place", d.place)("players", d.players)("entries", d.entries);
	}
};

using Ranking = Answer<RankingData>;
using UserSearch = Answer<PlayerData>;
using UserFriends = Answer<PlayersData>;
using UserFriendRequests = Answer<PlayersData>;
using UserAcceptFriendRequest = BaseJson;
using UserRemoveFriendRequest = BaseJson;
using UserAcceptAllFriendRequest = Answer<PlayersData>;
using UserRemoveAllFriendRequest = BaseJson;
using VantrelRankingListData = Answer<LinesData>;

} // namespace GameJSON

namespace request {

struct FriendList {
	using Answer = GameJSON::UserFriends;
	static constexpr EndPoint endPoint{"friend/list"};
	bool seen = true; // by the player, so that no friend is new any more
	static void Fields(auto& r, auto& field) { field("seen", r.seen); }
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

// The answer brings players along, unlike that of FriendDeclineAll, which is a plain BaseJson.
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
	// Without a third value, awaited is worked out from the wait mode: QuietTwice is -1, neither
	// Visible nor 0, so it becomes false and nothing hangs on this answer.
	static constexpr EndPoint endPoint{"social/ranking", QuietTwice};
};

// Inside this struct a bare Ranking means the request itself, so the answer of the same name needs
// its GameJSON:: in front.
struct Ranking : NoParameters {
	using Answer = GameJSON::Ranking;
	// The true overrides the default, which would be false for QuietTwice: the wait stays unseen,
	// but trouble is still shown to the player.
	static constexpr EndPoint endPoint{"ranking", QuietTwice, true};
};

struct SendChat {
	using Answer = GameJSON::Chat;
	// With 0 milliseconds the wait is visible at once, and awaited becomes true, since 0 counts
	// like Visible there.
	static constexpr EndPoint endPoint{"chat", 0};
	int user = 0;
	std::string text;
	static void Fields(auto& r, auto& field) { field("user", r.user)("text", r.text); }
};

} // namespace request
