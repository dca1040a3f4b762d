#pragma once

#include "game/ui/widgets/status_bar.h"

// A small number in a red plate; 0 hides it, −100 shows "new".
class NumberPlate : public BehaviourBase {
public:
	static constexpr int news = -100;
	Ref<TextLabel> label;
	void SetValue(int), Hide() { SetValue(0); }
};

// The menu below the screens: its buttons' badges and highlights, and the countdown to the next stamina
// point.
class StatusHeader : public EdgeBar {
public:
	void ShowPlayerValues(), RestartTimer(), TickTimer();
	void AnimateStamina(int max, int current);

	std::vector<Ref<NumberPlate>> numbers; // friend requests, inbox, new cards; the fourth is the menu's news
	std::vector<Ref<Renderer>> tabHighlights; // five
	Ref<TextLabel> timerLabel;
	Ref<Renderer> fullMark;

private:
	int shownStamina = -1, shownMaxStamina = -1;
	float shownRatio = -1;
	Routine timer;
};
