#pragma once

#include "engine/object.h"

// Five shots that come down one after the other across the enemies' view.
namespace Volley {

void Fire(GameObject& view, int element);
// Seconds from its start until the shot next to this place of the view lands.
float LandsAt(float x);

} // namespace Volley
