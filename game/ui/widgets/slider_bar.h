#pragma once

#include "engine/render.h"
#include "game/core/behaviour.h"

class TapButton;

// A knob on a bar. It follows the finger that went down on the bar, wherever that goes.
class SliderBar : public BehaviourBase {
public:
	static constexpr float margin = 20; // between the bar's ends and where the knob stops

	std::function<void(float)> onChanged; // 0 to 1

	// Set by the builder.
	Ref<SlicedSprite> track, fill;
	Ref<GameObject> knob;
	Ref<TapButton> hitArea;

	void Init(float length); // once all that is set
	void SetValue(float);    // and tells it
	float Value() const { return value; }

private:
	float Length() const;
	void Drag(float x);
	void PlaceKnob(float offset);

	bool dragging = false;
	float value = 0, lastValue = -1; // the second is the one that a finger chose
};

SliderBar& AddSliderBar(GameObject& parent, float x, float y, float z, float length);
