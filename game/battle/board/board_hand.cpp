/*
 * Turns the touches of one finger into drag steps on the puzzle board, and draws the gem that is
 * carried. Press notes the finger, Follow looks for it again each frame, and WalkTo leads the
 * board's dragged gem to the cell beneath it. The board itself holds the state of the drag, so its
 * end is noticed by asking IsDragging. Take and Drop switch the carried picture on and off;
 * without a finger the picture follows the board's drag cell. Places here have y growing
 * downwards.
 */
#include "game/battle/board/board_hand.h"

#include "engine/engine.h"
#include "game/battle/board/countdown_timer.h"
#include "game/battle/board/gem_view.h"
#include "game/battle/rules/battle.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/board_touch.h"

#include <algorithm>

namespace {

using BattleLayout::cell;

constexpr float liftTime = 0.09f, liftedSize = 1.24f;
constexpr Vec2 aboveFinger{0, -14};
constexpr float edge = 38;          // where the gem stops, to be seen whole
constexpr float cornerReach = 0.6f; // of a cell from its middle: who cuts a corner enters neither neighbour
constexpr float scriptedSpeed = 18;

int Towards(int from, int to) { return from + (to > from) - (to < from); }

} // namespace

void BoardHand::Press() {
	const Touch& touch = Engine::Get().input.Touches().front();
	finger = touch.finger;
	hasTaken = false;
	TakeUnder({touch.position.x, screenSize.y - touch.position.y});
	// Tells Follow whether the finger has left this cell before its gem could be taken.
	pressedCell = CellUnder(touched);
}

// Stays a unit inside the edges, or CellUnder would count too far: exactly on the board's upper
// edge it gives row -1.
Vec2 BoardHand::OnBoard(Vec2 place) const {
	return glm::clamp(
		place, Vec2(1, screenSize.y - float(battle->board.rowCount) * cell + 1), screenSize - 1.0f);
}

void BoardHand::TakeUnder(Vec2 place) {
	touched = OnBoard(place);
	hasTaken = battle->board.PickGem(CellUnder(touched));
}

// Follow comes first so that Carry draws with this frame's touch, and the timer goes last because
// it sits where Carry put the gem.
void BoardHand::Update() {
	if (finger != none) Follow();
	if (isCarrying) Carry();
	if (timer->IsEnabled()) {
		timer->share = battle->board.MoveTimeLeft() / moveTime;
		timer->Object().SetLocalPosition(BattleLayout::At(shown, timer->Object().LocalPosition().z));
	}
}

// Whatever takes the finger away puts the gem down, and the turn goes on.
void BoardHand::Follow() {
	const auto touches = Engine::Get().input.Touches();
	const auto touch = std::ranges::find(touches, finger, &Touch::finger);
	const bool isLost = touch == touches.end() || touch->phase == Touch::Cancelled;
	if (isLost || BoardTouchDispatcher::IsCovered()) return Lose();

	const Vec2 place{touch->position.x, screenSize.y - touch->position.y};
	const bool isLifted = touch->phase == Touch::Ended;
	if (battle->board.IsDragging()) {
		touched = Reach(place);
		WalkTo(CellUnder(touched)); // also where a quick finger was when it left
	} else if (hasTaken) {
		finger = none; // the time is up
	} else if (CellUnder(OnBoard(place)) != pressedCell) {
		finger = none; // he began too early, and would move what he never touched
	} else if (!isLifted) {
		// Tried again each frame while the finger rests on its cell, until PickGem agrees.
		TakeUnder(place);
	}
	if (isLifted) Lose();
}

void BoardHand::Lose() {
	finger = none;
	if (hasTaken) battle->board.ReleaseDrag();
}

// The nearest place to which the gem can go.
Vec2 BoardHand::Reach(Vec2 place) const {
	const PuzzleBoard& board = battle->board;
	const PuzzleBoard::Fence& fence = board.fence;
	Vec2 corner(0, screenSize.y - float(board.rowCount) * cell), far = screenSize;
	// A fence without columns means the whole board. The unit taken off at the far side keeps
	// CellUnder from naming the cell beyond it.
	if (fence.columns > 0) {
		corner += cell * Vec2(fence.column, fence.row);
		far = corner + cell * Vec2(fence.columns, fence.rows);
	}
	return glm::clamp(place, corner + 1.0f, far - 1.0f);
}

// Rows are counted up from the screen's lower edge, where the board ends however many rows it has,
// and then turned round.
int BoardHand::CellUnder(Vec2 place) const {
	const PuzzleBoard& board = battle->board;
	const int column = int(place.x / cell);
	const int row = board.rowCount - 1 - int((screenSize.y - place.y) / cell);
	return row * PuzzleBoard::columns + column;
}

void BoardHand::WalkTo(int target) {
	PuzzleBoard& board = battle->board;
	int column = PuzzleGem::ColumnOf(board.DragCell()), row = PuzzleGem::RowOf(board.DragCell());
	const int lastColumn = PuzzleGem::ColumnOf(target), lastRow = PuzzleGem::RowOf(target);
	const Vec2 way(lastColumn - column, lastRow - row);
	const Vec2 off = touched - BattleLayout::CellCentre(lastColumn, lastRow, board.rowCount);
	const bool isBeside = glm::length(way) == 1, isPast = glm::dot(off, way) > 0;
	// Waits at a corner. On the way right, a finger 0.45 cells left of and 0.45 above the middle
	// is 0.64 away, more than 0.6, so the gem stays and can still go diagonally. Past the middle
	// it enters anyway.
	if (isBeside && !isPast && glm::length(off) > cornerReach * cell) return;

	// Goes diagonally as long as both differ: from column 0, row 0 to column 3, row 1 it passes
	// (1, 1) and (2, 1) and enters (3, 1). A drag that ends on the way stops the walk.
	while (board.IsDragging() && (column != lastColumn || row != lastRow)) {
		column = Towards(column, lastColumn);
		row = Towards(row, lastRow);
		if (column == lastColumn && row == lastRow)
			board.EnterCell(column, row);
		else
			board.PassCell(column, row);
	}
}

void BoardHand::Take(std::string_view face, Colour colour, Vec2 place) {
	isCarrying = true;
	carried = 0;
	home = shown = place;
	gem->Show(face);
	gem->SetEnabled(true);
	glow->colour = {Vec3(colour), 0.75f};
	glow->SetEnabled(true);
	// Places the pictures at once, or they would show for a moment where the last gem was left.
	Carry();
}

Vec2 BoardHand::Drop() {
	isCarrying = false;
	gem->SetEnabled(false);
	glow->SetEnabled(false);
	return shown;
}

// A gem that is moved without a finger glides after its cell.
void BoardHand::Carry() {
	carried += Time().Delta();
	const float lift = std::min(carried / liftTime, 1.0f);
	if (finger != none) {
		const Vec2 reach = glm::clamp(touched + aboveFinger, Vec2(edge), screenSize - edge);
		shown = glm::mix(home, reach, lift);
	} else {
		const int at = battle->board.DragCell();
		const Vec2 goal =
			BattleLayout::CellCentre(PuzzleGem::ColumnOf(at), PuzzleGem::RowOf(at), battle->board.rowCount);
		// Covers a share of what is left: at 60 frames a second 0.3 of it. The limit of 1 keeps a
		// slow frame from overshooting the goal.
		shown = glm::mix(shown, goal + aboveFinger, std::min(scriptedSpeed * Time().Delta(), 1.0f));
	}
	for (const Ref<Sprite>& part : {gem, glow}) {
		part->Object().SetLocalPosition(BattleLayout::At(shown, part->Object().LocalPosition().z));
	}
	gem->Object().SetLocalScale(Vec3(glm::mix(1.0f, liftedSize, lift) * cell / GemView::pictureSize));
}

// Update divides by this time as long as the timer is enabled, so it must not be zero.
void BoardHand::StartTimer(float seconds) {
	moveTime = seconds;
	timer->SetEnabled(true);
}

void BoardHand::StopTimer() { timer->SetEnabled(false); }
