#include "game/battle/views/gauge_bar.h"

#include "engine/engine.h"
#include "engine/tween.h"
#include "game/battle/views/battle_layout.h"
#include "game/ui/ui_parts.h"

#include <algorithm>

constexpr float inset = 5; // of the bar within its frame
constexpr float leastShown = 0.02f;
constexpr float trailDelay = 0.25f, trailSeconds = 0.35f;
constexpr Colour trailColour{1, 0.94f, 0.8f, 1};

void GaugeBar::Layout(Vec2 frameSize) {
	frame->size = frameSize;
	fullWidth = frameSize.x - 2 * inset;
	bar->size.y = trail->size.y = frameSize.y - 2 * inset;
	SetValueNow(1);
}

static float Visible(float ratio) { return ratio > 0 ? std::clamp(ratio, leastShown, 1.0f) : 0; }

void GaugeBar::SetValueNow(float ratio) {
	StopTweens(Object());
	target = ratio = Visible(ratio);
	ShowBar(ratio);
	ShowTrail(ratio);
}

void GaugeBar::SetValue(float ratio, float seconds) {
	StopTweens(Object());
	target = ratio = Visible(ratio);
	Tween(Object())
		.Value(shown, ratio, seconds, [this](float value) { ShowBar(value); })
		.Ease(Ease::OutCubic);
	if (ratio < shown) {
		const auto follow = [this](float value) { ShowTrail(value); };
		Tween(Object()).Value(trailShown, ratio, trailSeconds, follow).Delay(seconds + trailDelay);
	} else {
		ShowTrail(ratio);
	}
}

void GaugeBar::ShowBar(float ratio) {
	shown = ratio;
	bar->size.x = fullWidth * ratio;
}

void GaugeBar::ShowTrail(float ratio) {
	trailShown = ratio;
	trail->size.x = fullWidth * ratio;
}

GaugeBar& AddGaugeBar(GameObject& parent, Rect where, float z, Colour colour) {
	auto& gauge = AddPart(parent, "gauge", where.x, where.y, z).Add<GaugeBar>();
	const auto add = [&](const char* name, float margin, float depth) {
		auto& piece = AddPart(gauge.Object(), name, margin, margin, depth).Add<SlicedSprite>();
		piece.Show(Engine::Get().resources.Load<Atlas>("battle/sprites"), name);
		piece.anchor = Anchor::UpperLeft;
		return Ref(piece);
	};
	gauge.frame = add("gauge_frame", 0, 0);
	gauge.trail = add("gauge_bar", inset, -0.1f);
	gauge.trail->colour = trailColour;
	gauge.bar = add("gauge_bar", inset, BattleDepth::detail);
	gauge.bar->colour = colour;
	gauge.Layout({where.width, where.height});
	return gauge;
}
