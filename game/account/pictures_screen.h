#pragma once

#include "game/ui/framework/menu_list_screen.h"

#include <filesystem>

// 30016: the player's pictures on this device. From the one that he chooses he cuts his picture at ZQ.
class PicturesScreen : public MenuListScreen {
public:
	Ref<TextLabel> nothing;

	bool Prepare() override;
	void OnListItemSelected(MenuRow&) override {}

private:
	static void Choose(const std::filesystem::path& file);
};

void BuildPicturesScreen(GameObject& root);
