#pragma once

#include "game/battle/views/battle_tutorial.h"
#include "game/lessons/narrator.h"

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
	void GemPicked(const PuzzleGem&) override;
	void GemDropped(const PuzzleGem&) override;
	void GroupCleared(const GroupClear&) override;
	void ComboFinished(int comboCount) override;
	void SkillStarted(const PlayerMonsterInstance&, const ActiveSkill&, float seconds) override;
	void TeamAttackFinished() override { isWatching = false; }
	void PlayerTurnStarted() override { hasLooked = isWatching = false; }
	void LastWaveStarted(bool resumed) override;
	void FloorCleared() override;
	void TeamDefeated() override;

private:
	void Teach();
	void Say(std::string key, Narrator::Place place = Narrator::inBattle);
	void PointAtSkill();
	void Sweep(bool on);
	Coroutine SweepRows();
	Coroutine SlowMotion(float delay, float scale, float duration);
	void TellRule();
	void LetRead();

	Battle* battle = nullptr;
	Ref<GuidedMove> move;
	std::string said; // the text that the narrator shows
	float saidAt = 0; // its place's upper edge
	bool isFirst = false, isSuggesting = false, pointsAtSkill = false;
	bool isWatching = false; // what his first move does
	Routine sweep;
	double readUntil = 0;            // what stands there stays until then
	double makesWayFrom = 0;         // then the next move's strikes end it, too
	bool staysWhileIdle = false;     // after that time, too
	bool hasLooked = false;          // for a rule to be told in this turn
	int toldRules = 0, toldTurn = 0; // in this battle
};
