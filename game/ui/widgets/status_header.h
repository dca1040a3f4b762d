#pragma once

#include "game/ui/widgets/status_bar.h"

// A count in a small plate; 0 hides it.
class NumberPlate : public BehaviourBase {
public:
	static constexpr int news = -100;   // an exclamation mark in place of a number
	static std::string Text(int value); // as much as fits in: "99+"
	Ref<TextLabel> label;
	void SetValue(int);
	void Hide() { SetValue(0); }
};

// The menu below the screens with the counts and highlights of its buttons, and the countdown to the next
// point of stamina.
class StatusHeader : public EdgeBar {
public:
	void ShowPlayerValues();
	void RestartTimer();
	void TickTimer();               // every second
	static int CountNewDraws();     // that friend points pay for; 0: no more than when he last looked
	static void MarkDrawsSeen();    // he looks
	static void MarkCardsSeen();    // he looks into his card box
	static bool IsNew(const Card&); // came a short time ago; a battle ends it once he has seen it
	void AnimateStamina(int max, int current);

	std::array<Ref<NumberPlate>, 4> numbers; // cards not yet looked at, new draws, news, friends
	std::array<Ref<Renderer>, 5> tabHighlights;
	Ref<StatusBar> statusBar;
	Ref<TextLabel> timerLabel;
	Ref<Renderer> fullMark;

	void Start() override;

private:
	int shownStamina = -1, shownMaxStamina = -1;
	Routine timer;
};
