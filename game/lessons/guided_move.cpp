/*
 * Leads the player through one move: cells off its path are darkened, arrows and a hand run along
 * it, and the finished drag is judged. Serve comes before Teach, which lays its gems on that
 * battle's board. While the board pointer is set a move is under way; Take notes where a drag
 * begins, Update watches it, and moveEnded calls JudgeMove, which clears the pointer or lays the
 * same gems again.
 */
#include "game/lessons/guided_move.h"

#include "engine/atlas.h"
#include "engine/engine.h"
#include "engine/tween.h"
#include "game/battle/board/gem_view.h"
#include "game/battle/rules/battle.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/board_touch.h"
#include "game/lessons/tutorial_boards.h"
#include "game/ui/framework/tutorial.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>

namespace {

constexpr const char* sprites = "battle/sprites";
constexpr float shadeDepth = BattleDepth::gems - 40, pointerDepth = BattleDepth::team - 90;

Vec2 PlaceOf(int cell) { return BattleLayout::CellCentre(PuzzleGem::ColumnOf(cell), PuzzleGem::RowOf(cell)); }

} // namespace

void GuidedMove::Serve(Battle& shown) {
	battle = &shown;
	Own(shown.events.moveEnded.Connect([this] { JudgeMove(); }));
}

// Keeps the lesson's address, so it must outlive the move. Groups must be above 0, since 0 marks a
// suggestion, which any finished move ends.
void GuidedMove::Teach(const TutorialBoard& lesson, int groups) {
	board = &lesson;
	wanted = groups;
	triesLeft = patience;
	rest = 0;
	battle->board.SetFixedBoard(board->gems);
	Light();
}

void GuidedMove::Suggest(const TutorialBoard& lesson, float afterSeconds) {
	board = &lesson;
	wanted = 0;
	rest = restAsked = afterSeconds;
	Light();
}

void GuidedMove::Take(int cell) {
	taken = cell;
	isAstray = false;
	// Cleared on every take, or the fence of an earlier lesson would hold a free move, too.
	battle->board.fence = {};
	const int goal = board ? board->path.back() : 0;
	if (!board || triesLeft == 0 || !board->form.staysInside || cell != board->path.front()) return;
	// Either end may lie further left or higher: from column 4 to column 1 within row 2 the fence
	// is {1, 2, 4, 1}.
	const auto [left, right] = std::minmax({PuzzleGem::ColumnOf(cell), PuzzleGem::ColumnOf(goal)});
	const auto [top, bottom] = std::minmax({PuzzleGem::RowOf(cell), PuzzleGem::RowOf(goal)});
	battle->board.fence = {left, top, right - left + 1, bottom - top + 1};
}

void GuidedMove::Watch() {
	timeLeft = battle->board.MoveTimeLeft();
	const bool isBeside = std::ranges::count(board->path, battle->board.DragCell()) == 0;
	if (!board->form.staysOnWay || triesLeft == 0 || !isBeside) return;
	// Set before the release, so that JudgeMove finds it even if letting go ends the move at once.
	isAstray = true;
	battle->board.ReleaseDrag();
}

// Two neighbours change places whichever of them is taken.
bool GuidedMove::IsAsShown() const {
	const int from = board->path.front(), to = board->path.back(), end = battle->board.DragCell();
	const bool isThere = taken == from && end == to;
	const bool isSame = board->path.size() == 2 && taken == to && end == from;
	return !isAstray && (!board->form.endsThere || isThere || isSame);
}

// Before anything bursts. What was wrong costs no turn.
void GuidedMove::JudgeMove() {
	const int groups = int(battle->board.FindGroups().size());
	// Noted before the check for a board, so WasInVain answers for free moves as well.
	isInVain = groups == 0;
	if (!board) return;
	// With 2 groups wanted, the first two tries need both groups and the shown way; from the third
	// on one group will do, but a move that bursts nothing is still taken back.
	if (wanted == 0 || (triesLeft > 0 ? groups >= wanted && IsAsShown() : groups > 0)) {
		board = nullptr;
		return;
	}
	const bool isBegun = taken == board->path.front();
	// The wrong gem counts before lack of time. Watch read the time during the drag, so less than
	// two frames left passes for having run out.
	mistake = !isBegun ? Mistake::Start : timeLeft < 2 * frameLength ? Mistake::Pace : Mistake::Way;
	triesLeft = std::max(triesLeft - 1, 0);
	battle->board.skipAttackOnce = true;
	battle->board.SetFixedBoard(board->gems);
}

// A way of light through a dark board.
void GuidedMove::Light() {
	if (shade) Destroy(shade);
	shade = AddPart(Object(), "shade", 0, 0, shadeDepth);
	constexpr float cell = BattleLayout::cell, line = 6;
	for (int i = 0; i < PuzzleBoard::normalCells; ++i) {
		if (std::ranges::count(board->path, i)) continue;
		const Vec2 corner = PlaceOf(i) - cell / 2;
		AddWhite(*shade, {corner.x, corner.y, cell, cell}, 0, {0.03f, 0.02f, 0.1f, 0.62f});
	}
	arrows.clear();
	for (std::size_t i = 1; i < board->path.size(); ++i) {
		const Vec2 from = PlaceOf(board->path[i - 1]), to = PlaceOf(board->path[i]);
		// The smaller corner and the absolute size make the strip work in all directions; half a
		// line more at both ends closes the corners where strips meet.
		const Vec2 corner = glm::min(from, to) - line / 2, size = glm::abs(to - from) + line;
		AddWhite(*shade, {corner.x, corner.y, size.x, size.y}, -1, {Vec3(Look::accent), 0.75f});
		AddArrow(from, to);
	}
	AddGoal();
	AddStart();
	shade->SetActive(false);
}

void GuidedMove::AddArrow(Vec2 from, Vec2 to) {
	const Vec2 middle = (from + to) / 2.0f, way = to - from;
	Sprite& arrow = AddSprite(*shade, sprites, "arrow", middle.x, middle.y, -2);
	arrow.Object().SetLocalAngles({0, 0, glm::degrees(std::atan2(way.x, way.y))});
	arrows.push_back(arrow);
}

void GuidedMove::AddGoal() {
	const Vec2 place = PlaceOf(board->path.back());
	auto& frame = AddPart(*shade, "goal", place.x, place.y, -2).Add<SlicedSprite>();
	frame.Show(Engine::Get().resources.Load<Atlas>(sprites), "halo");
	frame.size = Vec2(BattleLayout::cell + 44);
	frame.colour = Look::accent;
}

// The gem to be taken swells in its own light.
void GuidedMove::AddStart() {
	const Vec2 place = PlaceOf(board->path.front());
	start = AddPart(*shade, "start", place.x, place.y, -3);
	AddSprite(*start, Look::shapes, "dot", 0, 0).scale = Vec2(3.4f);
	Sprite& gem =
		AddSprite(*start, "battle/gems", fmt::format("gem_{}", board->gems[board->path.front()]), 0, 0, -1);
	gem.scale = Vec2(1.1f * BattleLayout::cell / GemView::pictureSize);
	Tween(*start).Scale(1.15f, 0.4f).Ease(Ease::InSine).Repeat(Repeat::BackAndForth);
}

// They light up one after the other, from the way's beginning to its end.
void GuidedMove::RunArrows() {
	constexpr float small = 0.5f, large = 0.8f, arrowsASecond = 6, rest = 3;
	clock += Time().Delta();
	const float head = std::fmod(clock * arrowsASecond, float(arrows.size()) + rest);
	for (std::size_t i = 0; i < arrows.size(); ++i) {
		// With 4 arrows the head runs from 0 to 7. At 1 the first arrow is at 0.8, the second at
		// 0.6 and the others at 0.5; the extra 3 leave a pause before the next round.
		const float light = std::clamp(1 - std::abs(head - float(i) - 1) / 1.5f, 0.0f, 1.0f);
		arrows[i]->scale = Vec2(std::lerp(small, large, light));
	}
}

// Else a skill has changed it.
bool GuidedMove::IsBoardThere() const {
	return std::ranges::all_of(
		battle->board.gems, [this](const PuzzleGem* gem) { return gem->kind == board->gems[gem->cell]; });
}

void GuidedMove::WaitForRest() {
	if (rest <= 0) return;
	// A touch starts the whole wait again, but once it has run out the early return keeps the
	// suggestion on.
	rest = Engine::Get().input.Touches().empty() ? rest - Time().Delta() : restAsked;
}

void GuidedMove::Update() {
	if (!battle || !shade) return;
	// Not during a drag, which may itself move gems away from the shown board.
	if (board && wanted == 0 && !battle->board.IsDragging() && !IsBoardThere()) End();
	if (board && battle->board.IsDragging()) Watch();
	const bool mayMove = battle->stage.IsInputFree() && battle->state.phase == Phase::Running &&
						 !BoardTouchDispatcher::IsCovered();
	if (board && mayMove) WaitForRest();
	const bool drags = IsOn() && battle->board.IsDragging();
	const bool waits = IsOn() && !drags && mayMove;
	shade->SetActive(waits || drags);
	start->SetActive(waits);
	if (waits || drags) RunArrows();
	// The hand is started or hidden just when this changes, not anew in each frame.
	if (waits == isShowing) return;
	isShowing = waits;
	if (!waits) return GuidePointer::Hide();
	std::vector<Vec2> way;
	for (const int cell : board->path) way.push_back(PlaceOf(cell));
	GuidePointer::Drag(Object(), way, pointerDepth);
}
