#pragma once

#include "engine/object.h"

enum class ParadeStyle {
	Waiting, // in a row
	Victory  // large, in two rows
};

// The team with its helper stands and hops on the ground.
void AddTeamParade(GameObject& parent, float ground, float z, ParadeStyle = ParadeStyle::Waiting);
