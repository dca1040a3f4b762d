#include "game/cards/card_box_full_screen.h"

#include "game/cards/card_work.h"
#include "game/core/game_text.h"
#include "game/net/shop.h"
#include "game/ui/card_box.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/game_main.h"
#include "game/ui/requests.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"

bool CardBoxFullScreen::Prepare() {
	GameServer::Player().Of<CardWork>().boxScreen = screenId;
	const auto to = [](int screen) { return [screen] { ScreenManager::ChangeScreen(screen); }; };
	std::vector<RowPointer> rows{Choice("card_box_sell", "coin", to(ScreenId::CardSelect)),
		Choice("card_box_merge", "star", to(ScreenId::PowerUp)),
		Choice("card_box_look", "badge_menu", to(ScreenId::CardList))};
	const CardCollection& box = GameServer::Player().profile->cards;
	if (box.limit < master::largestCardBox) {
		rows.push_back(Choice("card_box_enlarge", "diamond", [this] { Enlarge(); }));
	}
	BuildList(std::move(rows));
	SetHeader(true, GameText::Format("card_box_count", {{"count", box.Count()}, {"limit", box.limit}}));
	headerButton->enabled = false;
	return MenuListScreen::Prepare();
}

void CardBoxFullScreen::Enlarge() {
	DialogPresets::AskBoxPlaces([](int places) {
		const auto request = [places](
								 auto done, auto failed) { GameServer::BuyWithCount(places, done, failed); };
		SendThenChangeScreen(request, "diamonds_too_few", CardBox::GoOn);
	});
}

void CardBoxFullScreen::OnBack() {
	SoundManager::Se().Play(SoundId::Back);
	const Fn go = GameServer::Player().returnAction;
	go ? go() : GameMain::GoHome();
}

void BuildCardBoxFullScreen(GameObject& root) { root.Add<CardBoxFullScreen>().titleKey = "screen_170001"; }
