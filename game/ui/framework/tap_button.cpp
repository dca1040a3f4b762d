/*
 * Passes touches on to a button's handlers and keeps its pressed look. The look changes even when
 * the button is disabled; only the handlers depend on `enabled`.
 */
#include "game/ui/framework/tap_button.h"

#include "game/ui/framework/touch_router.h"
#include "game/ui/widgets/press_effect.h"

namespace {

// The handler may replace or clear itself.
template <class... Args> void Tell(std::function<void(Args...)> handler, Args... args) {
	if (handler) handler(args...);
}

} // namespace

void TapButton::TouchDown(Vec2 point) {
	if (!pressed && autoPress) Press();
	if (enabled) Tell(onTouchDown, point);
}

// In a normal lift the router has raised `touchEnded` before, so the button is released already
// and only the handler is left to call.
void TapButton::TouchUp(Vec2 point) {
	if (pressed && autoPress) Release();
	if (enabled) Tell(onTouchUp, point);
}

void TapButton::Click() {
	if (enabled) Tell(onClick);
}

void TapButton::LongPress() {
	if (enabled && longPressEnabled) Tell(onLongPress);
}

void TapButton::Swipe(Gestures::Way way) {
	if (enabled && swipeEnabled) Tell(onSwipe, way);
}

void TapButton::Wheel(float notches) {
	if (enabled) Tell(onWheel, notches);
}

// Handlers for swipes and the wheel stay.
void TapButton::ClearCallbacks() {
	onClick = onLongPress = nullptr;
	onTouchDown = onTouchUp = nullptr;
}

void TapButton::Press() {
	if (GameObject* part = PressedPart()) PressEffect::Press(*part);
	pressed = true;
	ShowPicture();
	// A finger that is lifted anywhere lets go of the button.
	touchEnded = TouchRouter::touchEnded.Connect([this] {
		// TouchUp reaches only what lies under the finger, so without this a button that the
		// finger has left could stay pressed.
		if (pressed) Release();
	});
}

void TapButton::Release() {
	if (GameObject* part = PressedPart()) PressEffect::Release(*part);
	touchEnded.Disconnect();
	pressed = false;
	ShowPicture();
}

// Reads `pressed`, so that has to be set first. With the picture "ok" it shows "ok_pressed" under
// the finger.
void TapButton::ShowPicture() {
	if (picture.empty()) return;
	if (!sprite) sprite = Object().Get<Sprite>();
	if (sprite) sprite->Show(pressed ? picture + "_pressed" : picture);
}
