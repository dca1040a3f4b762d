#pragma once

#include "engine/object.h"

// Keeps what is on the screen as a still picture over everything, and fades it, while the scenes behind it
// change.
void FreezeScreen(float seconds);
