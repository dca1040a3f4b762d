/*
 * Builds the game's services, joins signals of the publisher, the web view and the server to the
 * code that handles them, registers prefabs, screens and the main scene, and then loads the first
 * scene.
 */
#include "game/game.h"

#include "engine/engine.h"
#include "game/account/account_screens.h"
#include "game/account/head_image_view.h"
#include "game/battle/views/battle_prefabs.h"
#include "game/cards/cards_screens.h"
#include "game/friends/friends_screens.h"
#include "game/lessons/lessons_screens.h"
#include "game/net/client_report.h"
#include "game/news/news_screens.h"
#include "game/road/road_screens.h"
#include "game/shop/diamond_purchase.h"
#include "game/shop/shop_screens.h"
#include "game/ui/game_main.h"
#include "game/ui/ui_parts.h"
#include "game/ui/web_window.h"

namespace {

void BuildMain() {
	Prefab("ui/interface").Spawn();
	GameObject::Create("game").Add<GameMain>();
	Prefab("lessons/guide").Spawn();
}

} // namespace

// Members are built in the order of the header, not of this list: windows, which isn't named here,
// is ready before services and downloads take it. As the handler of reports captures `this`, the
// object must stay where it was built. On a platform without web, webPages is an empty connection.
Game::Game(Engine& engine)
	: frames(engine), publisher(engine.platform), receivers(engine), services(engine.platform, windows),
	  downloads(engine.platform, windows), headImages(publisher.headImageScreen.Connect(HeadImageView::Show)),
	  webPages(engine.platform.web ? engine.platform.web->shown.Connect(WebWindow::Show) : Connection()),
	  lateDiamonds(publisher.purchaseDeliveredLate.Connect(DiamondPurchase::TellOfLateOnes)),
	  refusedDiamonds(publisher.purchaseRefusedLate.Connect(DiamondPurchase::TellOfRefusal)),
	  reports(GameServer::ReportHandler().Connect(
		  [this](const std::string& name, const std::string& text) { publisher.ReportEvent(name, text); })),
	  arrivedReports(GameServer::SignalHandler().Connect(Watchdog::Clear)) { // the next one begins there
	RegisterUiPrefabs();
	RegisterRoadScreens();
	RegisterCardsScreens();
	RegisterFriendsScreens();
	RegisterShopScreens();
	RegisterAccountScreens();
	RegisterLessonsScreens();
	RegisterNewsScreens();
	RegisterBattlePrefabs();
	Scene::Register("main", BuildMain);
	// Comes last, so that what is registered above can be found from the first scene on.
	engine.LoadScene("boot");
}
