#pragma once

#include "engine/object.h"

enum class ParadeStyle {
	Waiting, // in a row
	Victory, // larger, every other one behind
	Retreat  // as after a victory, but nobody hops
};

// The team with its helper on the ground.
void AddTeamParade(GameObject& parent, float ground, float z, ParadeStyle = ParadeStyle::Waiting);
