#pragma once

#include "engine/render.h"
#include "game/core/behaviour.h"

// Hit points, from 0 to 1; as long as there are any, a little is seen. What is lost breaks off and falls.
class GaugeBar : public BehaviourBase {
public:
	Ref<SlicedSprite> frame, bar;
	static constexpr float inset = 5; // of the bar within its frame

	void Layout(Vec2 frameSize); // leaves it full
	void SetValue(float ratio, float seconds), SetValueNow(float ratio);
	float Target() const { return target; }

private:
	friend GaugeBar& AddGaugeBar(GameObject&, Rect, float, Colour);
	float Visible(float ratio) const;
	void ShowBar(float ratio);
	void BreakOff(float from, float to);
	Ref<SlicedSprite> AddPiece(const char* name, Vec2 place, float z);

	float fullWidth = 0, target = 1, shown = 1;
};

// `where` is its upper left corner and size, y downwards.
GaugeBar& AddGaugeBar(GameObject& parent, Rect where, float z, Colour);
