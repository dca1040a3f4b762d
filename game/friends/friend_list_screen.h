#pragma once

#include "game/friends/friend_rows.h"
#include "game/ui/framework/menu_list_screen.h"

// A list of players; a touch tells what can be done with one.
class PlayerListScreen : public MenuListScreen {
public:
	void OnEnter() override;
	void OnListItemSelected(MenuRow&) override;

protected:
	void ShowPlayers(const std::vector<RemotePlayerPtr>&, std::string_view hints);
	virtual void Choose(const RemotePlayerPtr&);

	std::vector<RemotePlayerPtr> players;

private:
	void ShowRows();
};

// 130002: the player's friends.
class FriendListScreen : public PlayerListScreen {
public:
	bool Prepare() override;
	void OnSideButton2() override;
};

// 210001: the friends of one of them.
class FriendsOfScreen : public PlayerListScreen {
public:
	bool Prepare() override;
};

// 130004: who would like to be his friend.
class FriendRequestListScreen : public PlayerListScreen {
public:
	bool Prepare() override;
	void OnShown() override;

protected:
	void Choose(const RemotePlayerPtr&) override;

private:
	void ChooseForAll();
	static void Accept(const RemotePlayerPtr&), Decline(const RemotePlayerPtr&);
};

void BuildFriendListScreen(GameObject& root);
void BuildFriendsOfScreen(GameObject& root);
void BuildFriendRequestListScreen(GameObject& root);
