#pragma once

#include "engine/particles.h"

// The prefabs of all that flies, bursts and shines, each for the elements 0 to 6 and ending by itself:
// battle/shot_0 …, burst (a hit), spark (the first of a turn), flash (by a skill), guard, shatter, gather,
// recovery.
void RegisterStageEffects();

namespace Effects {

// One of the prefabs, as large as an area of the parent; y downwards.
GameObject& Cover(GameObject& parent, const char* effect, int element, const Rect& area, float z);

// For white sprites and particles; 0 is white, 6 heals.
Colour Tint(int element);

// A glow that grows from one size to another and is gone. Sprites are those of the atlas "fx".
Sprite& AddGlow(GameObject&, const char* sprite, Colour, Vec2 from, Vec2 to, float seconds);
// Particles that fly off once, as the element does: drops fall, flames rise, leaves whirl.
Particles& AddSpray(GameObject&, int element, int count, float force = 1);

} // namespace Effects
