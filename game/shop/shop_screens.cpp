/*
 * Ties three screen ids to the functions that build them; an id must be registered before
 * ScreenManager can build its screen.
 */
#include "game/shop/shop_screens.h"

#include "game/shop/offer_menu_screen.h"
#include "game/shop/player_entry_list_screen.h"
#include "game/shop/shop_menu_screen.h"
#include "game/ui/framework/screen_manager.h"

void RegisterShopScreens() {
	ScreenManager::Register(ScreenId::Shop, BuildShopMenuScreen);
	ScreenManager::Register(ScreenId::Diamonds, BuildPlayerEntryListScreen);
	ScreenManager::Register(ScreenId::Offers, BuildOfferMenuScreen);
}
