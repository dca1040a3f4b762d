#pragma once

#include "engine/object.h"

class Battle;
class PlayerMonsterInstance;

// Announces a skill while it gathers its strength: its name runs over the field, and special monsters come
// into view themselves.
void ShowSkillCutIn(GameObject& view, const PlayerMonsterInstance&, int skillId, float seconds);
// The whole team answers the call of one of them: each slides in on a panel of its own, then the caller steps
// before them.
void ShowPackCutIn(GameObject& view, const Battle&, const PlayerMonsterInstance* caller);
// It steps out of the dark by itself, and may burst into pieces at the end.
void ShowAlone(GameObject& view, const PlayerMonsterInstance&, bool shatters);
