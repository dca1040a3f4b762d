/*
 * Stops a player whose card box is over its limit and offers ways to make room. SendIfNeeded
 * stores in the player's returnAction where he was heading, then changes to this screen. Buying
 * places leads to GoOn, which continues there once the box is within its limit. Without a stored
 * way, leaving goes home.
 */
#include "game/ui/screens/card_box_full_screen.h"

#include "game/core/game_text.h"
#include "game/net/shop.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/flow/game_main.h"
#include "game/ui/flow/requests.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"

// True means that a change to this screen is under way, so the caller must not go on to its own
// target. During the tutorial nobody is held up.
bool CardBoxFullScreen::SendIfNeeded(int screen, bool tellsWhy) {
	PlayerState& player = GameServer::Player();
	if (GameServer::TutorialActive() || !player.IsCardBoxOverLimit()) return false;
	player.returnAction = [screen] { ScreenManager::ChangeScreen(screen); };
	const auto tell = [] {
		DialogBuilder::Show(DialogPresets::CardBoxFull([] { ScreenManager::SetWaiting(false); }));
	};
	ScreenManager::ChangeScreen(ScreenId::CardBoxFull, tellsWhy ? Fn(tell) : Fn());
	return true;
}

bool CardBoxFullScreen::Prepare() {
	const auto to = [](int screen) { return [screen] { ScreenManager::ChangeScreen(screen); }; };
	std::vector<RowPointer> rows{Choice("card_box_sell", "coin", to(ScreenId::CardSelect)),
		Choice("card_box_merge", "star", to(ScreenId::PowerUp)),
		Choice("card_box_look", "badge_menu", to(ScreenId::CardList))};
	const CardCollection& box = GameServer::Player().profile->cards;
	// At the largest size there is nothing more to buy, so the row is left out.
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
		SendThenChangeScreen(request, "diamonds_too_few", GoOn);
	});
}

void CardBoxFullScreen::GoOn() {
	PlayerState& player = GameServer::Player();
	// Still too full after buying: the screen opens again, and returnAction stays for the next
	// try.
	if (player.IsCardBoxOverLimit()) return ScreenManager::ChangeScreen(ScreenId::CardBoxFull);
	// Cleared before it runs, so that it is used once and may safely set a new one.
	const Fn go = std::exchange(player.returnAction, {});
	go ? go() : GameMain::GoHome();
}

void CardBoxFullScreen::OnBack() {
	SoundManager::Se().Play(2);
	const Fn go = GameServer::Player().returnAction;
	go ? go() : GameMain::GoHome();
}

void BuildCardBoxFullScreen(GameObject& root) { root.Add<CardBoxFullScreen>().titleKey = "screen_170001"; }
