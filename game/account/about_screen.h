#pragma once

#include "game/ui/framework/menu_list_screen.h"

// 30015: what this game is, and what its server says of itself.
class AboutScreen : public MenuListScreen {
public:
	bool Prepare() override;
	void OnListItemSelected(MenuRow&) override {}

private:
	static void AskMeasuring(); // whether the makers may learn how the game is used
};

void BuildAboutScreen(GameObject& root);
