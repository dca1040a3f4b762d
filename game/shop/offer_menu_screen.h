#pragma once

#include "game/data/answers.h"
#include "game/ui/framework/menu_list_screen.h"

// 50011: lucky draws, one card or ten for diamonds, what is special now, and the way to the machine.
class OfferMenuScreen : public MenuListScreen {
public:
	bool Prepare() override;
	void OnShown() override;
	void OnListItemSelected(MenuRow&) override {}

	Ref<GameObject> panel; // below the list

private:
	void ShowRarest(float top);
	static RowPointer ElementRow(const GameJSON::DrawOffer&);
};

void BuildOfferMenuScreen(GameObject& root);
