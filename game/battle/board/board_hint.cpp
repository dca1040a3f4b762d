/*
 * Waits until the player has been idle for a while, searches for a short drag that makes a row of
 * three, and plays it in a loop. Update drives it all: Begin searches once and keeps the path in
 * move, Show draws the moment that the clock asks for, and Hide forgets the path as soon as the
 * player may not move or takes a gem. Nothing happens before Serve has given it a battle.
 */
#include "game/battle/board/board_hint.h"

#include "engine/tween.h"
#include "game/battle/board/gem_view.h"
#include "game/battle/rules/battle.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/board_touch.h"
#include "game/ui/framework/tutorial.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr float patience = 2.5f; // before it shows anything
constexpr float pressTime = 0.45f, stepTime = 0.45f, restTime = 1, breakTime = 0.5f;
constexpr int longestMove = 4;
constexpr float haloWidth = 44; // of the frame's light, on both sides

using Kinds = std::vector<int>;

// The three cells of a row or column that hold one kind with this one; else none.
std::vector<int> RowThrough(const Kinds& kinds, int cell) {
	for (const glm::ivec2 way : {glm::ivec2(1, 0), glm::ivec2(0, 1)}) {
		std::vector<int> alike;
		for (int i = -2; i <= 2; ++i) {
			const int column = PuzzleGem::ColumnOf(cell) + i * way.x,
					  row = PuzzleGem::RowOf(cell) + i * way.y;
			const int at = row * PuzzleBoard::columns + column;
			// The column is checked by itself because a cell number alone would run on into the
			// next row. The bounds come before the lookup, which needs them.
			const bool isAlike = column >= 0 && column < PuzzleBoard::columns && row >= 0 &&
								 at < int(kinds.size()) && kinds[at] == kinds[cell];
			if (!isAlike) alike.clear();
			if (isAlike) alike.push_back(at);
			if (alike.size() == 3) return alike;
		}
	}
	return {};
}

// Leads the gem at the end of `move` on by so many cells. True: there it makes a row.
bool Lead(Kinds& kinds, std::vector<int>& move, int steps) {
	const int cell = move.back();
	if (steps == 0) return !RowThrough(kinds, cell).empty();
	for (const int way : {1, -1, PuzzleBoard::columns, -PuzzleBoard::columns}) {
		const int next = cell + way;
		if (next < 0 || next >= int(kinds.size()) || std::ranges::count(move, next)) continue;
		// A step sideways from the last column would otherwise land in the row below.
		if (std::abs(way) == 1 && PuzzleGem::RowOf(cell) != PuzzleGem::RowOf(next)) continue;
		std::swap(kinds[cell], kinds[next]);
		move.push_back(next);
		if (Lead(kinds, move, steps - 1)) return true;
		move.pop_back();
		std::swap(kinds[cell], kinds[next]);
	}
	return false;
}

} // namespace

void BoardHint::Update() {
	const bool mayMove = battle && battle->stage.IsInputFree() && !battle->board.IsDragging() &&
						 !BoardTouchDispatcher::IsCovered() && !GuidePointer::current;
	// Any hindrance starts the wait from zero.
	idle = mayMove ? idle + Time().Delta() : 0;
	if (idle < patience) return Hide();
	if (move.empty()) Begin();
	if (!move.empty()) Show(idle - patience);
}

void BoardHint::Begin() {
	const std::vector<PuzzleGem*>& gems = battle->board.gems;
	Kinds kinds; // those that nobody here attacks with are all unlike
	for (const PuzzleGem* gem : gems) {
		const bool isOfUse = gem->kind >= Element::heal || battle->team.hasAttribute[gem->kind];
		// A negative number of its own for each cell, -1 for cell 0 and -8 for cell 7, matches
		// nothing. The search takes the position in this list for the cell, so gems must be in
		// cell order.
		kinds.push_back(isOfUse ? gem->kind : -1 - gem->cell);
	}
	// Shorter drags are tried first, from all cells, so the one found is as short as possible.
	for (int steps = 1; steps <= longestMove && move.empty(); ++steps) {
		for (int cell = 0; cell < int(kinds.size()) && move.empty(); ++cell) {
			move = {cell};
			if (!Lead(kinds, move, steps)) move.clear();
		}
	}
	if (move.empty()) return;

	gem->Show(GemView::FaceOf(*gems[move.front()]));
	const std::vector<int> row = RowThrough(kinds, move.back());
	const Vec2 first{PuzzleGem::ColumnOf(row.front()), PuzzleGem::RowOf(row.front())},
		last{PuzzleGem::ColumnOf(row.back()), PuzzleGem::RowOf(row.back())};
	const Rect cells{first.x, first.y, last.x - first.x + 1, last.y - first.y + 1};
	const Rect area = BattleLayout::Board(battle->board.rowCount).AreaOf(cells);
	frame->size = Vec2(area.width, area.height) + haloWidth;
	frame->Object().SetLocalPosition(
		BattleLayout::At(PointIn(area, Anchor::Centre), frame->Object().LocalPosition().z));
	picture->SetActive(true);
}

void BoardHint::Hide() {
	move.clear();
	picture->SetActive(false);
}

Vec2 BoardHint::PlaceOf(int cell) const {
	return BattleLayout::CellCentre(
		PuzzleGem::ColumnOf(cell), PuzzleGem::RowOf(cell), battle->board.rowCount);
}

// Over and over: the hand comes down, leads the gem, and lets it go.
void BoardHint::Show(float seconds) {
	// A path of three cells has two steps, 0.9 seconds, and the whole round then lasts 2.85.
	const float moveTime = stepTime * float(move.size() - 1);
	const float t = std::fmod(seconds, pressTime + moveTime + restTime + breakTime);
	const float come = std::clamp(t / pressTime, 0.0f, 1.0f);
	const float step = std::clamp((t - pressTime) / stepTime, 0.0f, float(move.size() - 1));
	const float rest = std::clamp((t - pressTime - moveTime) / restTime, 0.0f, 1.0f);
	// At the end step equals the last index; stopping one earlier leaves a next cell to blend to.
	// The path has at least two cells, as Begin asks for one step or more.
	const std::size_t from = std::min(std::size_t(step), move.size() - 2);
	const Vec2 place =
		glm::mix(PlaceOf(move[from]), PlaceOf(move[from + 1]), Eased(Ease::OutCubic, step - float(from)));

	// The hand is fully visible halfway through its coming and fades in the last quarter of the
	// rest, so the break shows nothing.
	const float alpha = std::min(come * 2, 1.0f) * std::min((1 - rest) * 4, 1.0f);
	const Vec2 tip = place + Vec2(10, 62) + Vec2(14, 26) * (1 - come);
	hand->colour.a = alpha;
	hand->Object().SetLocalPosition(BattleLayout::At(tip, hand->Object().LocalPosition().z));
	// The gem appears only once the finger is down.
	gem->colour.a = come < 1 ? 0 : alpha;
	gem->Object().SetLocalPosition(BattleLayout::At(place, gem->Object().LocalPosition().z));
	// Shines up and fades again within the rest, brightest in its middle.
	frame->colour.a = std::sin(rest * std::numbers::pi_v<float>);
}
