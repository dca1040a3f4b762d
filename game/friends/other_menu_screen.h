#pragma once

#include "game/friends/friend_rows.h"
#include "game/ui/framework/menu_list_screen.h"

// A menu whose rows say what is behind them: the text `key` and its line `key_about`.
class ChoiceListScreen : public MenuListScreen {
public:
	void OnListItemSelected(MenuRow&) override {}

protected:
	static std::shared_ptr<ChoiceRecord> Way(std::string_view key, const char* icon, Fn onTap);
};

// 130005: everything that has to do with others, and what is new there.
class OtherMenuScreen : public ChoiceListScreen {
public:
	bool Prepare() override;
};

// 210002: the player among his friends.
class FriendMenuScreen : public ChoiceListScreen {
public:
	bool Prepare() override;

private:
	void AddOwnCard(), AddFaces();
};

void BuildOtherMenuScreen(GameObject& root);
void BuildFriendMenuScreen(GameObject& root);
