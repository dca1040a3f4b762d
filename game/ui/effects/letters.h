#pragma once

#include "game/ui/ui_parts.h"

// The letters of a line come one after the other and hop into their places; after `seconds` the last one is
// there. A text of several lines just stands there.
void SpellOut(TextLabel&, float seconds = 0.4f);

// A word that comes in wide, snaps together and fades after a while.
TextLabel& PopWord(GameObject& parent, std::string text, Vec3 place, const TextStyle&, float seconds = 1);
