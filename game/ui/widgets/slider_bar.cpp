/*
 * Lets a finger choose a value from 0 to 1 on a bar, and shows it by the knob's place and the
 * fill's length. A touch on the bar starts a drag, which the router's movements then steer until
 * the touch ends. AddSliderBar makes the parts and calls Init last, as that needs the track and
 * the hit area.
 */
#include "game/ui/widgets/slider_bar.h"

#include "game/ui/framework/touch_router.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float barHeight = 28, besideEnds = 30, besideEdges = 10;

} // namespace

void SliderBar::Init(float length) {
	track->size.x = length;
	// The bar's origin is its left end, so the collider is moved by half the length to cover it.
	hitArea->Object().Get<BoxCollider>()->SetSize(
		{length + 2 * besideEnds, barHeight + 2 * besideEdges, 0}, {length / 2, 0, 0});
	hitArea->onTouchDown = [this](Vec2 at) {
		dragging = true;
		Drag(at.x);
	};
	Own(TouchRouter::touchMoved.Connect([this](float x, float) {
		if (dragging) Drag(x);
	}));
	Own(TouchRouter::touchEnded.Connect([this] { dragging = false; }));
}

float SliderBar::Length() const { return track->size.x - margin; }

void SliderBar::SetValue(float next) {
	value = std::clamp(next, 0.0f, 1.0f);
	lastValue = -1; // a finger may choose the former value again
	PlaceKnob(value * (Length() - margin) + margin);
	if (onChanged) onChanged(value);
}

void SliderBar::Drag(float x) {
	const float offset = std::clamp(x - Object().Position().x, margin, Length());
	PlaceKnob(offset);
	// With a bar 300 long the knob runs from 20 to 280, and an offset of 150 gives 130 / 260, or
	// 0.5.
	const float chosen = (offset - margin) / (Length() - margin);
	if (chosen == lastValue) return;
	lastValue = chosen;
	// The value goes in hundredths while the knob stays under the finger. The unrounded share is
	// what is compared above, so a finger moving on beyond an end reports nothing new.
	value = std::round(chosen * 100) / 100;
	if (onChanged) onChanged(value);
}

void SliderBar::PlaceKnob(float offset) {
	fill->size.x = offset;
	const Vec3 place = knob->LocalPosition();
	knob->SetLocalPosition({offset, place.y, place.z});
}

SliderBar& AddSliderBar(GameObject& parent, float x, float y, float z, float length) {
	GameObject& object = AddPart(parent, "slider", x, y, z);
	object.Add<BoxCollider>();
	auto& touch = object.Add<TapButton>();
	touch.longPressEnabled = false;
	const Rect place{0, -barHeight / 2, length, barHeight};
	SlicedSprite& track = AddFrame(object, "cell", place);
	SlicedSprite& fill = AddFrame(object, "bar", {0, -barHeight / 2 + 4, length, barHeight - 8}, -1);
	fill.colour = Look::accent;
	Sprite& knob = AddSprite(object, Look::common, "knob", 0, 0, -2);
	auto& bar = object.Add<SliderBar>();
	bar.hitArea = touch;
	bar.track = track;
	bar.fill = fill;
	bar.knob = knob.Object();
	bar.Init(length);
	return bar;
}
