#pragma once

#include "engine/maths.h"
#include "game/battle/rules/battle_setup.h"

class PlayerState;

// The battle on the floor that the player has entered: his team and helper against the waves that the server
// sent.
BattleSetup PrepareBattle(const PlayerState&);

// Seeds the battles, and nothing else: what is only looked at changes no gem.
Random& BattleLuck();
