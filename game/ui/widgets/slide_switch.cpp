/*
 * Turns a finger's sideways movement into one of a row of pictures, the first being on and the
 * last off. After a push or a Flip a coroutine steps one picture a frame to an end, stores the
 * state there and calls the listener for that end. Setup needs the touch widget and its collider,
 * and the pictures must be there before an index is set.
 */
#include "game/ui/widgets/slide_switch.h"

#include "game/ui/framework/touch_router.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <fmt/format.h>

void SlideSwitch::Setup(Fn first, Fn last) {
	onFirst = std::move(first);
	onLast = std::move(last);
	width = touchWidget->Object().Get<BoxCollider>()->WorldBounds().size.x;
	touchWidget->onTouchDown = [this](Vec2 at) { BeginSlide(at); };
	moved = TouchRouter::touchMoved.Connect([this](float x, float) { Slide(x); });
	ended = TouchRouter::touchEnded.Connect([this] { EndSlide(); });
}

void SlideSwitch::SetIndex(int next) {
	index = std::clamp(next, 0, Last());
	sprite->Show(frameNames[index]);
}

void SlideSwitch::SetOn(bool on) {
	Stop(settling);
	settledOn = on;
	SetIndex(on ? 0 : Last());
}

void SlideSwitch::Flip() {
	if (!enabled) return;
	// Starts just past the middle, so that settling runs to the other end: with 7 pictures, 4 goes
	// up to 6 and 3 goes down to 0.
	SetIndex(settledOn ? Last() / 2 + 1 : Last() / 2);
	Stop(settling);
	settling = StartCoroutine(SettleToNearestEnd());
}

void SlideSwitch::BeginSlide(Vec2 at) {
	if (!enabled) return;
	sliding = true;
	// With 7 pictures, a width of 70 and index 3, a touch at 300 gives 335; Slide at 300 then gets
	// 35 / 10, which is cut to 3 again.
	slideStart = at.x + width * float(index) / float(Last()); // the knob stays where it is
}

void SlideSwitch::Slide(float x) {
	if (!sliding || !enabled) return;
	const float distance = std::clamp(slideStart - x, -width, width);
	const int next = int(distance / (width / float(frameNames.size())));
	if (std::clamp(next, 0, Last()) == index) return;
	Stop(settling);
	TouchRouter::ClearDownList(); // a push is no tap
	SetIndex(next);
}

void SlideSwitch::EndSlide() {
	// The router also reports the end of touches that did not begin on this switch.
	if (!std::exchange(sliding, false)) return;
	Stop(settling);
	settling = StartCoroutine(SettleToNearestEnd());
}

Coroutine SlideSwitch::SettleToNearestEnd() {
	co_await NextFrame();
	while (index > 0 && index < Last()) {
		SetIndex(2 * index > int(frameNames.size()) ? index + 1 : index - 1);
		co_await NextFrame();
	}
	// The listener is called even if the switch is back at the end it left.
	settledOn = index == 0;
	const Fn& tell = settledOn ? onFirst : onLast;
	if (tell) tell();
}

SlideSwitch& AddSlideSwitch(GameObject& parent, float x, float y, float z) {
	constexpr int frames = 7;
	Sprite& sprite = AddSprite(parent, Look::common, "switch_0", x, y, z);
	sprite.Object().Add<BoxCollider>();
	auto& slide = sprite.Object().Add<SlideSwitch>();
	slide.sprite = sprite;
	for (int i = 0; i < frames; ++i) slide.frameNames.push_back(fmt::format("switch_{}", i));
	slide.touchWidget = sprite.Object().Add<TapButton>();
	slide.touchWidget->passThrough = true; // a tap is for the row
	return slide;
}
