#pragma once

#include "engine/input.h"

// Where a finger can touch an object; from its place, y downwards.
void AddTouchBox(GameObject&, Rect where);
