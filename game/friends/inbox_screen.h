#pragma once

#include "game/data/requests/gifts.h"
#include "game/friends/friend_rows.h"
#include "game/ui/framework/menu_list_screen.h"

// 180003: gifts of stamina from friends.
class InboxScreen : public MenuListScreen {
public:
	bool Prepare() override;
	void OnEnter() override;
	void OnListItemSelected(MenuRow&) override {}
	void OnSideButton1() override; // to send some
	void OnSideButton2() override; // takes all

	Ref<TextLabel> left;

private:
	void ShowRows();
	Fn Redrawing();
	bool CanReceive() const; // else tells why not
	void Receive(const std::vector<int>& ids);
	Ref<GameObject> hints;
};

// 200001: what the player has earned and not fetched yet.
class RewardScreen : public MenuListScreen {
public:
	bool Prepare() override;
	void OnShown() override;
	void OnListItemSelected(MenuRow&) override {}
	void OnSideButton2() override; // takes all

private:
	void ShowRows(float position);
	void Claim(const GameJSON::RewardRecord&);
	Ref<GameObject> hints;
};

void BuildInboxScreen(GameObject& root);
void BuildRewardScreen(GameObject& root);
