#pragma once

#include "engine/object.h"

class PlayerMonsterInstance;

// Announces a skill while it gathers its strength: its name runs over the field, and special monsters come
// into view themselves.
void ShowSkillCutIn(GameObject& view, const PlayerMonsterInstance&, int skillId, float seconds);
