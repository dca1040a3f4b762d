#include "game/account/about_screen.h"

#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/game_main.h"
#include "game/ui/monster_picture.h"
#include "game/ui/scenery.h"
#include "game/ui/server_message.h"
#include "game/ui/widgets/offer_row.h"

bool AboutScreen::Prepare() {
	const auto tellVersion = [] {
		DialogBuilder::Show(DialogPresets::Notice("about_game", {}, {{"version", GameMain::VersionText()}}));
	};
	BuildListInPlace({MakeOffer("about_this", "about", tellVersion),
		MakeOffer("about_server", "news", [] { ServerMessage::Show(ServerMessage::About); })});
	return MenuListScreen::Prepare();
}

void BuildAboutScreen(GameObject& root) {
	auto& screen = root.Add<AboutScreen>();
	screen.titleKey = "screen_30015";
	screen.backScreen = ScreenId::OthersMenu;
	screen.rowPrefab = "row/offer";
	screen.SetListRect(15, 190, 625, 640);
	AddBackground(root, 5);
	AddTeam(root, 480, 800);
}
