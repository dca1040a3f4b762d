#pragma once

// Who holds more cards than his box has room for must make room before he can go on.
namespace CardBox {

// Leads him to the screen that helps, and back to `screen` when he is done. False: all is well.
bool SendIfNeeded(int screen, bool tellsWhy = true);
void GoOn(); // the box has changed: back to where he wanted to be, if it has room now

} // namespace CardBox
