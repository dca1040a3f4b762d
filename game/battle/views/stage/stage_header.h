#pragma once

#include "game/battle/views/count_labels.h"
#include "game/ui/widgets/text_label.h"

// What the team has found so far, and how far it has come.
class StageHeader : public BehaviourBase {
public:
	void Build();
	void ShowCoins(int coins); // counts up to them
	void ShowDrops(int drops);
	void ShowWave(int wave, int waveCount);
	void ShowTurnsLeft(int turns); // on a floor that limits them

private:
	Ref<CountingLabel> coins;
	Ref<Digits> drops;
	Ref<TextLabel> wave, turns;
};
