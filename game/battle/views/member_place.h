#pragma once

#include "engine/maths.h"

class Battle;
class PlayerMonsterInstance;

// Where a member stands in the team's row, in the design space. Members leave no gap, a wide one covers
// several columns, and the helper has the last one.
Rect MemberArea(const Battle&, const PlayerMonsterInstance&);  // upper left corner and size
Vec2 MemberPlace(const Battle&, const PlayerMonsterInstance&); // its middle
