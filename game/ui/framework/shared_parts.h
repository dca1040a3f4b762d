#pragma once

#include "game/ui/widgets/label_button.h"

// A part that exists once and is lent to the screen that is shown.
class SharedPart : public BehaviourBase {
public:
	float shownX = 0, hiddenX = 640;
	void Show(float delay), Hide(float delay);
	void Park(GameObject& holder);

private:
	void Slide(float from, float to, float delay);
};

class TitleBar : public SharedPart {
public:
	Ref<TextLabel> label;
	Ref<TapButton> back;
	void SetTitle(std::string_view key); // or a text that is its own key, such as a stage's name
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
	int value = 0;
	void Configure(std::string text, bool leftSide, bool enabled = true);
	std::string Label() const;
};
