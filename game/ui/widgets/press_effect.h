#pragma once

#include "engine/render.h"
#include "engine/signal.h"

// How things answer a finger, the same everywhere.
namespace PressEffect {

void Press(GameObject&); // gives way a little
void Release(GameObject&);
void Pop(GameObject&, Fn done = {}); // jumps out and back: look here

} // namespace PressEffect
