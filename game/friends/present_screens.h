#pragma once

#include "game/data/requests/gifts.h"
#include "game/ui/framework/menu_list_screen.h"
#include "game/ui/framework/screen_manager.h"

// 130006: what the daily present is to be, one of three things.
class ThreeOptionScreen : public MenuListScreen {
public:
	bool Prepare() override;
	void OnListItemSelected(MenuRow&) override {}

private:
	static void Ask(int option);
	static void Choose(int option);
};

// 130008: the presents that wait. Each is fetched after a question.
class EntryConfirmScreen : public MenuListScreen {
public:
	bool Prepare() override;
	void OnSideButton2() override { ScreenManager::ChangeScreen(ScreenId::PresentChoice); }
	void OnListItemSelected(MenuRow&) override {}

private:
	void ShowEntries();
	void Ask(const GameJSON::RewardRecord&);
	void Fetch(const GameJSON::RewardRecord&);

	Ref<GameObject> rest; // fills the place below the list
};

void BuildThreeOptionScreen(GameObject& root);
void BuildEntryConfirmScreen(GameObject& root);
