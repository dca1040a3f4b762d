/*
 * Changes a gem's face and its place on the board; each change of face ends in RefreshFace, which
 * tells the battle's observer.
 */
#include "game/battle/rules/battle.h"

void PuzzleGem::SetFace(int newKind, int newLevel) {
	kind = newKind;
	level = newLevel;
	RefreshFace();
}

void PuzzleGem::Upgrade() { SetFace(kind, 2); }

void PuzzleGem::Downgrade() {
	if (level == 1) return;
	hidden = false;
	SetFace(kind, 1);
}

void PuzzleGem::RerollNormal() { SetFace(board.PickAllowedKind(), 1); }

void PuzzleGem::RerollEnhanced() { SetFace(board.PickAllowedKind(), 2); }

void PuzzleGem::RerollKind() {
	hidden = false;
	SetFace(board.PickAllowedKind(), level);
}

void PuzzleGem::RefreshFace() { board.battle.observer.GemChanged(*this); }

void PuzzleGem::SwapTo(int targetCell) {
	auto* other = board.gems.at(targetCell);
	board.gems[cell] = other;
	board.gems[targetCell] = this;
	// The other gem takes this one's old cell before that is overwritten; swapping with itself
	// changes nothing.
	other->cell = cell;
	cell = targetCell;
}
