#pragma once

#include "engine/object.h"

class PlayerMonsterInstance;

// What a member can do, for as long as a finger rests on it. The caller destroys it.
GameObject& AddSkillInfo(GameObject& view, const PlayerMonsterInstance&);
