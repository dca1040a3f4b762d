#pragma once

#include "game/battle/rules/battle_setup.h"

class PlayerState;

// The battle on the floor that the player has entered: his team and helper against the waves that the server
// sent.
BattleSetup PrepareBattle(const PlayerState&);
