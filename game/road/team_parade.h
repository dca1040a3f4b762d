#pragma once

#include "engine/object.h"

enum class ParadeStyle {
	Waiting, // in a row
	Victory  // larger, every other one behind
};

// The team with its helper stands and hops on the ground.
void AddTeamParade(GameObject& parent, float ground, float z, ParadeStyle = ParadeStyle::Waiting);
