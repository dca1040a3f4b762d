#pragma once

#include "game/ui/framework/menu_list_screen.h"

// 30015: what this game is, and what its server says of itself.
class AboutScreen : public MenuListScreen {
public:
	bool Prepare() override;
	void OnListItemSelected(MenuRow&) override {}
};

void BuildAboutScreen(GameObject& root);
