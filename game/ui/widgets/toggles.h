#pragma once

#include "game/ui/widgets/kind_icon.h"
#include "game/ui/widgets/label_button.h"

// A picture that is on or off.
class ToggleSprite : public BehaviourBase {
public:
	Ref<Sprite> sprite;
	std::string onSprite = "check_on", offSprite = "check_off";
	void SetOn(bool);
	bool IsOn() const { return isOn; }

private:
	bool isOn = false;
};

// A row with a box to tick, a title and a line of text.
class CheckRow : public TapButton {
public:
	Ref<KindIcon> picture;
	Ref<TextLabel> titleLabel, textLabel;
	Ref<ToggleSprite> toggle;
	void Init(int pictureNumber, std::string title, std::string text);
	bool IsOn() const { return toggle->IsOn(); }
	void SetOn(bool on) { toggle->SetOn(on); }
};
