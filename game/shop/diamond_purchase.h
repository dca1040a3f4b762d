#pragma once

#include "game/bridge/publisher_service.h"
#include "game/net/game_server.h"

// Diamonds for money.
namespace DiamondPurchase {

// Ends in one of the two, the second once the player was told why he gets none, or none yet.
void Buy(const ShopOffer&, GameServer::Done, GameServer::Failed);

// What was paid for earlier has arrived: tells him as soon as he has a moment.
void TellOfLateOnes();

} // namespace DiamondPurchase
