/*
 * Draws a ratio as a bar whose width is that share of fullWidth. `target` is the ratio last asked
 * for and `shown` the one drawn now. A gain glides from one to the other; a loss cuts the bar at
 * once and leaves the lost stretch to a piece of its own. AddGaugeBar makes frame and bar before
 * it calls Layout, which writes to both.
 */
#include "game/battle/views/gauge_bar.h"

#include "engine/engine.h"
#include "engine/tween.h"
#include "game/battle/views/battle_layout.h"
#include "game/ui/effects/courses.h"
#include "game/ui/ui_parts.h"

#include <algorithm>

void GaugeBar::Layout(Vec2 frameSize) {
	frame->size = frameSize;
	fullWidth = frameSize.x - 2 * inset;
	bar->size.y = frameSize.y - 2 * inset;
	// Comes last, since Visible divides by fullWidth.
	SetValueNow(1);
}

float GaugeBar::Visible(float ratio) const {
	constexpr float least = 6;
	// With a fullWidth of 120 the least share is 6 / 120 = 0.05, so 0.01 shows as 0.05, while 0
	// stays 0. The inner min keeps the bounds in order when the bar is narrower than 6.
	return ratio > 0 ? std::clamp(ratio, std::min(least / fullWidth, 1.0f), 1.0f) : 0;
}

void GaugeBar::SetValueNow(float ratio) {
	StopTweens(Object());
	target = Visible(ratio);
	ShowBar(target);
}

void GaugeBar::SetValue(float ratio, float seconds) {
	StopTweens(Object());
	ratio = Visible(ratio);
	if (ratio < target && Object().IsActiveInTree()) {
		BreakOff(ratio, target);
		// A bar that was still rising may be below the new ratio already; then it goes on from
		// there.
		shown = std::min(shown, ratio);
	}
	target = ratio;
	Tween(Object())
		.Value(shown, ratio, seconds, [this](float value) { ShowBar(value); })
		.Ease(Ease::OutCubic);
}

void GaugeBar::ShowBar(float ratio) {
	shown = ratio;
	bar->size.x = fullWidth * ratio;
}

// It shines for a moment, where it was, before it falls.
void GaugeBar::BreakOff(float from, float to) {
	constexpr float shine = 0.3f, fall = 0.4f, depth = 34, turn = 7;
	const auto piece = AddPiece("gauge_bar", {inset + fullWidth * from, inset}, -0.3f);
	piece->colour = {1, 0.94f, 0.8f, 1};
	piece->size = {fullWidth * (to - from), bar->size.y};
	GameObject& object = piece->Object();
	piece->After(shine, [&object] {
		Motion::Lead(object, Motion::Channel::Place, object.LocalPosition() - Vec3(0, depth, 0), fall, 0);
		Motion::Lead(object, Motion::Channel::Angles, {0, 0, -turn}, fall);
	});
	Tween(object).Fade(0, fall).Delay(shine).Ease(Ease::InCubic);
	// The fade starts after the shine too, so both end here.
	Destroy(object, shine + fall);
}

Ref<SlicedSprite> GaugeBar::AddPiece(const char* name, Vec2 place, float z) {
	auto& piece = AddPart(Object(), name, place.x, place.y, z).Add<SlicedSprite>();
	piece.Show(Engine::Get().resources.Load<Atlas>("battle/sprites"), name);
	piece.anchor = Anchor::UpperLeft;
	return piece;
}

GaugeBar& AddGaugeBar(GameObject& parent, Rect where, float z, Colour colour) {
	auto& gauge = AddPart(parent, "gauge", where.x, where.y, z).Add<GaugeBar>();
	gauge.frame = gauge.AddPiece("gauge_frame", Vec2(0), 0);
	gauge.bar = gauge.AddPiece("gauge_bar", Vec2(GaugeBar::inset), BattleDepth::detail);
	gauge.bar->colour = colour;
	gauge.Layout({where.width, where.height});
	return gauge;
}
