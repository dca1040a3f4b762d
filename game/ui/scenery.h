#pragma once

#include "engine/render.h"

inline constexpr int landscapeCount = 13; // they count from 1
Colour HazeOf(int scene);                 // in which the distance disappears

// A look at one of the game's landscapes, drawn into this place of the parent; y downwards. The horizon
// is a share of the height.
GameObject& AddScenery(GameObject& parent, Rect where, float z, int scene, float horizon = 0.8f);

// Where this landscape has them. A sky is 640 wide; they hang there or pass over it.
void AddClouds(GameObject& sky, int scene, bool pass);

// The same behind a whole screen, veiled so that all before it can be read. It stays in view until the next
// screen has come.
GameObject& AddBackground(GameObject& screen, int scene);
