#pragma once

#include "engine/input.h"
#include "engine/render.h"
#include "game/core/behaviour.h"

// The thin bar at the right edge of a scrolling area, seen while it moves. One serves the whole game;
// a page may have its own, which can stay in sight.
class ScrollIndicator : public BehaviourBase {
public:
	static void Attach(GameObject& area, float contentLength);
	static void Scroll(float offset); // how far the content has moved, 0 at the top
	static void Hide();

	static ScrollIndicator& Create(GameObject& area, float contentLength, bool keepVisible);
	void Follow(float offset);

	Ref<SlicedSprite> track, thumb;

private:
	void Fit(GameObject& area, float contentLength);
	void Place(float offset);
	void FadeOut(), Fade(float to), Paint(float alpha);

	float visibleLength = 0, ratio = 1, thumbLength = 0, lastOffset = 0, shortest = 50;
	bool keepVisible = false, scrollable = false, shown = false;
	Routine linger;
};
