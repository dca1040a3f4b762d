#include "game/ui/widgets/label_button.h"

#include "engine/tween.h"
#include "game/ui/look.h"

void LabelButton::SetLabel(std::string text) {
	SetDisabled(false);
	label->SetText(std::move(text));
}

void LabelButton::SetDisabled(bool on) {
	disabled = on;
	enabled = autoPress = !on;
	sprite->colour.a = on ? 0.5f : 1;
}

void LabelButton::SetSelected(bool on) {
	selected = on;
	normalSprite = on ? selectedSprite : plainSprite;
	sprite->Show(normalSprite);
}

void LabelButton::Press() {
	StopTweens(Object());
	Tween(Object()).Scale(Look::pressedScale, Look::pressSeconds);
	TapButton::Press();
}

void LabelButton::Release() {
	StopTweens(Object());
	Tween(Object()).Scale(1, Look::pressSeconds);
	TapButton::Release();
}
