/*
 * Declares a menu-list screen whose rows do nothing when chosen, since OnListItemSelected is
 * empty.
 */
#pragma once

#include "game/ui/framework/menu_list_screen.h"

// 150010: the menu over a battle.
class PauseScreen : public MenuListScreen {
public:
	bool Prepare() override;
	void OnBack() override;
	void OnListItemSelected(MenuRow&) override {}
};

void BuildPauseScreen(GameObject& root);
