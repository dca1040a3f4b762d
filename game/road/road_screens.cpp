#include "game/road/road_screens.h"

#include "engine/prefab.h"
#include "game/cards/card_box_full_screen.h"
#include "game/cards/card_select_screen.h"
#include "game/road/area_map_screen.h"
#include "game/road/floor_list_screen.h"
#include "game/road/floor_result_screen.h"
#include "game/road/floor_select_screen.h"
#include "game/road/pause_screen.h"
#include "game/road/road_rows.h"
#include "game/road/support_select_screen.h"
#include "game/road/team_confirm_screen.h"
#include "game/road/title_art.h"
#include "game/road/title_login_screen.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/widgets/item_revealer.h"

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

	Prefab::Register("title/art", BuildTitleArt);
	Prefab::Register("result/pop", BuildPopEffect);
	Prefab::Register("result/panel", BuildFloorResultPanel);
	Prefab::Register("result/drops", BuildFloorDropPanel);
	Prefab::Register("ui/reveal", BuildItemReveal);
	RegisterRoadRows();
	CardIcon::showDetails = [](CardIcon& icon) { ItemRevealer::ShowAt(icon.GetCard(), icon.Object()); };
}
