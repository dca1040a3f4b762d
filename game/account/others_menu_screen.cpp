#include "game/account/others_menu_screen.h"

#include "game/net/account.h"
#include "game/net/sync_value_manager.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/requests.h"
#include "game/ui/scenery.h"
#include "game/ui/widgets/offer_row.h"

bool OthersMenuScreen::Prepare() {
	const auto to = [](int screen) { return [screen] { ScreenManager::ChangeScreen(screen); }; };
	const auto news = MakeOffer("more_news", "news", to(ScreenId::News));
	news->count = SyncValueManager::Instance().First();
	BuildListInPlace(
		{MakeOffer("more_refresh", "refresh", Refresh), MakeOffer("more_books", "book", to(ScreenId::Books)),
			MakeOffer("more_monsters", "monsters", to(ScreenId::MonsterBook)),
			MakeOffer("more_options", "options", to(ScreenId::Options)),
			MakeOffer("more_help", "help", to(ScreenId::Help)),
			MakeOffer("more_guide", "guide", to(ScreenId::Guide)),
			MakeOffer("more_about", "about", to(ScreenId::About)), news,
			MakeOffer("more_present", "calendar", to(ScreenId::PresentChoice)),
			MakeOffer("more_account", "account", to(ScreenId::LoginChoice)),
			MakeOffer("more_codes", "present", to(ScreenId::GiftCodes)),
			MakeOffer("more_quit", "quit", [] { DialogBuilder::Show(DialogPresets::LeaveConfirm()); })});
	return MenuListScreen::Prepare();
}

void OthersMenuScreen::Refresh() {
	const auto show = [] {
		DialogBuilder::Show(DialogPresets::Notice(
			"more_refreshed", [] { ScreenManager::ChangeScreen(ScreenId::OthersMenu); }));
	};
	SendThenChangeScreen(GameServer::ReloginThenRefresh, "more_refresh_refused", show);
}

void BuildOthersMenuScreen(GameObject& root) {
	auto& screen = root.Add<OthersMenuScreen>();
	screen.titleKey = "screen_30001";
	screen.backScreen = ScreenId::AreaMap;
	screen.rowPrefab = "row/tile";
	screen.columns = 3;
	screen.SetListRect(15, 190, 625, 640);
	AddBackground(root, 5);
}
