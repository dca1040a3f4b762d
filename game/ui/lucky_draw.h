#pragma once

#include "game/net/shop.h"

// Draws so many cards, and opens the draw machine with them.
void SendDraw(GameServer::DrawKind, int count, int element = 0);
bool HasDrawnBefore();

// The same for diamonds, once the player has said yes. Whoever wants no question today is asked only if his
// hand is in a hurry. Who lacks diamonds or room may go for some, and is asked again when he comes back.
void AskForPaidDraw(int count, int element = 0);

// Whether he is asked before one draw, or many, for diamonds.
bool AsksBeforeDraw(int count);
void SetAsksBeforeDraw(int count, bool);
