#pragma once

#include "game/net/game_catalogue.h"

// What the map says about an area.
namespace AreaRules {

bool Exists(const Area&); // this world has it, open or not
bool IsOpen(const Area&);
bool HasNew(const Area&); // an open floor that the player has not entered yet
bool HasNew(const Stage&);
// Marks the stage as told, for each player of this device apart. False: it was already.
bool TellOnce(const Stage&);
bool HasMark(const Area&); // it is cleared, to its last floor
int OpenStages(const Area&);
std::string Name(const Area&);
const Area& Frontier(); // the furthest area on the road that is open

} // namespace AreaRules
