#pragma once

#include "game/ui/ui_parts.h"

// The letters of a line come one after the other and hop into their places, or just appear there; after
// `seconds` the last one is there. A text of several lines just stands there.
void SpellOut(TextLabel&, float seconds = 0.4f, bool hops = true);

// A number that opens from a line, soon after the thing that it counts.
TextLabel& PopNumber(GameObject& parent, int number, Vec3 place, const TextStyle&);

// A word that comes in wide, snaps together and fades after a while.
TextLabel& PopWord(GameObject& parent, std::string text, Vec3 place, const TextStyle&, float seconds = 1);
