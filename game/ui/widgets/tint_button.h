#pragma once

#include "game/ui/framework/tap_button.h"

// For what can't shrink under the finger: its face, the first picture of the object, darkens instead.
class TintButton : public TapButton {
public:
	Colour pressedColor{0.72f, 0.72f, 0.72f, 1}; // of the usual one

	void Press() override;
	void Release() override;

private:
	std::optional<Colour> normalColor;
};
