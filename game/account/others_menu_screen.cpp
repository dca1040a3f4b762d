/*
 * Fills the menu with rows from a catalogue and gives them their actions. Prepare collects the
 * actions by the key of their entry, lets MakeRows join both, and hands the rows over before the
 * base class prepares the list. Refresh ends in one of two ways: a notice that leads back to this
 * menu, or a dialog about the refusal.
 */
#include "game/account/others_menu_screen.h"

#include "engine/engine.h"
#include "game/bridge/system_information.h"
#include "game/core/game_constants.h"
#include "game/core/game_text.h"
#include "game/net/account.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/requests.h"
#include "game/ui/scenery.h"
#include "game/ui/web_window.h"
#include "game/ui/widgets/menu_catalogue.h"

#include <array>

bool OthersMenuScreen::Prepare() {
	MenuCatalogue::Details details{{"more_refresh", {Refresh}},
		{"more_quit", {[] { DialogBuilder::Show(DialogPresets::LeaveConfirm()); }}}};
	const std::array pages{"more_web_1", "more_web_2"}; // if the server names them
	for (int i = 0; i < int(pages.size()); ++i) {
		const std::string page = GameConstants::WebPage(i + 1);
		// An empty address adds no action for its key. Counting starts at 0 here and at 1 in
		// GameConstants, so i = 0 pairs more_web_1 with page 1. The lambda copies the address,
		// because page ends with this pass of the loop.
		if (!page.empty()) details[pages[i]] = {[page] { OpenWebPage({.url = page}); }};
	}
#ifndef NDEBUG
	details["more_effects"] = {[] { Engine::Get().LoadScene("effects"); }};
	details["more_device"] = {[] {
		DialogBuilder::Show({GameText::Get("more_device"), Native::SystemInformation::GetDeviceInfo()});
	}};
#endif
	BuildListInPlace(MenuCatalogue::MakeRows(MenuCatalogue::more, details));
	return MenuListScreen::Prepare();
}

void OthersMenuScreen::Refresh() {
	const auto show = [] { DialogPresets::ShowNoticeThenScreen("more_refreshed", ScreenId::OthersMenu); };
	GameServer::ShowWaiting(); // at once: nothing else may be touched
	SendAwaited(GameServer::ReloginThenRefresh, show,
		[](int code) { TellRefusal(code, "more_refresh_refused", {}); });
}

void BuildOthersMenuScreen(GameObject& root) {
	auto& screen = root.Add<OthersMenuScreen>();
	screen.titleKey = "screen_30001";
	screen.backScreen = ScreenId::AreaMap;
	screen.rowPrefab = "row/tile";
	screen.columns = 3;
	screen.SetListRect(15, 190, 625, 648);
	AddBackground(root, 5);
}
