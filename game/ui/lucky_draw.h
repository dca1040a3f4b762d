#pragma once

#include "game/net/shop.h"

// Draws so many cards, and opens the draw machine with them.
void SendDraw(GameServer::DrawKind, int count, int element = 0);
