#pragma once

#include "game/ui/framework/menu_list_screen.h"

// 30001: everything that is no part of the play itself.
class OthersMenuScreen : public MenuListScreen {
public:
	bool Prepare() override;
	void OnListItemSelected(MenuRow&) override {}

private:
	static void Refresh();
};

void BuildOthersMenuScreen(GameObject& root);
