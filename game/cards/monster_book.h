#pragma once

#include "game/net/card.h"

// What the player knows of the monsters.
namespace MonsterBook {

bool IsOwned(int monster); // now or ever
bool IsSeen(int monster);  // also by those he has only met

struct Count {
	int owned = 0, all = 0;
};
Count CountOf(int element); // 0: all

// An owned monster is new until he has read about it.
bool IsNew(int monster);
void SetRead(int monster);

} // namespace MonsterBook
