#pragma once

#include "game/net/game_catalogue.h"

// The way from a floor to the one after it, or back to it.
namespace NextFloor {

FloorPtr After(const Floor&); // of its stage or the next one; null if none can be played
bool MayEnterAtOnce();        // the chosen one, without a question before
void GoTo(const Floor&);      // and chooses a helper
void TryAgain();              // the floor that has just been left
void ChangeTeam();            // first; from there back leads to that floor

} // namespace NextFloor
