#pragma once

#include "game/net/game_server.h"

// These cost something; 7, without asking the server, when the player has too little.
namespace GameServer {

void BuyWithCount(int places, Done done, Failed failed); // card box
void RestoreStaminaWithDiamonds(Done done, Failed failed);

void RefreshPlayer(Done done, Failed failed); // what he has now: others may have given him something
void LookAgain(Done done, Failed failed);     // the same, and the player waits for it

enum class DrawKind { Friend, Paid };
// One card; of an element only while that is offered.
void LuckyDrawA(DrawKind kind, Done done, Failed failed, int element = 0);
void LuckyDrawB(DrawKind kind, int count, Done done, Failed failed);

const GameJSON::DrawOffer* FindOffer(int element); // null: none now
int DrawPrice(int count, int element = 0);         // diamonds

bool IsBelowLimit1(int diamonds);
bool IsBelowLimit2(int friendPoints);

} // namespace GameServer
