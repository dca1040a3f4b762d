#pragma once

#include "game/core/sort_key.h"
#include "game/net/player_records.h"
#include "game/ui/framework/menu_list_screen.h"

// 10004: who comes along to the chosen floor.
class SupportSelectScreen : public MenuListScreen {
public:
	static void Open(); // asks the server first who is free
	bool Prepare() override;
	void OnListItemSelected(MenuRow&) override;

private:
	void ShowList(SortKey order);
	void ShowFloor();
	void ChooseOrder();
	static void TakeAlong(RemotePlayerPtr); // null: nobody

	Ref<GameObject> floorView;
};

void BuildSupportSelectScreen(GameObject& root);
