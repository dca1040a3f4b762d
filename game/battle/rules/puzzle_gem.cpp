#include "game/battle/rules/battle.h"

void PuzzleGem::SetFace(int newKind, int newLevel) {
	kind = newKind;
	level = newLevel;
	hidden = false;
	RefreshFace();
}

void PuzzleGem::Upgrade() { SetFace(kind, 2); }

void PuzzleGem::RerollNormal() { SetFace(board.PickAllowedKind(), 1); }

void PuzzleGem::RefreshFace() { board.battle.observer.GemChanged(*this); }

void PuzzleGem::SwapTo(int targetCell) {
	auto* other = board.gems.at(targetCell);
	board.gems[cell] = other;
	board.gems[targetCell] = this;
	other->cell = cell;
	cell = targetCell;
}
