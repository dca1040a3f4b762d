#pragma once

#include "engine/object.h"

// The player's team and the helper side by side on the ground, eager to go on.
void AddTeamParade(GameObject& parent, float ground, float z);
