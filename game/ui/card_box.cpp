/*
 * Leads a player whose cards lack room to the CardBoxFull screen and back to what he wanted. The
 * way back is kept in PlayerState::returnAction, and the number of free places he needs in
 * RoomWanted; SendIfNeeded and AskToMakeRoom set both before they change the screen. GoOn then
 * follows returnAction, while Enlarge uses RoomWanted to suggest how many places to buy.
 */
#include "game/ui/card_box.h"

#include "game/net/shop.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/game_main.h"
#include "game/ui/pending_purchase.h"
#include "game/ui/requests.h"
#include "game/ui/widgets/popup_toast.h"

// What he makes room for, as GameServer::Player().Of<RoomWanted>().
struct RoomWanted {
	int places = 0;
};

// Negative when he holds too many: 52 cards with a limit of 50 give -2.
static int FreePlaces() {
	const CardCollection& box = GameServer::Player().profile->cards;
	return box.limit - box.Count();
}

// Whoever wants to make room comes back to `screen`, and goes on there once so many places are free.
static void AskToMakeRoom(
	const char* question, GameText::Values values, int places, int screen, Fn purchase) {
	const auto makeRoom = [places, screen, purchase = std::move(purchase)] {
		// The room is counted again on his return, as he may come back without having made enough.
		// Then he still reaches the screen, but the purchase is not set pending.
		GameServer::Player().returnAction = [places, screen, purchase] {
			if (FreePlaces() >= places) PendingPurchase::Set(purchase);
			ScreenManager::ChangeScreen(screen);
		};
		GameServer::Player().Of<RoomWanted>() = {places};
		ScreenManager::ChangeScreen(ScreenId::CardBoxFull);
	};
	DialogBuilder::Show(DialogPresets::Confirm(question, makeRoom, {}, std::move(values)));
}

bool CardBox::SendIfNeeded(int screen, bool tellsWhy) {
	PlayerState& player = GameServer::Player();
	if (GameServer::TutorialActive() || !player.IsCardBoxOverLimit()) return false;
	player.returnAction = [screen] { ScreenManager::ChangeScreen(screen); };
	// Clears what an earlier errand wanted; here it is enough to get back to the limit.
	player.Of<RoomWanted>() = {};
	const auto tell = [] {
		DialogBuilder::Show(DialogPresets::CardBoxFull([] { ScreenManager::SetWaiting(false); }));
	};
	ScreenManager::ChangeScreen(ScreenId::CardBoxFull, tellsWhy ? Fn(tell) : Fn());
	return true;
}

void CardBox::GoOn() {
	PlayerState& player = GameServer::Player();
	if (player.IsCardBoxOverLimit()) return ScreenManager::ChangeScreen(ScreenId::CardBoxFull);
	ScreenManager::Forget(ScreenId::CardBoxFull);
	// Emptied before it is called, so that it can't run twice and a new one set during the call is
	// kept.
	const Fn go = std::exchange(player.returnAction, {});
	go ? go() : GameMain::GoHome();
}

bool CardBox::HasRoomFor(int cards, int screen, Fn purchase, const std::string& note) {
	const int room = FreePlaces();
	if (room >= cards) return true;
	const auto text = [](int count) { return GameText::FormatCount(count, "unit_card"); };
	// A negative room is shown as 0.
	AskToMakeRoom("draw_no_room", {{"room", text(std::max(room, 0))}, {"cards", text(cards)}, {"note", note}},
		cards, screen, std::move(purchase));
	return false;
}

void CardBox::OfferRoom(int screen, Fn then) {
	const CardCollection& box = GameServer::Player().profile->cards;
	// With 0 places wanted, FreePlaces() >= 0 holds as soon as the count is no longer above the
	// limit.
	AskToMakeRoom(
		"card_box_make_room", {{"count", box.Count()}, {"limit", box.limit}}, 0, screen, std::move(then));
}

void CardBox::Enlarge(Fn then) {
	// Ten places wanted and three free make 7 missing; none wanted and four cards too many make 0
	// - (-4) = 4.
	const int missing = GameServer::Player().Of<RoomWanted>().places - FreePlaces();
	DialogPresets::AskBoxPlaces(
		[then = std::move(then)](int places) { Buy(places, "diamonds_too_few", then); }, missing);
}

void CardBox::Buy(int places, const char* refusal, Fn then) {
	const auto buy = [places](auto done, auto failed) { GameServer::BuyWithCount(places, done, failed); };
	SendThenChangeScreen(buy, refusal, [then = std::move(then)] {
		// The next screen is named before the toast is shown. The limit is read only here, not
		// when the purchase is sent.
		then();
		const int limit = GameServer::Player().profile->cards.limit;
		PopupToast::Show(GameText::Format("card_box_larger", {{"limit", limit}}));
	});
}
