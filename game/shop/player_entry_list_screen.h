#pragma once

#include "game/bridge/publisher_service.h"
#include "game/ui/framework/menu_list_screen.h"

// 50010: diamonds for money. Whoever needs some says in PlayerState::returnAction where to go once they are
// bought; over a battle that is the only way out.
class PlayerEntryListScreen : public MenuListScreen {
public:
	bool Prepare() override;
	void OnShown() override;
	void OnBack() override;
	void OnListItemSelected(MenuRow&) override {}

	Ref<TextLabel> nothing; // there is no shop

private:
	static void Ask(const ShopOffer&);
	static void Buy(const ShopOffer&);
};

void BuildPlayerEntryListScreen(GameObject& root);
