#pragma once

#include "engine/tween.h"
#include "game/ui/framework/tap_button.h"

// An entry of a scrolling list. The list places the object itself; `body` holds all that is seen of it.
class ListEntry : public TapButton {
public:
	Ref<GameObject> body;
	float hiddenX = 640;
	float SlideIn(float delay = 0), SlideOut(float delay = 0); // seconds

private:
	float Slide(float from, float to, float delay, Ease);
};
