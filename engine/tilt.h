#pragma once

#include "engine/maths.h"

#include <optional>

// How the device is held, in units of gravity along the screen's x and y and out of it; none without an
// accelerometer.
std::optional<Vec3> ReadTilt();
