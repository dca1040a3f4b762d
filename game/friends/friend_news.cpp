#include "game/friends/friend_news.h"

#include "game/core/event_hub.h"
#include "game/core/game_text.h"
#include "game/friends/friend_flow.h"
#include "game/net/game_server.h"
#include "game/ui/widgets/popup_toast.h"

#include <algorithm>

FriendNews::FriendNews()
	: changed(GameServer::RefreshNotice().Connect([this] { Compare(); })),
	  loggedIn(EventHub::loggedIn.Connect([this] { Begin(); })),
	  wanted(EventHub::friendWanted.Connect(FriendFlow::Ask)) {}

// Who has said yes meanwhile is told; what else was there when he came is on the menu's badge.
void FriendNews::Begin() {
	Compare();
	friends = 0;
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
	if (user.unreadFriends > friends) tell("news_friend");
	if (user.unreadRequests > requests) tell("news_request");
	if (user.news2 && !gifts) tell("news_gift");
	friends = user.unreadFriends;
	requests = user.unreadRequests;
	gifts = user.news2;
}

void FriendNews::Tick(float /*seconds*/) {
	if (waiting.empty() || !HeaderBanner::IsFree()) return;
	HeaderBanner::Show("badge_person", GameText::Get(waiting.front()));
	waiting.erase(waiting.begin());
}
