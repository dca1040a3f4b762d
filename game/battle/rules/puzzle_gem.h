#pragma once

class PuzzleBoard;

// One gem. It lives as long as the board; cleared gems come back as new ones.
class PuzzleGem {
public:
	PuzzleGem(PuzzleBoard& board, int id) : id(id), board(board) {}

	static int ColumnOf(int cell) { return cell % 6; }
	static int RowOf(int cell) { return cell / 6; }

	// All of these show the new face; a gem that hides its kind goes on hiding it.
	void SetFace(int kind, int level);
	void Upgrade();
	void RerollNormal();
	void RerollEnhanced();
	// These two also show what it has hidden.
	void RerollKind();
	void Downgrade();
	// After `hidden` or another member was changed directly.
	void RefreshFace();

	// Changes places with the gem there.
	void SwapTo(int targetCell);

	const int id;         // 0 to 47, the same for the whole battle
	int kind = 1;         // its element; 6 heals
	int level = 1;        // 2: enhanced
	int cell = 0;         // row × 6 + column, row 0 on top
	bool hidden = false;  // doesn't show its kind
	bool matched = false; // will be cleared, or is already

private:
	PuzzleBoard& board;
};
