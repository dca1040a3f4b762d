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
	if (IsPending()) std::exchange(Wanted(), {})();
}

bool PendingPurchase::CanPay(int price, int screen, Fn purchase) {
	if (!GameServer::IsBelowLimit1(price)) return true;
	SoundManager::Se().Play(SoundId::Refused);
	const auto toDiamonds = [price, screen, purchase = std::move(purchase)] {
		GameServer::Player().returnAction = [price, screen, purchase] {
			if (!GameServer::IsBelowLimit1(price)) Set(purchase);
			ScreenManager::ChangeScreen(screen);
		};
		ScreenManager::ChangeScreen(ScreenId::Diamonds);
	};
	const int missing = price - GameServer::Player().profile->Diamonds();
	DialogBuilder::Show(DialogPresets::Confirm(
		"shop_poor", toDiamonds, {}, {{"missing", GameText::FormatCount(missing, "unit_diamond")}}));
	return false;
}
