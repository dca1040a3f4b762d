/*
 * place has to be set before OnEnter runs, which creates there the panel that both transitions
 * then use.
 */
#pragma once

#include "game/account/sound_settings_panel.h"
#include "game/ui/framework/screen_base.h"

// 30010: sound and questions.
class OptionsScreen : public ScreenBase {
public:
	Ref<GameObject> place;
	void OnEnter() override;
	float TransitionIn() override;
	float TransitionOut() override;

private:
	Ref<SoundSettingsPanel> panel;
};

void BuildOptionsScreen(GameObject& root);
