#pragma once

#include "game/ui/framework/tap_button.h"
#include "game/ui/widgets/slide_switch.h"
#include "game/ui/widgets/text_label.h"

// A picture that is on or off.
class ToggleSprite : public BehaviourBase {
public:
	Ref<Sprite> sprite;
	std::string onSprite = "check_on", offSprite = "check_off";
	void SetOn(bool);
	bool IsOn() const { return isOn; }
	void Follow(Signal<>& on, Signal<>& off); // is on from the one to the other

private:
	bool isOn = false;
};

// A box to tick, with a caption.
class CheckBox : public TapButton {
public:
	Ref<ToggleSprite> toggle;
	Ref<TextLabel> caption;
	std::function<void(bool)> onChanged; // by a touch
	bool IsOn() const { return toggle->IsOn(); }
	void SetOn(bool on) { toggle->SetOn(on); }
	void Start() override;
};

// A row with a switch, a title and a line of text.
class CheckRow : public TapButton {
public:
	Ref<Sprite> picture; // one of ui/goods
	Ref<TextLabel> titleLabel, textLabel;
	Ref<SlideSwitch> slide;
	std::function<void(bool)> onChanged; // by the player
	void Init(std::string_view pictureName, std::string title, std::string text, bool on);
};

CheckBox& AddCheckBox(GameObject& parent, std::string_view key, float x, float y, float z,
	float width = 440); // its middle
