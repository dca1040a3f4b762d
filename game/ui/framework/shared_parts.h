#pragma once

#include "game/ui/framework/tap_button.h"

class TextLabel;

// A part that exists once and is lent to the screen that is shown.
class SharedPart : public BehaviourBase {
public:
	float shownX = 0, hiddenX = 640;
	virtual void Show(float delay), Hide(float delay);
	void Park(GameObject& holder);
};

class TitleBar : public SharedPart {
public:
	Ref<TextLabel> label;
	Ref<TapButton> back;
	void SetTitle(std::string_view key); // a text key, or a text that is its own key, such as a stage's name
	void ShowNormal();                   // with its back button
};

class InfoBar : public SharedPart {
public:
	Ref<TextLabel> label;
	void Setup(), SetText(std::string text);
};

class SideButton : public SharedPart {
public:
	Ref<TextLabel> label;
	Ref<TapButton> button;
	int value = 0;
	Signal<> onClick;
	void Configure(std::string text, bool leftSide, bool enabled = true);
	std::string Label() const;
};
