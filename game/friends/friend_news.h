#pragma once

#include "game/core/manager_root.h"
#include "platform/signal.h"

// Tells the player at once when a friend, a request or a gift has come while he was about, and asks whom he
// would like to have as a friend.
class FriendNews : public Manager<FriendNews> {
public:
	FriendNews();

private:
	void Compare();

	int friends = 0, requests = 0;
	bool gifts = false;
	bool isKnown = false; // what was there when he came is on the menu's badge
	const Connection changed, loggedIn, wanted;
};
