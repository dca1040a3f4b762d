#include "game/shop/shop_menu_screen.h"

#include "game/core/game_text.h"
#include "game/net/shop.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/pending_purchase.h"
#include "game/ui/requests.h"
#include "game/ui/scenery.h"
#include "game/ui/widgets/offer_row.h"
#include "game/ui/widgets/status_header.h"

namespace {

void ToShop() { ScreenManager::ChangeScreen(ScreenId::Shop); }

std::shared_ptr<OfferRecord> Priced(const char* key, const char* picture, int price, Fn onTap) {
	auto row = MakeOffer(key, picture, std::move(onTap));
	row->price = std::to_string(price);
	row->priceIcon = "diamond";
	return row;
}

bool IsBoxLargest() {
	return GameServer::Player().profile->cards.limit + master::placesAtOnce > master::largestCardBox;
}

} // namespace

bool ShopMenuScreen::Prepare() {
	const PlayerState& player = GameServer::Player();
	const auto to = [](int screen) { return [screen] { ScreenManager::ChangeScreen(screen); }; };
	std::vector<RowPointer> offers{MakeOffer("shop_diamonds", "diamonds_3", [to] {
		GameServer::Player().returnAction = ToShop;
		to(ScreenId::Diamonds)();
	})};

	const auto draws = MakeOffer("shop_draws", "draw", to(ScreenId::Offers));
	draws->count = player.profile->DrawPoints();
	offers.push_back(draws);

	const auto stamina = Priced("shop_stamina", "stamina", player.prices.stamina, AskStamina);
	stamina->about = GameText::Format("shop_stamina_about",
		{{"now", player.profile->StaminaNow()}, {"max", player.profile->user.staminaMax}});
	offers.push_back(stamina);

	const CardCollection& box = player.profile->cards;
	const auto places =
		IsBoxLargest() ? MakeOffer("shop_places_all", "places", AskPlaces)
					   : Priced("shop_places", "places", player.BoxPrice(master::placesAtOnce), AskPlaces);
	places->about = GameText::Format("shop_places_about", {{"count", box.Count()}, {"limit", box.limit}});
	offers.push_back(places);
	offers.push_back(MakeOffer("shop_presents", "present", to(ScreenId::PresentChoice)));
	BuildList(std::move(offers));
	return MenuListScreen::Prepare();
}

void ShopMenuScreen::OnShown() {
	StatusHeader::MarkDrawsSeen();
	PendingPurchase::Run();
}

void ShopMenuScreen::AskStamina() {
	const PlayerState& player = GameServer::Player();
	if (player.IsStaminaFull()) return DialogBuilder::Show(DialogPresets::StaminaFull());
	if (!PendingPurchase::CanPay(player.prices.stamina, ScreenId::Shop, AskStamina)) return;
	const auto buy = [] {
		SendThenChangeScreen(GameServer::RestoreStaminaWithDiamonds, "shop_refused", ToShop);
	};
	DialogBuilder::Show(DialogPresets::Confirm("shop_stamina_ask", buy, {},
		{{"price", GameText::FormatCount(player.prices.stamina, "unit_diamond")},
			{"diamonds", player.profile->Diamonds()}}));
}

void ShopMenuScreen::AskPlaces() {
	const PlayerState& player = GameServer::Player();
	if (IsBoxLargest())
		return DialogBuilder::Show(
			DialogPresets::Notice("shop_places_all", {}, {{"limit", player.profile->cards.limit}}));
	if (!PendingPurchase::CanPay(player.BoxPrice(master::placesAtOnce), ScreenId::Shop, AskPlaces)) return;
	DialogPresets::AskBoxPlaces([](int places) {
		if (!PendingPurchase::CanPay(GameServer::Player().BoxPrice(places), ScreenId::Shop, AskPlaces))
			return;
		const auto buy = [places](auto done, auto failed) { GameServer::BuyWithCount(places, done, failed); };
		SendThenChangeScreen(buy, "shop_refused", ToShop);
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
