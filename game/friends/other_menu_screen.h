#pragma once

#include "game/ui/framework/menu_list_screen.h"

// 130005: everything that has to do with others, and what is new there.
class OtherMenuScreen : public MenuListScreen {
public:
	bool Prepare() override;
	void OnShown() override;
	void OnListItemSelected(MenuRow&) override {}

private:
	void ShowRows();

	std::string rewards; // those that are new
};

// 210002: the player among his friends.
class FriendMenuScreen : public MenuListScreen {
public:
	bool Prepare() override;
	void OnListItemSelected(MenuRow&) override {}

private:
	void AddOwnCard(), AddFaces();

	Ref<GameObject> faces;
};

void BuildOtherMenuScreen(GameObject& root);
void BuildFriendMenuScreen(GameObject& root);
