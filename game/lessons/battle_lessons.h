#pragma once

#include "game/battle/views/battle_tutorial.h"

class GuidedMove;

// The lessons in battles. The very first battle has nothing else to do: a move, a combo, a skill. In all
// others a rule is explained when the newcomer meets it, and now and then a board shows what more can be
// done.
class BattleLessons : public BattleTutorial {
public:
	void Prepare(BattleSetup&) override;
	void Show(Battle&) override;
	void Update() override;

	void WaveBuilt() override;
	void PlayerTurnStarted() override { isTold = false; }
	void FloorCleared() override;

private:
	void Teach();
	void Say(std::string key);
	void PointAtSkill();
	void TellRule();

	Battle* battle = nullptr;
	Ref<GuidedMove> move;
	std::string said; // the text that the narrator shows
	bool isFirst = false, isSuggesting = false, pointsAtSkill = false;
	bool isTold = false; // in this turn
	int toldRules = 0;   // in this battle
};
