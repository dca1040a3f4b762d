#pragma once

#include "game/ui/framework/tap_button.h"
#include "game/ui/widgets/text_label.h"

#include <optional>

// A text that can be touched, without a face of its own.
class DimTextButton : public TapButton {
public:
	Ref<TextLabel> label;

	void SetText(std::string);
	void SetDimmed(bool); // there is nothing to touch it for
	void SetHighlighted(bool);
	void Pulse(); // look here
	void Press() override;
	void Release() override;

private:
	void SetAlpha(float);

	bool dimmed = false;
	std::optional<bool> highlighted;
};
