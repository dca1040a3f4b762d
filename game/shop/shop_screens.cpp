#include "game/shop/shop_screens.h"

void RegisterShopScreens() {}
