#pragma once

#include "game/battle/rules/battle.h"
#include "game/battle/rules/rule_table.h"
#include "game/battle/rules/skill.h"

// The next move costs no turn.
class BoardFlagSkill : public ActiveSkill {
public:
	BoardFlagSkill(Battle& battle, const Numbers&) : ActiveSkill(battle) {}
	bool CanUse() const override { return !battle.board.skipAttackOnce; }
	Obstacle GetObstacle() const override { return Obstacle::SameEffect; }
	void Activate(PlayerMonsterInstance& user) override;
};

// Deals the board again.
class BoardCallSkill : public ActiveSkill {
public:
	BoardCallSkill(Battle& battle, const Numbers&) : ActiveSkill(battle) {}
	void Activate(PlayerMonsterInstance& user) override;
};

// The next move lasts longer, and gems may be put down and others picked until its time is up.
class TimedBoardSkill : public ActiveSkill {
public:
	TimedBoardSkill(Battle& battle, const Numbers& numbers) : ActiveSkill(battle), seconds(numbers[0]) {}
	bool CanUse() const override { return !battle.board.resumeDrag; }
	Obstacle GetObstacle() const override { return Obstacle::SameEffect; }
	void Activate(PlayerMonsterInstance& user) override;

private:
	float seconds;
};

// Works until the next turn begins.
class OneTurnSkill : public ActiveSkill {
public:
	using ActiveSkill::ActiveSkill;
	bool CanUse() const override { return !user; }
	Obstacle GetObstacle() const override { return Obstacle::SameEffect; }
	void Activate(PlayerMonsterInstance& user) override;
	void SaveState(WordWriter&) const override;
	void LoadState(WordReader&) override;

protected:
	virtual void Begin() = 0;
	virtual void End() {}

	PlayerMonsterInstance* user = nullptr; // while it works

private:
	void Start(PlayerMonsterInstance& user);
	void OnTurnStarted();
};

// Three more rows, more time, and stronger gems of the user's element.
class BoardOverlaySkill : public OneTurnSkill {
public:
	BoardOverlaySkill(Battle& battle, const Numbers& numbers)
		: OneTurnSkill(battle), seconds(numbers[0]), gemBonus(numbers[1]) {}
	bool CanUse() const override;

private:
	void Begin() override;
	void End() override { LeaveBoard(); }
	void LeaveBoard() { battle.board.ShrinkToFiveRows(); }
	void OnGemsCleared(GemsCleared&);

	float seconds, gemBonus;
};

// Matches of one kind count more.
class DelegateBoardSkill : public OneTurnSkill {
public:
	DelegateBoardSkill(Battle& battle, const Numbers& numbers)
		: OneTurnSkill(battle), factor(numbers[0] / 100), kind(int(numbers[1])) {}

private:
	void Begin() override { battle.board.worths[kind] *= factor; }

	float factor;
	int kind;
};

// Turns the gems of two kinds into a third and enhances some of them. From then on luck may make its member
// ready again after any skill.
class BoardPatternSkill : public ActiveSkill {
public:
	BoardPatternSkill(Battle& battle, const Numbers& numbers)
		: ActiveSkill(battle), to(int(numbers[0])), first(int(numbers[1])), second(int(numbers[2])),
		  enhancedCount(int(numbers[3])), chance(numbers[4]) {}
	bool CanUse() const override;
	void Activate(PlayerMonsterInstance& user) override;
	void SaveState(WordWriter&) const override;
	void LoadState(WordReader&) override;

private:
	void FavourSkillsOf(PlayerMonsterInstance&);
	void OnSkillDone();
	Coroutine MakeReadyAgain(PlayerMonsterInstance& user);

	int to, first, second, enhancedCount;
	float chance;
	PlayerMonsterInstance* favourite = nullptr;
};

// Turns so many gems into one kind: hearts first, then those it beats. Some kinds of it gain a gem a turn.
class GemFloodSkill : public ActiveSkill {
public:
	GemFloodSkill(Battle& battle, const Numbers& numbers)
		: ActiveSkill(battle), target(int(numbers[0])), maximum(int(numbers[1])), charging(numbers[2]) {}
	bool CanUse() const override;
	void Activate(PlayerMonsterInstance& user) override;
	int GetCharge() const override;
	void SaveState(WordWriter&) const override;
	void LoadState(WordReader&) override;

private:
	int target, maximum;
	bool charging;
	int lastTurn = -1; // the charge counts from here
};
