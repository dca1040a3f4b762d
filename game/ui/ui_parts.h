#pragma once

#include "game/ui/look.h"
#include "game/ui/widgets/label_button.h"

class PercentGauge;

// Pieces from which the builders of screens, widgets and dialogs are put together. Places count from the
// parent's place, x to the right and y DOWNWARDS; a smaller z lies nearer.
struct TextStyle {
	int size = Look::body;
	Colour colour = Look::text;
	Anchor anchor = Anchor::Centre;
	float width = 0;    // above 0: kept to it …
	bool wraps = false; // … by breaking lines between words, else by an ellipsis
	bool shadow = false;
};

GameObject& AddPart(GameObject& parent, std::string name, float x = 0, float y = 0, float z = 0);
Sprite& AddSprite(GameObject& parent, const char* atlas, std::string_view sprite, float x, float y,
	float z = 0, Anchor = Anchor::Centre);
SlicedSprite& AddFrame(GameObject& parent, std::string_view sprite, Rect where, float z = 0); // of ui/common
Sprite& AddWhite(GameObject& parent, Rect where, float z, Colour); // a plain rectangle
// `key` is a text key; empty when the text comes later.
TextLabel& AddLabel(GameObject& parent, std::string_view key, float x, float y, float z, TextStyle = {});

enum class ButtonStyle { Main, Quiet };
LabelButton& AddButton(GameObject& parent, std::string_view key, Rect where, float z,
	ButtonStyle = ButtonStyle::Main, Fn onClick = {});
PercentGauge& AddGauge(GameObject& parent, Rect bar, Vec2 frameSize); // the bar's place in its frame

// Called by main before the first scene is built.
void RegisterUiPrefabs();
