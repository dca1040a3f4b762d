/*
 * Connects the screens, prefabs and scenes between the title and a battle with the functions that
 * build them. RegisterRoadScreens hands these functions over under an id or a name, so other code
 * can open a screen or scene without knowing its builder. BuildBattle, registered as a scene, puts
 * together the battle's view, its rules and its helpers.
 */
#include "game/road/road_screens.h"

#include "engine/engine.h"
#include "game/battle/views/battle_screen.h"
#include "game/road/area_carousel_screen.h"
#include "game/road/area_map_screen.h"
#include "game/road/boot.h"
#include "game/road/floor_list_screen.h"
#include "game/road/floor_result_screen.h"
#include "game/road/floor_select_screen.h"
#include "game/road/floor_voice.h"
#include "game/road/pause_screen.h"
#include "game/road/road_rows.h"
#include "game/road/support_select_screen.h"
#include "game/road/team_confirm_screen.h"
#include "game/road/title_art.h"
#include "game/road/title_login_screen.h"
#include "game/road/trial_battle.h"
#include "game/ui/framework/screen_manager.h"

// The battle hangs below its view and so ends before it.
static void BuildBattle() {
	// Two objects are called "battle": this outer one has its own time, and the one below the view
	// carries BattleScene.
	GameObject& all = GameObject::Create("battle");
	all.OwnTime(); // which its menu holds, and slow motion slows
	auto& view = Prefab("battle/view").Spawn<BattleScreen>(all);
	auto& battle = GameObject::Create("battle", view.Object()).Add<BattleScene>();
	battle.view = view;
	battle.tutorial = Prefab("battle/tutorial").Spawn<BattleTutorial>(view.Object());
	// The tutorial is known in two places: the battle holds it directly, and the view holds it
	// among its parts, followed by the floor voice.
	view.parts.push_back(battle.tutorial);
	view.parts.push_back(GameObject::Create("floor voice", view.Object()).Add<FloorVoice>());
}

void RegisterRoadScreens() {
	ScreenManager::Register(ScreenId::TitleLogin, BuildTitleLoginScreen);
	ScreenManager::Register(ScreenId::AreaMap, BuildAreaMapScreen);
	ScreenManager::Register(ScreenId::AreaCarousel, BuildAreaCarouselScreen);
	ScreenManager::Register(ScreenId::FloorList, BuildFloorListScreen);
	ScreenManager::Register(ScreenId::FloorSelect, BuildFloorSelectScreen);
	ScreenManager::Register(ScreenId::SupportSelect, BuildSupportSelectScreen);
	ScreenManager::Register(ScreenId::TeamConfirm, BuildTeamConfirmScreen);
	ScreenManager::Register(ScreenId::FloorResult, BuildFloorResultScreen);
	ScreenManager::Register(ScreenId::Pause, BuildPauseScreen);

	RegisterTitleArt();
	Prefab::Register("result/panel", BuildFloorResultPanel);
	Prefab::Register("result/drops", BuildFloorDropPanel);
	// The list screens name their rows by prefab, such as "row/helper", so these must be
	// registered before such a list is built.
	RegisterRoadRows();

	Scene::Register("boot", [] { GameObject::Create("boot").Add<Boot>(); });
	Scene::Register("battle", BuildBattle);
	// TrialFloor is called inside the lambda, so the floor is made when the scene opens and not at
	// registration.
	Scene::Register("trial", [] { TrialBattle::Open(TrialFloor()); });
}
