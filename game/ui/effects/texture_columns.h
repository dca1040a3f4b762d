#pragma once

#include "engine/render.h"

// Shows one of the equally wide columns of a whole texture; behind the last comes the first again.
void ShowColumn(Renderer&, int column, int columns);

// A picture of this size covers the renderer undistorted, repeated or cut along its width.
void FitTextureScale(Renderer&, Vec2 pictureSize);

// Half of one of the first three grounds: 1 is the right one of the first, then each half in turn.
void SetHalfTexture(int half, Sprite&);
