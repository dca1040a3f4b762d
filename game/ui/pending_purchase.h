#pragma once

#include "platform/basics.h"

// What the player wants and can't have yet: diamonds are missing, or room in his card box.
namespace PendingPurchase {

void Set(Fn purchase);
bool IsPending();
void Run(); // as soon as the screen to which he comes back is shown

// False: he was told, and may go for some. Back with more on this screen, he goes on with `purchase`, which
// asks here again.
bool CanPay(int price, int screen, Fn purchase);

} // namespace PendingPurchase
