#pragma once

#include "game/net/game_catalogue.h"
#include "game/ui/framework/menu_list_screen.h"
#include "game/ui/widgets/percent_gauge.h"
#include "game/ui/widgets/popup_toast.h"

// 10003: the floors of the chosen stage, the newest at the bottom.
class FloorSelectScreen : public MenuListScreen {
public:
	Ref<TextLabel> progressLabel;
	Ref<PercentGauge> progressBar;

	static void Open(FloorPtr chosen); // and asks what that one asks for

	bool Prepare() override;
	void OnShown() override;
	void OnLeave() override;
	void OnListItemSelected(MenuRow&) override {}

private:
	void Choose(FloorPtr);
	void ShowNext(const Stage&);
	void ShowProgress(float cleared);
	Coroutine CountUpProgress();
	void ShowTip();

	static inline FloorPtr chosen; // before it opened
	Ref<PopupToast> tip;
	double toldAt = 0;
	Fn tellAgain; // the tip
};

void BuildFloorSelectScreen(GameObject& root);
