#pragma once

#include "platform/basics.h"

// What the player wants to buy and lacks the diamonds for.
namespace PendingPurchase {

// False: he was told, and may go for some. Back with enough on this screen, he goes on with `purchase`.
bool CanPay(int price, int screen, Fn purchase);

void Resume(); // as soon as the screen is shown

} // namespace PendingPurchase
