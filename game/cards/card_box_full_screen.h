#pragma once

#include "game/ui/framework/menu_list_screen.h"

// 170001: the player holds more cards than his box has room for. Here he finds all that helps.
class CardBoxFullScreen : public MenuListScreen {
public:
	Ref<TextLabel> count; // of the cards

	bool Prepare() override;
	void OnBack() override;
	void OnListItemSelected(MenuRow&) override {}
};

void BuildCardBoxFullScreen(GameObject& root);
