#pragma once

#include "game/battle/rules/battle_tallies.h"
#include "game/data/fields.h"

// All that a battle has counted, for the server.
Json CountBattle(const BattleTallies&);
