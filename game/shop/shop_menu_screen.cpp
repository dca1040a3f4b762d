/*
 * Builds the list of what diamonds buy and handles a tap on its rows. Prepare makes the rows from
 * the player's present stamina, box and prices; a tap leads to AskStamina or AskPlaces, which
 * check his diamonds, ask him and send the purchase. A purchase ends in ToShop, which opens this
 * screen anew so that Prepare makes fresh texts. Both questions also hand themselves to
 * PendingPurchase, which OnShown runs once the screen is up again.
 */
#include "game/shop/shop_menu_screen.h"

#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/net/shop.h"
#include "game/ui/card_box.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/touch_router.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/pending_purchase.h"
#include "game/ui/requests.h"
#include "game/ui/scenery.h"
#include "game/ui/widgets/menu_catalogue.h"
#include "game/ui/widgets/status_header.h"

namespace {

void ToShop() { ScreenManager::ChangeScreen(ScreenId::Shop); }

void BuyDiamonds() {
	// A returnAction left from an earlier errand, such as making room in the box, would otherwise
	// still stand.
	GameServer::Player().returnAction = {}; // he stays as long as he likes
	ScreenManager::ChangeScreen(ScreenId::Diamonds);
}

// True as soon as one more step would pass the maximum, not just at the maximum. With a step of 5
// and a largest box of 300, a limit of 295 may still grow (300 is not above 300), but 296 may not.
bool IsBoxLargest() {
	return GameServer::Player().profile->cards.limit + master::placesAtOnce > master::largestCardBox;
}

} // namespace

bool ShopMenuScreen::Prepare() {
	const PlayerState& player = GameServer::Player();
	const CardCollection& box = player.profile->cards;
	const std::string stamina = GameText::Format("shop_stamina_about",
		{{"now", player.profile->StaminaNow()}, {"max", player.profile->user.staminaMax}});
	const std::string places =
		GameText::Format("shop_places_about", {{"count", box.Count()}, {"limit", box.limit}});
	const auto priced = [](Fn onTap, const std::string& about, int price) {
		return MenuCatalogue::Detail{std::move(onTap), about, std::to_string(price), "diamond"};
	};
	MenuCatalogue::Details details{{"shop_diamonds", {BuyDiamonds}},
		{"shop_stamina", priced(AskStamina, stamina, player.prices.stamina)}};
	// One of the two keys gets details, never both: the row without a price stands for a box that
	// can't grow, and AskPlaces makes the same distinction when tapped.
	if (IsBoxLargest())
		details["shop_places_all"] = {AskPlaces, places};
	else
		details["shop_places"] = priced(AskPlaces, places, player.BoxPrice(master::placesAtOnce));
	BuildList(MenuCatalogue::MakeRows(MenuCatalogue::shop, details));
	return MenuListScreen::Prepare();
}

void ShopMenuScreen::OnShown() {
	// After a purchase its rows lie where "Yes" was.
	if (ScreenManager::PreviousScreenKind() == ScreenId::Shop) TouchRouter::Rest(TouchRouter::unread);
	StatusHeader::MarkDrawsSeen();
	PendingPurchase::Run();
}

void ShopMenuScreen::AskStamina() {
	const PlayerState& player = GameServer::Player();
	if (player.IsStaminaFull()) return DialogBuilder::Show(DialogPresets::StaminaFull());
	// CanPay gets this very function, so that the question can be asked again on the shop screen.
	if (!PendingPurchase::CanPay(player.prices.stamina, ScreenId::Shop, AskStamina)) return;
	const auto buy = [] {
		SendThenChangeScreen(GameServer::RestoreStaminaWithDiamonds, "shop_refused", ToShop);
	};
	// The points are what is missing now: with 45 of 60 stamina the question says 15.
	DialogBuilder::Show(DialogPresets::Confirm("shop_stamina_ask", buy, {},
		{{"points", player.profile->user.staminaMax - player.profile->StaminaNow()},
			{"price", GameText::FormatCount(player.prices.stamina, "unit_diamond")},
			{"diamonds", Common::FormatNumber(player.profile->Diamonds())}}));
}

void ShopMenuScreen::AskPlaces() {
	const PlayerState& player = GameServer::Player();
	if (IsBoxLargest())
		return DialogBuilder::Show(
			DialogPresets::Notice("shop_places_all", {}, {{"limit", player.profile->cards.limit}}));
	// Tests the smallest step first, so that nobody chooses among amounts of which he can pay
	// none.
	if (!PendingPurchase::CanPay(player.BoxPrice(master::placesAtOnce), ScreenId::Shop, AskPlaces)) return;
	DialogPresets::AskBoxPlaces([](int places) {
		// The chosen amount may cost more than the step tested above, and AskBoxPlaces passes on
		// an amount he can't pay without asking for a yes.
		if (!PendingPurchase::CanPay(GameServer::Player().BoxPrice(places), ScreenId::Shop, AskPlaces))
			return;
		CardBox::Buy(places, "shop_refused", ToShop);
	});
}

void BuildShopMenuScreen(GameObject& root) {
	auto& screen = root.Add<ShopMenuScreen>();
	screen.titleKey = "screen_50000";
	screen.backScreen = ScreenId::AreaMap;
	screen.rowPrefab = "row/offer";
	screen.SetListRect(15, 190, 625, 640);
	AddBackground(root, 2);
}
