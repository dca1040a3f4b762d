#pragma once

#include "engine/render.h"
#include "game/core/behaviour.h"

// A bar from 0 to 100.
class PercentGauge : public BehaviourBase {
public:
	Ref<SlicedSprite> frame, bar;
	bool showTrail = false; // a drop leaves a piece that shrinks away

	// The bar's rectangle inside the frame, y downwards. Leaves it empty.
	void Layout(Ref<GameObject> parent, Rect barRect, Vec2 frameSize);
	void SetPercent(float percent, bool animate, float seconds = 0.4f);
	float Percent() const { return current; }

private:
	void Show(float percent);
	void LeaveTrail(float from, float to);

	Rect barRect;
	float current = 100, shown = 100;
};
