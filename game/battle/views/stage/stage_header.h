#pragma once

#include "game/battle/views/battle_layout.h"
#include "game/battle/views/count_labels.h"
#include "game/battle/views/stage/floor_progress_marker.h"
#include "game/ui/widgets/text_label.h"

// What the team has found so far, and how far it has come.
class StageHeader : public BehaviourBase {
public:
	// Where what was found goes, in the design space.
	static constexpr Vec2 coinPlace{BattleLayout::coinCounter.x - 30, BattleLayout::coinCounter.y};
	static constexpr Vec2 dropPlace{BattleLayout::dropCounter.x - 30, BattleLayout::dropCounter.y};

	Ref<CountingLabel> coins;
	Ref<Digits> drops;

	void Build(int waveCount);
	void ShowCoins(int coins); // counts up to them
	void ShowDrops(int drops);
	void ShowWave(int wave, const std::string& told);
	void WalkTo(int wave, float seconds);
	void ShowTurnsLeft(int turns); // on a floor that limits them

private:
	Ref<TextLabel> wave, turns;
	Ref<FloorProgressMarker> progress; // none: there is a single wave
};
