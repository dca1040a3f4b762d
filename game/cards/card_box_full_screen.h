#pragma once

#include "game/ui/framework/menu_list_screen.h"

// 170001: the player holds more cards than his box has room for. Here he finds all that helps.
class CardBoxFullScreen : public MenuListScreen {
public:
	// Leads there if he does, and back to `screen` when he is done. False: all is well.
	static bool SendIfNeeded(int screen, bool tellsWhy = true);
	static void GoOn(); // the box has changed: back to where he wanted to be, if it has room now

	bool Prepare() override;
	void OnBack() override;
	void OnListItemSelected(MenuRow&) override {}

private:
	void Enlarge();
};

void BuildCardBoxFullScreen(GameObject& root);
