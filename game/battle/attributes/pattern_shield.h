#pragma once

#include "game/battle/attributes/enemy_shields.h"

// Draws a figure on the board. One group of gems that covers it opens the shield for the team's attack; at
// the third level it must be exactly that figure.
class EnemyAttributePatternShield : public EnemyShield {
public:
	EnemyAttributePatternShield(Battle& battle, const Numbers& n)
		: EnemyShield(battle, 51), level(int(n[0])) {}
	EnemyDemand GetDemand() const override;

private:
	void Begin(AttachReason) override;
	void End() override { cells.clear(); }
	void Save(WordWriter&) const override;
	void Load(WordReader&) override;
	bool LetsThrough(const EnemyHit&) const override { return open && IsTurnRunning(); }
	void OnGemsCleared(GemsCleared&);
	int UpperCells() const { return battle.board.cellCount - PuzzleBoard::normalCells; }

	void DrawPattern();
	std::pair<int, int> DrawStarts();
	void AddLine(int first, int step, int count);
	void AddFigure();
	void AddWideFigure();
	void AddCross();

	int level;
	std::vector<int> cells; // of the lower five rows
	bool open = false;
};
