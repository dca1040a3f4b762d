#pragma once

#include "engine/input.h"
#include "game/core/behaviour.h"

// Base of everything a finger can touch. The touch router serves it; it needs a box collider beside it.
class TapButton : public BehaviourBase {
public:
	Fn onClick, onLongPress;
	std::function<void(Vec2)> onTouchDown, onTouchUp; // design space
	std::function<void(Gestures::Way)> onSwipe;
	std::function<void(float)> onWheel; // notches, up positive
	bool enabled = true;                // false: still changes its look, calls nobody
	bool autoPress = true;              // takes and drops the pressed look by itself
	bool longPressEnabled = true, swipeEnabled = false;
	bool passThrough = false;      // touches go on to what lies behind
	bool pressOnEnter = false;     // pressed also by a finger that went down elsewhere
	bool needsStillFinger = false; // one that drags something doesn't click it
	bool outlastsScreens = false;  // touched while screens change, it clicks as soon as the next one stands
	bool pressed = false;
	Ref<Sprite> sprite;  // this object's own, unless set
	std::string picture; // and "<picture>_pressed" under the finger; empty: it never changes

	void TouchDown(Vec2), TouchUp(Vec2), Click(), LongPress(), Swipe(Gestures::Way), Wheel(float notches);
	void ClearCallbacks();
	virtual void Press();
	virtual void Release();

protected:
	virtual GameObject* PressedPart() { return nullptr; } // gives way under the finger; null: nothing does

private:
	void ShowPicture();

	Connection touchEnded;
};
