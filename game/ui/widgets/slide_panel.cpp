/*
 * Moves a panel along x between a hidden and a shown place, or to a given one, and tells how long
 * that takes; y and z stay as they are.
 */
#include "game/ui/widgets/slide_panel.h"

namespace {

// A 0 passed on purpose therefore counts as not given.
float OrElse(float value, float other) { return value == 0 ? other : value; }

} // namespace

float SlidePanel::SlideIn(float delay, float from, float to, float time, Fn onDone) {
	return Slide(delay, OrElse(from, startX), OrElse(to, endX), time, std::move(onDone));
}

float SlidePanel::SlideOut(float delay, float from, float to, float time, Fn onDone) {
	return Slide(delay, OrElse(from, endX), OrElse(to, startX), time, std::move(onDone));
}

float SlidePanel::SlideTo(float x, Fn onDone) {
	return Slide(0, Object().LocalPosition().x, x, 0.2f, std::move(onDone));
}

float SlidePanel::Slide(float delay, float from, float to, float time, Fn onDone) {
	const float seconds = OrElse(OrElse(time, slideTime), 0.2f);
	// Ends a slide still under way and lets the panel wait at its start through the delay.
	PlaceAt(from);
	Tween(Object()).MoveX(to, seconds).Delay(delay).Ease(Ease::OutCubic).Then(std::move(onDone));
	return delay + seconds;
}

void SlidePanel::PlaceAtStart(float x) { PlaceAt(OrElse(x, startX)); }

void SlidePanel::PlaceAtEnd(float x) { PlaceAt(OrElse(x, endX)); }

void SlidePanel::PlaceAt(float x) {
	StopTweens(Object());
	const Vec3 place = Object().LocalPosition();
	Object().SetLocalPosition({x, place.y, place.z});
}
