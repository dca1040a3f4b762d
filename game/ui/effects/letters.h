#pragma once

class TextLabel;

// The letters of a line come one after the other and hop into their places; after `seconds` the last one is
// there. A text of several lines just stands there.
void SpellOut(TextLabel&, float seconds = 0.4f);
