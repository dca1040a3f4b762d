#pragma once

#include "game/battle/views/count_labels.h"
#include "game/battle/views/gauge_bar.h"

class TextLabel;

// The team's hit points, what takes them and what gives them back.
class TeamGauge : public BehaviourBase {
public:
	static TeamGauge& Create(GameObject& view);

	void ShowHitPoints(float hp, float most, float seconds = 0.4f);
	void ShowHit(float damage), EndHits(); // hits sum up until their end
	void ShowRecovery(float gathered);     // 0: it is paid out
	void ShowHeal(float amount);           // before the hit points rise

	Ref<TextLabel> number;
	Ref<RisingCountLabel> damage;
	Ref<PulsingCountLabel> recovery;

	void SetPoisoned(bool);

private:
	void WriteNumber(float hp);
	void SetLow(bool);

	Ref<GaugeBar> bar;
	Ref<Renderer> danger;   // the red edge of the screen
	Ref<GameObject> clouds; // while it is poisoned
	float shownHp = 0, most = 0;
	double countedUntil = -1; // the turn's number tells of all healing
	bool isLow = false;
};
