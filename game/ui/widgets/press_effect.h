#pragma once

#include "engine/render.h"
#include "engine/signal.h"

// How things answer a finger, the same everywhere.
namespace PressEffect {

void Press(GameObject&); // gives way a little
void Release(GameObject&);
void Pop(GameObject&, Fn done = {}); // jumps out and back: look here

// What comes or moves because of it. Whatever goes leaves by GroupFader::FadeAway.
void FadeIn(GameObject&); // all of it, out of nothing
void SlideTo(GameObject&, Vec3 localPlace, Fn done = {});

} // namespace PressEffect
