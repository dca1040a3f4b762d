/*
 * Draws a pattern of cells at each turn start and opens the shield for the turn once a single
 * clearing covers it. The cells are numbered within the normal rows; UpperCells() is added to get
 * a board cell and subtracted to get back. The level decides both which figures can be drawn and
 * how exact the clearing must be.
 */
#include "game/battle/attributes/pattern_shield.h"

namespace {

constexpr int columns = PuzzleBoard::columns, rows = PuzzleBoard::normalRows;

} // namespace

EnemyDemand EnemyAttributePatternShield::GetDemand() const {
	if (open) return {.state = EnemyDemand::State::Met};
	EnemyDemand demand{.cells = cells};
	// Shifts the copy: if UpperCells() is 30, cell 4 is reported as 34 while cells keeps 4.
	for (int& cell : demand.cells) cell += UpperCells();
	return demand;
}

void EnemyAttributePatternShield::Begin(AttachReason reason) {
	EnemyShield::Begin(reason);
	Listen(battle.events.turnStarted, &EnemyAttributePatternShield::DrawPattern);
	Listen(battle.events.gemsCleared, &EnemyAttributePatternShield::OnGemsCleared);
	DrawPattern();
}

void EnemyAttributePatternShield::Save(WordWriter& words) const {
	words.Add(open);
	words.Add(int(cells.size()));
	for (const int cell : cells) words.Add(cell);
}

void EnemyAttributePatternShield::Load(WordReader& words) {
	open = words.Next();
	cells.resize(words.NextCount());
	for (int& cell : cells) cell = words.Next();
}

void EnemyAttributePatternShield::OnGemsCleared(GemsCleared& cleared) {
	if (open || cleared.gemCount < int(cells.size())) return;
	const auto covered = std::ranges::count_if(cleared.gems, [&](const PuzzleGem* gem) {
		return std::ranges::find(cells, gem->cell - UpperCells()) != cells.end();
	});
	// With 5 cells, a clearing of 6 gems that covers them all opens the shield, but not at level
	// 3, where 5 of 6 isn't enough: there no gem may lie outside the pattern. Parts cleared
	// separately don't add up.
	open = covered == (level == 3 ? cleared.gemCount : int(cells.size()));
	if (open) battle.observer.ShowEffect({.name = "shieldBreak", .enemy = enemy});
}

// --- The figures

void EnemyAttributePatternShield::DrawPattern() {
	open = false;
	cells.clear();
	// Of the ten values, 0 gives a whole row and 1 a whole column. At level 2, 5 to 9 fall to the
	// wide figure, so it comes up half the time.
	const int choice = DrawInt(0, 10);
	if (choice == 0) {
		AddLine(columns * DrawInt(0, rows), 1, columns);
	} else if (choice == 1) {
		AddLine(DrawInt(0, columns), columns, rows);
	} else if (level != 2) {
		AddFigure();
	} else if (choice == 2) {
		// Stops one column short of the last, as the second line stands in column + 1.
		const int column = DrawInt(0, columns - 1);
		const auto [first, second] = DrawStarts();
		AddLine(column + columns * first, columns, 3);
		AddLine(column + 1 + columns * second, columns, 3);
	} else if (choice == 3) {
		const int row = columns * DrawInt(0, rows - 1);
		const auto [first, second] = DrawStarts();
		// Moves both lines by 0 or 1, so that starts of 0 to 2 can reach 3.
		const int shift = DrawInt(0, 2);
		AddLine(row + first + shift, 1, 3);
		AddLine(row + columns + second + shift, 1, 3);
	} else if (choice == 4) {
		AddCross();
	} else {
		AddWideFigure();
	}
}

// Of two neighbouring lines of three, which never begin side by side.
std::pair<int, int> EnemyAttributePatternShield::DrawStarts() {
	// With first at 1, a second draw of 0 stays and 1 becomes 2, so both starts lie between 0 and
	// 2.
	const int first = DrawInt(0, 3), second = DrawInt(0, 2);
	return {first, second == first ? second + 1 : second};
}

void EnemyAttributePatternShield::AddLine(int first, int step, int count) {
	for (int i = 0; i < count; ++i) {
		const int cell = first + i * step;
		// Crossing lines share a cell. It must be listed once, because OnGemsCleared compares the
		// number of cells with the gems covered.
		if (std::ranges::find(cells, cell) == cells.end()) cells.push_back(cell);
	}
}

// A column and a row of a block of 3 × 3.
void EnemyAttributePatternShield::AddFigure() {
	// The corner leaves room for three cells each way. The two lines share one, which makes 5
	// cells.
	const int corner = DrawInt(0, columns - 2) + columns * DrawInt(0, rows - 2);
	AddLine(corner + DrawInt(0, 3), columns, 3);
	AddLine(corner + columns * DrawInt(0, 3), 1, 3);
}

// The same, often with a second column or a second row.
void EnemyAttributePatternShield::AddWideFigure() {
	const int corner = DrawInt(0, columns - 2) + columns * DrawInt(0, rows - 2);
	AddLine(corner + DrawInt(0, 3), columns, 3);
	const int column = DrawInt(0, 7);
	// A second column comes in 3 of 7 cases; if it equals the first, AddLine adds nothing.
	if (column < 3) AddLine(corner + column, columns, 3);
	AddLine(corner + columns * DrawInt(0, 3), 1, 3);
	// The 3 rules out a second row once a second column was drawn.
	const int row = column < 3 ? 3 : DrawInt(0, 5);
	if (row < 3) AddLine(corner + columns * row, 1, 3);
}

// A column and a row of a block of 4 × 4, one of them over its whole length.
void EnemyAttributePatternShield::AddCross() {
	const int corner = DrawInt(0, columns - 3) + columns * DrawInt(0, rows - 3);
	const bool isTall = battle.random.NextRandomCoin(BattleRandom::Attributes);
	// The shorter line starts at the block's edge and may miss the longer one: 6 cells if they
	// cross, 7 if the longer one lies in the fourth column or row.
	AddLine(corner + DrawInt(0, 4), columns, isTall ? 4 : 3);
	AddLine(corner + columns * DrawInt(0, 4), 1, isTall ? 3 : 4);
}
