/*
 * A button with a text, which can be disabled and selected independently of each other.
 */
#pragma once

#include "game/ui/framework/tap_button.h"
#include "game/ui/widgets/text_label.h"

// The text button of screens and dialogs.
class LabelButton : public TapButton {
public:
	Ref<TextLabel> label;
	// Names of sprites; SetSelected shows one or the other.
	std::string plainSprite, selectedSprite;

	void SetLabel(std::string text); // also enables it
	void SetDisabled(bool);
	void SetSelected(bool);
	bool IsDisabled() const { return disabled; }
	bool IsSelected() const { return selected; }

protected:
	// The whole button answers a press.
	GameObject* PressedPart() override { return &Object(); }

private:
	bool selected = false, disabled = false;
};
