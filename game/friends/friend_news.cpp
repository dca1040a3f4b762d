#include "game/friends/friend_news.h"

#include "engine/engine.h"
#include "game/core/event_hub.h"
#include "game/core/game_text.h"
#include "game/core/stored.h"
#include "game/friends/friend_flow.h"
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

FriendNews::FriendNews()
	: changed(GameServer::RefreshNotice().Connect([this] { Compare(); })),
	  loggedIn(EventHub::loggedIn.Connect([this] { Begin(); })),
	  wanted(EventHub::friendWanted.Connect(FriendFlow::Ask)) {}

// Who has said yes meanwhile is told; what else was there when he came is on the menu's badge.
void FriendNews::Begin() {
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
	if (friends < Told().Get()) Told().Set(friends);
	requests = user.unreadRequests;
	gifts = user.news2;
}

void FriendNews::Tick(float /*seconds*/) {
	if (waiting.empty() || !HeaderBanner::IsFree()) return;
	HeaderBanner::Show("badge_person", GameText::Get(waiting.front()));
	if (waiting.front() == std::string_view(newFriend)) Told().Set(friends);
	waiting.erase(waiting.begin());
}
