/*
 * Fills a menu list with what the game and its server say of themselves, and offers a choice about
 * measuring where the publisher service can measure. BuildAboutScreen sets the screen up, Prepare
 * builds the rows each time it is called, and each row's action opens its own message or dialog.
 */
#include "game/account/about_screen.h"

#include "engine/engine.h"
#include "game/bridge/page_view_tracker.h"
#include "game/bridge/publisher_service.h"
#include "game/core/game_constants.h"
#include "game/core/game_text.h"
#include "game/net/game_server.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/game_main.h"
#include "game/ui/monster_picture.h"
#include "game/ui/scenery.h"
#include "game/ui/server_message.h"
#include "game/ui/widgets/menu_catalogue.h"
#include "platform/platform.h"

static std::string About() {
	const auto& profile = GameServer::Player().profile;
	// Both must hold: without a current player the guest's name is shown, even if a profile is
	// there.
	const bool isKnown = profile && GameServer::HasPlayer();
	std::string text = GameMain::VersionText() + '\n' +
					   GameText::Format("about_build", {{"build", GameConstants::BuildNumber()},
														   {"variant", GameConstants::BuildVariant()}});
	if (GameConstants::HasServerText()) text += '\n' + GameConstants::ServerText();
	return text + "\n\n" +
		   GameText::Format(
			   "about_player", {{"name", isKnown ? profile->user.name : GameConstants::GuestName()}});
}

bool AboutScreen::Prepare() {
	const auto tellVersion = [] {
		// About is called when the row is pressed, so the text shows the player of that moment.
		DialogBuilder::Show(DialogPresets::Notice("about_game", {},
			{{"name", Engine::Get().platform.application.Info("CFBundleDisplayName")},
				{"version", About()}}));
	};
	MenuCatalogue::Details details{
		{"about_this", {tellVersion}}, {"about_server", {[] { ServerMessage::Show(ServerMessage::About); }}}};
	// Has to be entered before MakeRows is given the details.
	if (PublisherService::Instance().CanMeasure()) details["about_measuring"] = {AskMeasuring};
	BuildListInPlace(MenuCatalogue::MakeRows(MenuCatalogue::about, details));
	return MenuListScreen::Prepare();
}

// The golden button is what holds today.
void AboutScreen::AskMeasuring() {
	const auto choose = [](bool on) {
		// Holds on by value, because choose has long returned when a button is pressed.
		return [on] {
			PublisherService::Instance().SetMeasuring(on);
			PageViewTracker& pages = PageViewTracker::Instance();
			if (!on) ManagerRoot::Instance().Unregister(pages); // with what it has yet to send
		};
	};
	const bool isOn = PublisherService::Instance().IsMeasuring();
	// Both presets get the same two answers in the same order, yes first; only the look of the
	// question depends on the present setting.
	const auto ask = isOn ? DialogPresets::Confirm : DialogPresets::Warning;
	DialogBuilder::Show(ask("about_measuring", choose(true), choose(false), {}));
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
