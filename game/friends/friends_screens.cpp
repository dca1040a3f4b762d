/*
 * Ties the friends part of the game together at start-up: it registers the shared person row,
 * gives ScreenManager a build function for each screen id, and brings the managers to life. A new
 * screen of this part needs its line here to be found by its id.
 */
#include "game/friends/friends_screens.h"

#include "game/friends/friend_list_screen.h"
#include "game/friends/friend_news.h"
#include "game/friends/heartbeat_manager.h"
#include "game/friends/inbox_manager.h"
#include "game/friends/inbox_screen.h"
#include "game/friends/local_data_store.h"
#include "game/friends/other_menu_screen.h"
#include "game/friends/player_search_screen.h"
#include "game/friends/present_screens.h"
#include "game/friends/ranking_screen.h"
#include "game/friends/timed_event_manager.h"
#include "game/ui/framework/screen_manager.h"

void RegisterFriendsScreens() {
	RegisterFriendRows();
	ScreenManager::Register(ScreenId::PlayerSearch, BuildPlayerSearchScreen);
	ScreenManager::Register(ScreenId::FriendList, BuildFriendListScreen);
	ScreenManager::Register(ScreenId::FriendsOf, BuildFriendsOfScreen);
	ScreenManager::Register(ScreenId::FriendRequests, BuildFriendRequestListScreen);
	ScreenManager::Register(ScreenId::OtherMenu, BuildOtherMenuScreen);
	ScreenManager::Register(ScreenId::FriendMenu, BuildFriendMenuScreen);
	ScreenManager::Register(ScreenId::Ranking, BuildRankingScreen);
	ScreenManager::Register(ScreenId::Inbox, BuildInboxScreen);
	ScreenManager::Register(ScreenId::Rewards, BuildRewardScreen);
	ScreenManager::Register(ScreenId::PresentChoice, BuildThreeOptionScreen);
	ScreenManager::Register(ScreenId::Presents, BuildEntryConfirmScreen);

	// They listen from the start.
	LocalDataStore::Instance();
	// The results are dropped on purpose. InboxManager, HeartbeatManager and FriendNews connect to
	// the login event in their constructors, so they must exist before the first login.
	RankingManager::Instance();
	InboxManager::Instance();
	HeartbeatManager::Instance();
	TimedEventManager::Instance();
	FriendNews::Instance();
}
