#pragma once

#include "game/ui/widgets/label_button.h"
#include "game/ui/widgets/slide_panel.h"

// A part that exists once and is lent to the screen that is shown.
class SharedPart : public SlidePanel {
public:
	void Park(GameObject& holder);
};

class TitleBar : public SharedPart {
public:
	Ref<TextLabel> label;
	Ref<TapButton> back;
	Ref<SlicedSprite> ribbon;
	void SetTitle(std::string_view key); // or a text that is its own key, such as a stage's name
	void SetGolden(bool);                // for a success
	void ShowNormal();                   // with its back button
};

class InfoBar : public SharedPart {
public:
	Ref<TextLabel> label;
	void Setup(), SetText(std::string text);
};

class SideButton : public SharedPart {
public:
	Ref<LabelButton> button;
	void Configure(std::string text, bool leftSide, bool enabled = true);
	std::string Label() const;
};
