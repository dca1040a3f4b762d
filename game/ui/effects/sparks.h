#pragma once

#include "engine/object.h"

// Throws sparks once, from this place below the parent; x to the right, y downwards.
void ThrowSparks(GameObject& parent, Vec3 place, int count, float speed, Colour);
