/*
 * Puts the sound settings panel into the screen's place on entering and moves it in and out
 * together with the screen. LocalSettings is saved once, on the way out, and not at each change in
 * the panel.
 */
#include "game/account/options_screen.h"

#include "game/core/local_settings.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/scenery.h"
#include "game/ui/ui_parts.h"

void OptionsScreen::OnEnter() { panel = AddSoundSettingsPanel(*place); }

float OptionsScreen::TransitionIn() {
	panel->Show();
	return ScreenBase::TransitionIn();
}

float OptionsScreen::TransitionOut() {
	LocalSettings::Instance().Save();
	panel->Hide();
	return ScreenBase::TransitionOut();
}

void BuildOptionsScreen(GameObject& root) {
	auto& screen = root.Add<OptionsScreen>();
	screen.titleKey = "screen_30010";
	screen.backScreen = ScreenId::OthersMenu;
	screen.place = AddPart(root, "place", 0, 190, 0);
	AddBackground(root, 5);
}
