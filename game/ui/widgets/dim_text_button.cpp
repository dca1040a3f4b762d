/*
 * Shows touch and dimming through the alpha of the text alone. Press and Release start short
 * fades, and whatever they write passes through SetAlpha, so a dimmed text stays at half even
 * during a fade.
 */
#include "game/ui/widgets/dim_text_button.h"

#include "engine/tween.h"

static constexpr float full = 1, half = 0.5f;

void DimTextButton::SetText(std::string text) { label->SetText(std::move(text)); }

void DimTextButton::SetDimmed(bool on) {
	dimmed = on;
	enabled = !on;
	SetAlpha(full);
}

// What is dimmed stays at half of it all.
void DimTextButton::SetAlpha(float alpha) { label->Mesh().colour.a = dimmed ? half : alpha; }

void DimTextButton::SetHighlighted(bool on) {
	constexpr float seconds = 0.05f;
	// Before the first call the optional is empty and equals neither value, so that call always
	// goes through.
	if (highlighted == on) return;
	highlighted = on;
	StopTweens(label->Object());
	Tween(label->Object()).Value(on ? full : half, on ? half : full, seconds, [this](float alpha) {
		SetAlpha(alpha);
	});
}

void DimTextButton::Press() {
	SetHighlighted(true);
	TapButton::Press();
}

void DimTextButton::Release() {
	SetHighlighted(false);
	TapButton::Release();
}

void DimTextButton::Pulse() { Tween(label->Object()).Punch(1.1f, 0.3f); }
