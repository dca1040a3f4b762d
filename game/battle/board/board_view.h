#pragma once

#include "game/battle/rules/puzzle_board.h"
#include "game/battle/views/battle_view.h"

class BoardDimmer;
class BoardHand;
class BoardHint;
class CellMarks;
class GemBursts;
class GemView;

// The gem board on screen.
class BoardView : public BattleView {
public:
	Ref<BoardHand> hand;
	Ref<BoardHint> hint; // ends with the newcomer's first match
	Ref<BoardDimmer> dimmer;
	Ref<GemBursts> bursts;
	Ref<CellMarks> marks;
	Ref<ClipArea> window; // new gems come in from above it
	Ref<BoxCollider> touchArea;
	Ref<GameObject> upperGround; // of the rows that are not always there
	Ref<Renderer> armed;         // bars around the board before a special move
	std::array<Ref<GemView>, PuzzleBoard::extendedRows * PuzzleBoard::columns> gems; // by the gem's number

	void Show(Battle&) override;
	void Update() override;

	void BoardRevealed(float seconds) override;
	void GemPicked(const PuzzleGem&) override;
	void MoveStarted(float seconds) override;
	void SignsChanged() override;
	void PlayerTurnStarted() override { SignsChanged(); }
	void GemSwapped(const GemSwap&) override;
	void GemDropped(const PuzzleGem&) override;
	void MoveEnded() override;
	void GroupCleared(const GroupClear&) override;
	void GemsFalling(std::span<const GemFall>, float seconds) override;
	void GemConverted(const GemChange&) override;
	void GemChanged(const PuzzleGem&) override;
	void BoardDimmed() override;
	void BoardBrightened() override;
	void DimReset() override;
	void BoardCollapsed() override;
	void BoardRestored(float seconds) override;
	void RowsChanged(int rowCount) override;
	void ShowEffect(const BattleEffect&) override;

private:
	GemView& ViewOf(const PuzzleGem&);
	Vec2 PlaceOf(int cell) const;
	bool ReturnIfBurst(const PuzzleGem&);
	void Layout(int rowCount);
	void DropGround(float height);
	void Reveal(float seconds);

	Battle* battle = nullptr;
	float nextTwinkle = 1;
};
