#include "game/road/pause_screen.h"

#include "game/road/battle_scene.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/sound/sound_manager.h"

bool PauseScreen::Prepare() {
	BuildList({Choice("pause_go_on", "back", [] { BattleScene::CloseMenu(); }),
		Choice("pause_team", "badge_2", [] { ScreenManager::ChangeScreen(ScreenId::TeamOverview); }),
		Choice("pause_give_up", "badge_1", [] { BattleScene::CloseMenu(true); })});
	return MenuListScreen::Prepare();
}

void PauseScreen::OnBack() {
	SoundManager::Se().Play(SoundId::Back);
	BattleScene::CloseMenu();
}

void BuildPauseScreen(GameObject& root) {
	auto& screen = root.Add<PauseScreen>();
	screen.titleKey = "screen_150010";
	screen.usesHeader = screen.usesMenu = false;
}
