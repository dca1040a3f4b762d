#pragma once

#include "engine/behaviour_base.h"
#include "engine/render.h"

// The thin bar at the right edge of a scrolling area. One serves the whole game.
class ScrollIndicator : public BehaviourBase {
public:
	static void Attach(GameObject& area, float contentLength);
	static void Scroll(float offset); // −1: updates without showing itself
	static void Hide();

	Ref<SlicedSprite> track, thumb;

private:
	void Fit(GameObject&area, float contentLength), Update(float offset), Fade(float to);

	float visibleLength = 0, ratio = 1, thumbLength = 0, lastOffset = 0;
	bool scrollable = false, shown = false;
	Routine fadeOut;
};
