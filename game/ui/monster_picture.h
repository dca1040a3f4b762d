#pragma once

#include "engine/render.h"

// A monster's large picture, made to fit a square; its middle here.
Sprite& AddMonster(GameObject& parent, float x, float y, float z, float size, int monster = 0);
void ShowMonster(Sprite&, int monster, float size);
// The first three of the player's team, or of a newcomer's first one, on the ground of the background: their
// heads below `top`, their feet at `end`.
void AddTeam(GameObject& parent, float top, float end);
