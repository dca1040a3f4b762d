#pragma once

#include "game/ui/widgets/pace_row.h"
#include "game/ui/widgets/slide_panel.h"
#include "game/ui/widgets/slider_bar.h"
#include "game/ui/widgets/toggles.h"

// What the player chooses on this device: how loud it is, and what the game asks and tells.
class SoundSettingsPanel : public SlidePanel {
public:
	struct Volume {
		Ref<TapButton> muteButton;
		Ref<Sprite> icon;
		Ref<SliderBar> slider;
	} music, effects;
	Ref<CheckRow> notifications, skillQuestion, cardMessages;
	Ref<PaceRow> pace;        // of the shows of cards
	Ref<TextLabel> infoLabel; // who plays

	void Setup(); // once all that is set

private:
	void SetupVolume(Volume&, const char* picture, float level, std::function<void(float)> changed);
};

SoundSettingsPanel& AddSoundSettingsPanel(GameObject& parent);
