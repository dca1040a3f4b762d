/*
 * Asks the server about friends, rankings and chat, and carries the answers into the player's
 * state. The functions hand Ask a request with what to do on success and on failure. A loaded list
 * replaces Player().friends or Player().friendRequests whole; a single accept, decline or removal
 * brings no list to its callback, so the kept lists are changed by hand. Another player's friends,
 * a search result, rankings and chat go only to the caller. The state is changed before done runs,
 * and EventHub tells whoever else shows friends or the ranking.
 */
#include "game/net/friends.h"

#include "game/bridge/publisher_service.h"
#include "game/core/event_hub.h"
#include "game/net/ask.h"

namespace GameServer {

// Takes out the first entry with this id. An id that isn't in the list changes nothing, so it may
// be called without looking first.
static void RemovePlayer(std::vector<RemotePlayerPtr>& players, int user) {
	const auto found = std::ranges::find(players, user, [](const auto& player) { return player->userId; });
	if (found != players.end()) players.erase(found);
}

// The server tells the whole list only to who asks.
static void Befriend(PlayerState& player, int user) {
	// This iterator is used until the last line: only the friends change in between, so it stays
	// valid until the request itself is erased.
	const auto found =
		std::ranges::find(player.friendRequests, user, [](const auto& one) { return one->userId; });
	// The request may have left the list while the answer was under way. Then there is no record
	// to make a friend of, and both lists stay as they are.
	if (found == player.friendRequests.end()) return;
	// A copy, because the kind changes: whoever still holds the request's record goes on seeing a
	// request.
	const auto added = std::make_shared<RemotePlayerRecord>(**found);
	added->record.kind = RemotePlayerRecord::Friend;
	// Had he been in the list already, he would now stand there twice.
	RemovePlayer(player.friends, user);
	player.friends.push_back(added);
	player.friendRequests.erase(found);
}

// Whoever has asked hears who answers, as he knows him at the publisher's.
template <class Request> struct Identified : Request {
	// Filled in by itself when the request is built, as long as the braces at the call name only
	// the user.
	std::string payId = LoginOfPublisher();

	static std::string LoginOfPublisher() {
		// Without a login at the publisher's, pay_id is sent empty instead of the request being
		// held back.
		const auto login = PublisherService::Instance().GetLoginData();
		return login ? login->openID : "";
	}
	static void Fields(auto& r, auto& field) {
		// The request's own fields come first, pay_id after them.
		Request::Fields(r, field);
		field("pay_id", r.payId);
	}
};

void GetFriends(Done done, Failed failed, bool quiet) {
	request::EndPoint endPoint = request::FriendList::endPoint;
	// Keeps the path but replaces the rest of the end point, so that a refresh in the background
	// waits in the quiet mode.
	if (quiet) endPoint = {endPoint.path, request::QuietTwice};
	Ask(
		request::FriendList{!quiet},
		[done = std::move(done), quiet](const GameJSON::UserFriends& answer) {
			Player().friends = ToPlayers(DataOf(answer).players);
			InvokeCallback(done);
			// Raised after done, when the new list is stored. Listeners learn from the flag
			// whether it was a quiet load.
			EventHub::friendListStored.Raise(quiet);
		},
		std::move(failed), endPoint);
}

void GetFriendRequests(Done done, Failed failed) {
	Ask(
		request::FriendRequests{},
		[done = std::move(done)](const GameJSON::UserFriendRequests& answer) {
			Player().friendRequests = ToPlayers(DataOf(answer).players);
			InvokeCallback(done);
		},
		std::move(failed));
}

void GetFriendsOf(int user, std::function<void(std::vector<RemotePlayerPtr>)> done, Failed failed) {
	Ask(
		request::FriendsOf{user},
		[done = std::move(done)](
			const GameJSON::UserFriends& answer) { InvokeCallback(done, ToPlayers(DataOf(answer).players)); },
		std::move(failed));
}

void SearchUser(int user, std::function<void(RemotePlayerPtr)> done, Failed failed) {
	Ask(
		request::FriendSearch{user},
		[done = std::move(done), failed](const GameJSON::UserSearch& answer) {
			// An answer without a player counts as a refusal. That is why failed is copied into
			// this callback and also given to Ask below.
			if (!answer.data || !answer.data->player) return InvokeCallback(failed, ResultCode::Refused);
			InvokeCallback(done, std::make_shared<RemotePlayerRecord>(*answer.data->player));
		},
		failed);
}

void SendFriendRequest(int user, Done done, Failed failed) {
	Ask(request::FriendAdd{user}, std::move(done), std::move(failed));
}

void AcceptFriendRequest(int user, Done done, Failed failed) {
	const auto accepted = [done = std::move(done), user] {
		// The lists must be right before the event is raised, since listeners may read them at
		// once.
		Befriend(Player(), user);
		EventHub::friendsChanged.Raise();
		InvokeCallback(done);
	};
	Ask(Identified<request::FriendAccept>{{{user}}}, Done(accepted), std::move(failed));
}

void RemoveFriendRequest(int user, Done done, Failed failed) {
	const auto removed = [done = std::move(done), user] {
		RemovePlayer(Player().friendRequests, user);
		InvokeCallback(done);
	};
	Ask(Identified<request::FriendDecline>{{{user}}}, Done(removed), std::move(failed));
}

void AcceptAllFriendRequests(Done done, Failed failed) {
	Ask(
		request::FriendAcceptAll{},
		[done = std::move(done)](const GameJSON::UserAcceptAllFriendRequest& answer) {
			PlayerState& player = Player();
			// The answer holds the whole list of friends, so it replaces the old one, and the
			// requests are then matched against it. With requests from 5, 6 and 7 and an answer of
			// 1, 5 and 6, only 7 remains.
			player.friends = ToPlayers(DataOf(answer).players);
			// Whoever found no room goes on waiting.
			for (const RemotePlayerPtr& one : player.friends)
				RemovePlayer(player.friendRequests, one->userId);
			EventHub::friendsChanged.Raise();
			InvokeCallback(done);
		},
		std::move(failed));
}

void RemoveAllFriendRequests(Done done, Failed failed) {
	const auto removed = [done = std::move(done)] {
		Player().friendRequests.clear();
		InvokeCallback(done);
	};
	Ask(request::FriendDeclineAll{}, Done(removed), std::move(failed));
}

void RemoveFriend(int user, Done done, Failed failed) {
	const auto removed = [done = std::move(done), user] {
		RemovePlayer(Player().friends, user);
		EventHub::friendsChanged.Raise();
		InvokeCallback(done);
	};
	Ask(request::FriendRemove{user}, Done(removed), std::move(failed));
}

void GetRankingList(Lines done, Failed failed, bool quiet) {
	request::EndPoint endPoint = request::SocialRanking::endPoint;
	// Unlike in GetFriends, only the awaited flag changes here; the end point keeps its own wait
	// mode.
	endPoint.awaited = !quiet;
	Ask(
		request::SocialRanking{},
		[done = std::move(done)](const GameJSON::VantrelRankingListData& answer) {
			InvokeCallback(done, DataOf(answer));
			EventHub::rankingLoaded.Raise();
		},
		[failed = std::move(failed)](int code) {
			// The caller hears of the failure first, then the listeners, in the same order as on
			// success.
			InvokeCallback(failed, code);
			EventHub::rankingFailed.Raise();
		},
		endPoint);
}

void GetRanking(std::function<void(const GameJSON::RankingData&)> done, Failed failed) {
	Ask(
		request::Ranking{},
		[done = std::move(done)](const GameJSON::Ranking& answer) { InvokeCallback(done, DataOf(answer)); },
		std::move(failed));
}

void SendChat(int user, std::string text, Text done, Failed failed) {
	Ask(
		request::SendChat{user, std::move(text)},
		[done = std::move(done)](const GameJSON::Chat& answer) { InvokeCallback(done, DataOf(answer).text); },
		std::move(failed));
}

} // namespace GameServer
