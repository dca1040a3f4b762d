#pragma once

#include "game/net/game_catalogue.h"
#include "game/ui/framework/menu_list_screen.h"

// 10002: the stages of the chosen area.
class FloorListScreen : public MenuListScreen {
public:
	bool Prepare() override;
	void OnShown() override;
	void OnListItemSelected(MenuRow&) override {}

private:
	StagePtr newStage; // the player has not been told of it yet
};

void BuildFloorListScreen(GameObject& root);
