#pragma once

#include "game/core/manager_root.h"
#include "platform/signal.h"

// Tells the player at once when a friend, a request or a gift has come while he was about, and asks whom he
// would like to have as a friend.
class FriendNews : public Manager<FriendNews> {
public:
	FriendNews();
	bool NeedsTick() const override { return true; }
	void Tick(float seconds) override;

private:
	void Begin(), Compare();

	int friends = 0, requests = 0;
	bool gifts = false, isAsking = false; // who the new friend is
	std::vector<const char*> waiting;     // until he can read them
	const Connection changed, loggedIn, wanted;
};
