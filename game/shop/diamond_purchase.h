#pragma once

#include "game/bridge/publisher_service.h"
#include "game/net/game_server.h"

// Diamonds for money.
namespace DiamondPurchase {

// Ends in one of the two. The second leads back to where he then reads why he gets none, or none yet.
void Buy(const ShopOffer&, GameServer::Done, GameServer::Failed);

// What was paid for earlier has arrived, or never will: both tell him as soon as he has a moment.
void TellOfLateOnes();
void TellOfRefusal(const std::string& number);
void ShowRefusal(const std::string& number); // at once

} // namespace DiamondPurchase
