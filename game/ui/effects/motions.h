#pragma once

#include "engine/render.h"

// What a thing does for as long as it lives, or until its tweens are stopped.
namespace Motion {

void Spin(GameObject&, float degreesASecond); // below 0 clockwise
// Runs through the colours and from the last back to the first.
void CycleColours(Renderer&, std::vector<Colour>, float secondsEach);

} // namespace Motion
