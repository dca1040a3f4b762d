#include "game/friends/friend_news.h"

#include "game/core/event_hub.h"
#include "game/core/game_text.h"
#include "game/friends/friend_flow.h"
#include "game/net/game_server.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/widgets/popup_toast.h"

FriendNews::FriendNews()
	: changed(GameServer::RefreshNotice().Connect([this] { Compare(); })),
	  loggedIn(EventHub::loggedIn.Connect([this] {
		  isKnown = false;
		  Compare();
	  })),
	  wanted(EventHub::friendWanted.Connect(FriendFlow::Ask)) {}

void FriendNews::Compare() {
	const auto& profile = GameServer::Player().profile;
	if (!profile) return;
	const GameJSON::UserRecord& user = profile->user;
	const char* news = nullptr;
	if (user.news2 && !gifts) news = "news_gift";
	if (user.unreadRequests > requests) news = "news_request";
	if (user.unreadFriends > friends) news = "news_friend";
	friends = user.unreadFriends;
	requests = user.unreadRequests;
	gifts = user.news2;
	const bool isSeen = std::exchange(isKnown, true) && UiCamera::IsHeaderShown();
	if (news && isSeen) HeaderBanner::Show("badge_person", GameText::Get(news));
}
