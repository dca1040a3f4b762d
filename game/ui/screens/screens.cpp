/*
 * Connects screen ids and prefab names with the functions that build them, so that other code can
 * ask for a screen or part without including its header. The builders are only handed over here,
 * not called. It also gives the card icons their way to show details.
 */
#include "game/ui/screens/screens.h"

#include "engine/prefab.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/screens/area_map_screen.h"
#include "game/ui/screens/card_box_full_screen.h"
#include "game/ui/screens/card_select_screen.h"
#include "game/ui/screens/floor_list_screen.h"
#include "game/ui/screens/floor_result_screen.h"
#include "game/ui/screens/floor_select_screen.h"
#include "game/ui/screens/item_revealer.h"
#include "game/ui/screens/pause_screen.h"
#include "game/ui/screens/road_rows.h"
#include "game/ui/screens/support_select_screen.h"
#include "game/ui/screens/team_confirm_screen.h"
#include "game/ui/screens/title_art.h"
#include "game/ui/screens/title_login_screen.h"

// Has to run before one of these screens or prefabs is asked for. A new screen needs its id and
// builder added here.
void RegisterScreens() {
	ScreenManager::Register(ScreenId::TitleLogin, BuildTitleLoginScreen);
	ScreenManager::Register(ScreenId::AreaMap, BuildAreaMapScreen);
	ScreenManager::Register(ScreenId::FloorList, BuildFloorListScreen);
	ScreenManager::Register(ScreenId::FloorSelect, BuildFloorSelectScreen);
	ScreenManager::Register(ScreenId::SupportSelect, BuildSupportSelectScreen);
	ScreenManager::Register(ScreenId::TeamConfirm, BuildTeamConfirmScreen);
	ScreenManager::Register(ScreenId::FloorResult, BuildFloorResultScreen);
	ScreenManager::Register(ScreenId::Pause, BuildPauseScreen);
	ScreenManager::Register(ScreenId::TeamOverview, BuildTeamOverviewScreen);
	ScreenManager::Register(ScreenId::CardSelect, BuildCardSelectScreen);
	ScreenManager::Register(ScreenId::CardBoxFull, BuildCardBoxFullScreen);

	// These strings are the keys for looking the prefabs up, so a renamed one must be changed
	// where it is used as well.
	Prefab::Register("title/art", BuildTitleArt);
	Prefab::Register("result/pop", BuildPopEffect);
	Prefab::Register("result/panel", BuildFloorResultPanel);
	Prefab::Register("result/drops", BuildFloorDropPanel);
	Prefab::Register("ui/reveal", BuildItemReveal);
	RegisterRoadRows();
	// A hook shared by all icons: CardIcon needn't know ItemRevealer, and a later assignment would
	// replace this one for every icon.
	CardIcon::showDetails = [](CardIcon& icon) { ItemRevealer::ShowAt(icon.GetCard(), icon.Object()); };
}
