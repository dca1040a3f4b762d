#pragma once

#include "engine/engine.h"
#include "game/ui/framework/menu_list_screen.h"
#include "platform/platform.h"

#include <filesystem>

// 30016: the player's pictures on this device. From the one that he chooses he cuts his picture at ZQ.
class PicturesScreen : public MenuListScreen {
public:
	bool Prepare() override;
	void OnListItemSelected(MenuRow&) override {}

private:
	void TellWhereTheyBelong();
	static void Choose(const std::filesystem::path& file);

	Queue thumbnails{Engine::Get().platform.workers, 1}; // large pictures take much memory: one at a time
};

void BuildPicturesScreen(GameObject& root);
