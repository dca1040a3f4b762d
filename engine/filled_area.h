#pragma once

#include "engine/camera.h"

// What lies behind it can't be seen through it, so that a view which it fills needn't draw it.
class FilledArea : public ClipArea {};
