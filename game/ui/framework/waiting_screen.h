#pragma once

#include "game/ui/framework/screen_base.h"

// 140001: the blank place between two screens where requests are sent. It hardly ever comes up, since the
// request's answer names the next screen first.
class WaitingScreen : public ScreenBase {
public:
	static bool IsBusy(); // on its way or up
	void OnBack() override;
};

// Stands in for screens that are not built yet: a title and a way home.
class PlaceholderScreen : public ScreenBase {
public:
	void OnBack() override;
};
