#pragma once

#include "engine/render.h"
#include "game/core/behaviour.h"

// Hit points, from 0 to 1; as long as there are any, a little is seen. What was lost glows for a moment
// before it goes; what was won is seen before the bar gets there.
class GaugeBar : public BehaviourBase {
public:
	Ref<SlicedSprite> frame, bar, trail;

	void Layout(Vec2 frameSize); // leaves it full
	void SetValue(float ratio, float seconds), SetValueNow(float ratio);
	float Target() const { return target; }

private:
	void ShowBar(float ratio), ShowTrail(float ratio);

	float fullWidth = 0, target = 1;
	float shown = 1, trailShown = 1;
};

// `where` is its upper left corner and size, y downwards.
GaugeBar& AddGaugeBar(GameObject& parent, Rect where, float z, Colour);
