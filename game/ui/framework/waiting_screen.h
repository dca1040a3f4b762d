#pragma once

#include "game/ui/framework/screen_base.h"

// 140001: the empty place between two screens, where requests are sent. It hardly ever comes up, since the
// answer names the next screen first. As 150014 it stands between a screen and the battle below.
class WaitingScreen : public ScreenBase {
public:
	static bool IsBusy();                       // it is up: no button takes touches
	float TransitionIn() override { return 0; } // there is nothing to see
	float TransitionOut() override { return 0; }
	void OnShown() override;
};
