/*
 * Keeps a text button's look in step with whether it is disabled or selected.
 */
#include "game/ui/widgets/label_button.h"

#include "game/ui/look.h"

void LabelButton::SetLabel(std::string text) {
	SetDisabled(false);
	label->SetText(std::move(text));
	// A selected button keeps its text in the colour that suits its selected sprite.
	if (selected) label->SetColor(Look::onAccent);
}

void LabelButton::SetDisabled(bool on) {
	disabled = on;
	enabled = autoPress = !on;
	sprite->colour.a = on ? 0.5f : 1;
}

void LabelButton::SetSelected(bool on) {
	selected = on;
	picture = on ? selectedSprite : plainSprite;
	sprite->Show(picture);
	if (on)
		label->SetColor(Look::onAccent);
	else
		label->ResetColor();
}
