#pragma once

#include "engine/engine.h"
#include "game/ui/framework/tap_button.h"

// A switch whose knob a finger can push: its pictures lead from on to off. Let go, it settles at the nearer
// end.
class SlideSwitch : public BehaviourBase {
public:
	Ref<Sprite> sprite;
	std::vector<std::string> frameNames;
	Ref<TapButton> touchWidget;
	bool enabled = true;

	void Setup(Fn onFirst, Fn onLast); // called whenever it was let go and has settled there
	void SetIndex(int);
	void SetOn(bool); // at once, and tells nobody
	bool IsOn() const { return settledOn; }
	void Flip();

private:
	void BeginSlide(Vec2), Slide(float x), EndSlide();
	int Last() const { return int(frameNames.size()) - 1; }
	Coroutine SettleToNearestEnd();

	Fn onFirst, onLast;
	Connection moved, ended;
	Routine settling;
	int index = 0;
	float width = 0, slideStart = 0;
	bool sliding = false, settledOn = true;
};

SlideSwitch& AddSlideSwitch(GameObject& parent, float x, float y, float z); // its middle
