#include "game/ui/screens/screens.h"

#include "engine/prefab.h"
#include "game/ui/screens/area_map_screen.h"
#include "game/ui/screens/card_box_full_screen.h"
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

void RegisterScreens() {
	Prefab::Register("screen/5001", BuildTitleLoginScreen);
	Prefab::Register("screen/10001", BuildAreaMapScreen);
	Prefab::Register("screen/10002", BuildFloorListScreen);
	Prefab::Register("screen/10003", BuildFloorSelectScreen);
	Prefab::Register("screen/10004", BuildSupportSelectScreen);
	Prefab::Register("screen/10005", BuildTeamConfirmScreen);
	Prefab::Register("screen/10007", BuildFloorResultScreen);
	Prefab::Register("screen/150010", BuildPauseScreen);
	Prefab::Register("screen/150011", BuildTeamOverviewScreen);
	Prefab::Register("screen/170001", BuildCardBoxFullScreen);

	Prefab::Register("title/art", BuildTitleArt);
	Prefab::Register("result/pop", BuildPopEffect);
	Prefab::Register("result/panel", BuildFloorResultPanel);
	Prefab::Register("result/drops", BuildFloorDropPanel);
	Prefab::Register("ui/reveal", BuildItemReveal);
	RegisterRoadRows();
	CardIcon::showDetails = [](CardIcon& icon) { ItemRevealer::ShowCard(icon.GetCard(), icon.Object()); };
}
