#pragma once

#include "engine/tween.h"
#include "game/net/card.h"
#include "game/ui/widgets/percent_gauge.h"
#include "game/ui/widgets/text_label.h"

class CardIcon;
class TapButton;

// A bar that slides in over an edge of the screen.
class EdgeBar : public BehaviourBase {
public:
	float shownY = 0, hiddenY = 0;
	float SlideIn(float delay = 0), SlideOut(float delay = 0); // seconds
	void ShowNow(), HideNow();

private:
	float Slide(float to, float delay, Ease);
	void PlaceAt(float y);
};

// The player above the screens: name, level, stamina, coins, diamonds. Numbers jump or count to their goal.
class StatusBar : public EdgeBar {
public:
	void Init();
	void SetPlayerName(std::string), SetLevel(int), SetPortrait(const CardPtr&);
	int Level() const { return level; }
	void ShowCoins(int), CountCoinsTo(int);
	void SetCountNow(int diamonds), CountTo(int diamonds);
	void SetStamina(float max, float current);
	void SetWaited(int seconds);
	void SetExperience(int intoLevel, int span); // below the level
	void AddStamina(float delta);                // counts there, never past the maximum
	void ToggleStaminaText();                    // points or percent
	void HookStaminaToggle(TapButton&);          // a touch of that does it

	Fn onLevelChanged;

	Ref<TextLabel> nameLabel, levelLabel, coinLabel, diamondLabel, staminaText, staminaPercentText;
	Ref<CardIcon> portrait; // the card that other players see
	Ref<TapButton> staminaToggle;
	Ref<PercentGauge> gauge;
	Ref<GameObject> experience; // as wide as the whole level

private:
	struct Number {
		int shown = -1, goal = -1; // nothing yet
	};
	static void ShowGain(TextLabel&, int);
	static void Count(TextLabel&, Number&, int goal, float seconds);
	void TellStamina(float now);

	Number coins, diamonds;
	int level = 0;
	float stamina = -1, staminaMax = -1;
	float waited = 0; // seconds, for the next point
	bool showsPercent = false;
};
