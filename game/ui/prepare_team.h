#pragma once

#include "game/battle/rules/battle_setup.h"
#include "game/net/player_records.h"

// The team and its helper as they go into battle, without the floor.
BattleSetup PrepareTeam(const TeamCards&, const RemotePlayerPtr& helper);

// What they begin it with, with all that their skills add.
int HitPointsInBattle(const TeamCards&, const RemotePlayerPtr& helper = {});
