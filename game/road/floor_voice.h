#pragma once

#include "game/battle/views/battle_view.h"

#include <string>

// Some floors have something to say: the texts "floor_says_ID_1" and on when their first enemies stand there,
// and "floor_ends_ID_1" and on before the last ones.
class FloorVoice : public BattleView {
public:
	void EntranceFinished() override;
	void Update() override;

private:
	std::string texts; // it says one after the other; empty: that was all
	int said = 0;
};
