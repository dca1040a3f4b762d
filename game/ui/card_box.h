#pragma once

#include "platform/basics.h"

// What the player does when his cards need more room.
namespace CardBox {

// Who holds too many must make room before he can go on: leads him to the screen that helps, and back to
// `screen` when he is done. False: all is well.
bool SendIfNeeded(int screen, bool tellsWhy = true);
void GoOn(); // the box has changed: back to where he wanted to be, if it has room now

// Whether so many more fit in. If not, he is told, and may make room, come back to `screen` and go on there
// with what is pending then. The note tells what else is in his way.
bool HasRoomFor(int cards, int screen, Fn purchase = {}, const std::string& note = {});
// The same for whoever holds too many: as soon as he holds no more than he may, he can go on.
void OfferRoom(int screen, Fn then);
// Sells him more places; `then` names the next screen.
void Enlarge(Fn then);
void Buy(int places, const char* refusal, Fn then); // as many as he has said yes to

} // namespace CardBox
