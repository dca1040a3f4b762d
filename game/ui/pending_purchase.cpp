/*
 * Remembers one purchase the player can't make yet and resumes it later. CanPay sends him to the
 * diamonds screen and leaves a return action, which sets the purchase only if his balance has
 * grown; Run then starts it. The wish is kept with the player's own data, and a new one replaces
 * the old.
 */
#include "game/ui/pending_purchase.h"

#include "game/core/game_text.h"
#include "game/net/shop.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/sound/sound_manager.h"

#include <utility>

struct WantedPurchase {
	Fn resume;
};

static Fn& Wanted() { return GameServer::Player().Of<WantedPurchase>().resume; }

void PendingPurchase::Set(Fn purchase) { Wanted() = std::move(purchase); }

bool PendingPurchase::IsPending() { return bool(Wanted()); }

void PendingPurchase::Run() {
	// Emptied before the call, so the purchase runs once and may set itself again.
	if (IsPending()) std::exchange(Wanted(), {})();
}

bool PendingPurchase::CanPay(int price, int screen, Fn purchase) {
	if (!GameServer::IsBelowLimit1(price)) return true;
	SoundManager::Se().Play(SoundId::Refused);
	const auto diamonds = [] { return GameServer::Player().profile->Diamonds(); };
	// The balance is noted now, to be compared on his return.
	const auto toDiamonds = [=, before = diamonds(), purchase = std::move(purchase)] {
		GameServer::Player().returnAction = [=] {
			if (diamonds() > before) Set(purchase); // which tells how many are still missing
			ScreenManager::ChangeScreen(screen);
		};
		ScreenManager::ChangeScreen(ScreenId::Diamonds);
	};
	const int missing = price - diamonds();
	DialogBuilder::Show(DialogPresets::Confirm(
		"shop_poor", toDiamonds, {}, {{"missing", GameText::FormatCount(missing, "unit_diamond")}}));
	return false;
}
