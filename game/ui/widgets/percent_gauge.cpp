/*
 * Draws a percentage as the width of a bar. `current` is the value last asked for and `shown` the
 * one drawn at the moment; they differ while a tween runs. Layout has to come before SetPercent,
 * as the bar's width is reckoned from the rectangle it stores.
 */
#include "game/ui/widgets/percent_gauge.h"

#include "engine/tween.h"
#include "game/ui/ui_parts.h"

#include <algorithm>

void PercentGauge::Layout(Ref<GameObject> parent, Rect rect, Vec2 frameSize) {
	barRect = rect;
	const auto place = [this](SlicedSprite& piece, Vec2 size, Vec3 at) {
		piece.size = size;
		piece.Object().Attach(Object(), at);
	};
	place(*frame, frameSize, {0, 0, 6});
	place(*bar, {rect.width, rect.height}, {rect.x, -rect.y, 5});
	Object().Attach(parent);
	SetPercent(0, false);
}

void PercentGauge::SetPercent(float percent, bool animate, float seconds) {
	percent = std::clamp(percent, 0.0f, 100.0f);
	// An older tween would go on writing its own values into the bar.
	StopTweens(Object());
	if (!animate) {
		Show(percent);
	} else {
		const bool leavesTrail = showTrail && percent < current;
		if (leavesTrail) LeaveTrail(percent, current);
		const auto show = [this](float value) { Show(value); };
		// Starts from what is drawn, so a change in mid-course does not jump: stopped at 65 on the
		// way from 80 to 50, the bar goes on from 65.
		Tween(Object()).Value(shown, percent, seconds, show).Delay(leavesTrail ? 0.05f : 0);
	}
	current = percent;
}

void PercentGauge::Show(float percent) {
	shown = percent;
	bar->size.x = barRect.width * percent / 100;
}

// The lost piece stays behind for a moment and shrinks towards what is left.
void PercentGauge::LeaveTrail(float from, float to) {
	const float width = barRect.width * (to - from) / 100;
	// With a bar 200 wide, a drop from 80 to 50 leaves a piece 60 wide that begins 100 from the
	// bar's left edge.
	const Rect where{barRect.x + barRect.width * from / 100, barRect.y, width, barRect.height};
	SlicedSprite& piece = AddFrame(Object(), "bar", where, 2);
	piece.colour = Look::warning;
	const auto narrow = [&piece](float left) { piece.size.x = left; };
	const auto end = [&piece] { Destroy(piece.Object()); };
	Tween(piece.Object()).Value(width, 0, 0.5f, narrow).Then(end);
}
