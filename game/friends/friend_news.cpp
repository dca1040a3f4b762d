/*
 * Turns rises in the counters of the player's profile into banners. A refresh from the server runs
 * Compare, which sets new counters against remembered ones and queues what has risen; Tick shows
 * the queue one by one as the banner comes free. News of a friend waits for the friend list first,
 * so that it can name him.
 */
#include "game/friends/friend_news.h"

#include "engine/engine.h"
#include "game/core/event_hub.h"
#include "game/core/game_text.h"
#include "game/core/stored.h"
#include "game/friends/friend_flow.h"
#include "game/net/friends.h"
#include "game/net/game_server.h"
#include "game/ui/widgets/popup_toast.h"
#include "platform/platform.h"

#include <algorithm>
#include <fmt/format.h>

static constexpr const char* newFriend = "news_friend";

// New friends he has heard of, whichever way he logs in.
static Stored<int> Told() {
	return {Engine::Get().platform.preferences, fmt::format("told_friends {}", GameServer::UserId())};
}

// By name, if there is only one that he hasn't seen.
static std::string TellOfFriends() {
	const auto isNew = [](const RemotePlayerPtr& one) { return one->record.isNew; };
	const auto& friends = GameServer::Player().friends;
	if (std::ranges::count_if(friends, isNew) != 1) return GameText::Get(newFriend);
	const RemotePlayerPtr& one = *std::ranges::find_if(friends, isNew);
	return GameText::Format("news_friend_named", {{"name", one->name}});
}

FriendNews::FriendNews()
	: changed(GameServer::RefreshNotice().Connect([this] { Compare(); })),
	  loggedIn(EventHub::loggedIn.Connect([this] { Begin(); })),
	  wanted(EventHub::friendWanted.Connect(FriendFlow::Ask)) {}

// Who has said yes meanwhile is told; what else was there when he came is on the menu's badge.
void FriendNews::Begin() {
	// Brings the counters up to date; what it queues is thrown away. With friends then set back to
	// the number already told, the second Compare finds new friends alone: told 1, now 3, gives
	// one entry.
	Compare();
	friends = Told().Get();
	waiting.clear();
	Compare();
}

void FriendNews::Compare() {
	const auto& profile = GameServer::Player().profile;
	if (!profile) return;
	const GameJSON::UserRecord& user = profile->user;
	const auto tell = [this](const char* news) {
		if (!std::ranges::count(waiting, news)) waiting.push_back(news);
	};
	if (user.unreadFriends > friends) tell(newFriend);
	if (user.unreadRequests > requests) tell("news_request");
	if (user.news2 && !gifts) tell("news_gift");
	friends = user.unreadFriends;
	// Follows the count down, or a later rise would be missed at login: after 3 told and 0 left, 1
	// must count as new.
	if (friends < Told().Get()) Told().Set(friends);
	requests = user.unreadRequests;
	gifts = user.news2;
}

void FriendNews::Tick(float /*seconds*/) {
	if (waiting.empty() || isAsking || !HeaderBanner::IsFree()) return;
	const std::string_view news = waiting.front();
	waiting.erase(waiting.begin());
	if (news != newFriend) {
		HeaderBanner::Show("badge_person", GameText::Get(news));
		return;
	}
	Told().Set(friends);
	isAsking = true;
	// Takes success and failure alike, since isAsking has to be cleared either way or Tick would
	// stay silent.
	const auto tell = [](auto...) {
		Instance().isAsking = false;
		HeaderBanner::Show("badge_person", TellOfFriends());
	};
	GameServer::GetFriends(tell, tell, true);
}
