#pragma once

#include "engine/render.h"

// Fills a picture from below up to this share, with a soft surface that carries the picture along. The
// renderer shows a whole texture, of which half is seen at a time.
void FillGauge(Renderer&, float share);
