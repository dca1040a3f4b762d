#pragma once

#include "engine/object.h"

// The five elements hop in turn while something is under way; as high as this, in design pixels.
inline constexpr float waitingMarkHeight = 40;
GameObject& AddWaitingMark(GameObject& parent, float x, float top, float z);
