#pragma once

#include "game/ui/widgets/percent_gauge.h"
#include "game/ui/widgets/text_label.h"

class TapButton;

// Slides in from above or below.
class EdgeBar : public BehaviourBase {
public:
	float shownY = 0, hiddenY = 0;
	float SlideIn(float delay = 0), SlideOut(float delay = 0); // 0.2 s
	void ShowNow(), HideNow();
};

// The player's bar above the screens: name, level, stamina, coins, diamonds.
class StatusBar : public EdgeBar {
public:
	void Init();
	void SetPlayerName(std::string), SetLevel(int);
	void ShowCoins(int), CountCoinsTo(int), SetCountNow(int diamonds), CountTo(int diamonds);
	void SetStamina(float max, float current);
	static void AddStamina(float delta);
	void ToggleStaminaText(); // points or percent

	Ref<TextLabel> nameLabel, levelLabel, coinLabel, diamondLabel, staminaText, staminaPercentText,
		timerLabel;
	Ref<Sprite> fullMark;
	Ref<TapButton> staminaToggle;
	Ref<PercentGauge> gauge;

private:
	void SetGauge(float seconds);

	std::string playerName;
	int coinValue = -1, countValue = -1;
	float staminaShown = -1, staminaMax = -1;
};
