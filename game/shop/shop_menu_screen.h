#pragma once

#include "game/ui/framework/menu_list_screen.h"

// 50000: all that diamonds buy, and where they come from.
class ShopMenuScreen : public MenuListScreen {
public:
	bool Prepare() override;
	void OnShown() override;
	void OnListItemSelected(MenuRow&) override {}

private:
	static void AskStamina();
	static void AskPlaces();
};

void BuildShopMenuScreen(GameObject& root);
