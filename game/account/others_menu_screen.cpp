#include "game/account/others_menu_screen.h"

#include "engine/engine.h"
#include "game/bridge/system_information.h"
#include "game/core/game_constants.h"
#include "game/core/game_text.h"
#include "game/net/account.h"
#include "game/net/sync_value_manager.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/requests.h"
#include "game/ui/scenery.h"
#include "game/ui/widgets/offer_row.h"
#include "platform/platform.h"

#include <fmt/format.h>

// Those that the server names, and what developers need.
static void AddPages(std::vector<RowPointer>& rows) {
	for (const int number : {1, 2}) {
		const std::string page = GameConstants::WebPage(number);
		const auto open = [page] { Engine::Get().platform.urls.Open(page); };
		if (!page.empty()) rows.push_back(MakeOffer(fmt::format("more_web_{}", number), "news", open));
	}
#ifndef NDEBUG
	const auto tellDevice = [] {
		DialogBuilder::Show({GameText::Get("more_device"), Native::SystemInformation::GetDeviceInfo()});
	};
	rows.push_back(MakeOffer("more_effects", "draw", [] { Engine::Get().LoadScene("effects"); }));
	rows.push_back(MakeOffer("more_device", "about", tellDevice));
#endif
}

bool OthersMenuScreen::Prepare() {
	const auto to = [](int screen) { return [screen] { ScreenManager::ChangeScreen(screen); }; };
	const auto news = MakeOffer("more_news", "news", to(ScreenId::News));
	news->count = SyncValueManager::Instance().First();
	std::vector<RowPointer> rows{MakeOffer("more_refresh", "refresh", Refresh),
		MakeOffer("more_books", "book", to(ScreenId::Books)),
		MakeOffer("more_monsters", "monsters", to(ScreenId::MonsterBook)),
		MakeOffer("more_options", "options", to(ScreenId::Options)),
		MakeOffer("more_help", "help", to(ScreenId::Help)),
		MakeOffer("more_guide", "guide", to(ScreenId::Guide)),
		MakeOffer("more_about", "about", to(ScreenId::About)), news,
		MakeOffer("more_present", "calendar", to(ScreenId::PresentChoice)),
		MakeOffer("more_account", "account", to(ScreenId::LoginChoice)),
		MakeOffer("more_codes", "present", to(ScreenId::GiftCodes)),
		MakeOffer("more_quit", "quit", [] { DialogBuilder::Show(DialogPresets::LeaveConfirm()); })};
	AddPages(rows);
	BuildListInPlace(std::move(rows));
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
