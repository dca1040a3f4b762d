#pragma once

#include "engine/render.h"
#include "game/core/behaviour.h"

// Hit points, from 0 to 1. What was lost glows for a moment before it goes; what was won is seen before the
// bar gets there.
class GaugeBar : public BehaviourBase {
public:
	Ref<SlicedSprite> frame, bar, trail;

	void Layout(Vec2 frameSize); // leaves it full
	void SetValue(float ratio, float seconds), SetValueNow(float ratio);
	void FadeIn(float seconds) { Fade(1, seconds); }
	void FadeOut(float seconds) { Fade(0, seconds); }
	void SetAlpha(float);
	float Shown() const { return shown; }
	float Target() const { return target; }

private:
	void Fade(float alpha, float seconds);
	void ShowBar(float ratio), ShowTrail(float ratio);

	float fullWidth = 0;
	float shown = 1, trailShown = 1, target = 1;
};

// `where` is its upper left corner and size, y downwards.
GaugeBar& AddGaugeBar(GameObject& parent, Rect where, float z, Colour);
