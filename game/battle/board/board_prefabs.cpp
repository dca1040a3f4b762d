/*
 * Builds the board's object tree in code and registers it as a prefab. BuildBoard adds the
 * BoardView first, and each helper then hangs its parts below it and stores them in the view's
 * fields, through which the view works later. What shows only at times, such as the hand, the hint
 * and the bars, starts hidden. Parts are layered by depth, the smaller one in front. The order of
 * the helpers matters where one uses what another has stored.
 */
#include "game/battle/board/board_prefabs.h"

#include "engine/atlas.h"
#include "engine/engine.h"
#include "game/battle/board/board_dimmer.h"
#include "game/battle/board/board_hand.h"
#include "game/battle/board/board_hint.h"
#include "game/battle/board/board_view.h"
#include "game/battle/board/cell_marks.h"
#include "game/battle/board/countdown_timer.h"
#include "game/battle/board/gem_bursts.h"
#include "game/battle/board/gem_view.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/board_touch.h"
#include "game/ui/effects/colour_grid.h"
#include "game/ui/ui_parts.h"

#include <algorithm>

namespace {

using BattleDepth::gems, BattleDepth::ground;
using BattleLayout::cell;

constexpr const char *gemSheet = "battle/gems", *sprites = "battle/sprites";
constexpr Colour groundHigh{0.165f, 0.145f, 0.32f, 1}, groundLow{0.085f, 0.075f, 0.18f, 1};

// Rows count down from the top of the normal board, so the extra ones above it have negative
// numbers.
void AddGround(GameObject& parent, int firstRow, int endRow) {
	const float top = BattleLayout::boardTop + float(firstRow) * cell,
				bottom = BattleLayout::boardTop + float(endRow) * cell;
	AddColourGrid(parent, {0, screenSize.x}, {top, bottom}, ground,
		[top](Vec2 corner) { return corner.y == top ? groundHigh : groundLow; });
	for (int row = firstRow; row < endRow; ++row) {
		for (int column = 0; column < PuzzleBoard::columns; ++column) {
			Sprite& plate = AddSprite(parent, sprites, "cell", 0, 0, ground - 1);
			BattleLayout::Board().FitToCells(plate, {float(column), float(row), 1, 1});
			// Also holds for negative rows: row -1, column 0 gives -1, which is not zero, so the
			// chequered pattern goes on without a seam.
			if ((row + column) % 2) plate.colour = {1, 1, 1, 0.55f};
		}
	}
}

void AddGems(BoardView& board, std::shared_ptr<Material> plain) {
	// One bright copy serves all gems. It is separate from the plain one, so dimming or greying
	// that leaves a flashing gem as it is.
	const auto bright = std::make_shared<Material>(*plain);
	bright->shader = Shader::Flash;
	bright->amount = 0.65f;
	GameObject& window = AddPart(board.Object(), "gems");
	board.window = window.Add<ClipArea>();
	// One view for each cell of the largest board; on a smaller one the rest stay hidden.
	for (Ref<GemView>& view : board.gems) {
		Sprite& sprite = AddSprite(window, gemSheet, "gem_1", 0, 0, gems);
		view = sprite.Object().Add<GemView>();
		view->sprite = sprite;
		view->bursts = board.bursts;
		view->plain = plain;
		view->bright = bright;
		view->Hide();
	}
}

void AddHand(BoardView& board) {
	// Before the team, which a gem of the uppermost row reaches into.
	GameObject& root = AddPart(board.Object(), "hand", 0, 0, BattleDepth::team - gems - 50);
	// The parts add their own depth to the root's: the glow comes to team - 100, the timer to team
	// - 101 and the gem to team - 102, so the gem is foremost.
	auto& hand = root.Add<BoardHand>();
	hand.glow = AddSprite(root, Look::shapes, "dot", 0, 0, gems - 50);
	hand.glow->scale = Vec2(3.4f);
	hand.timer = AddPart(root, "timer", 0, 0, gems - 51).Add<CountdownTimer>();
	hand.timer->OwnMaterial().shader = Shader::Colours;
	hand.gem = AddSprite(root, gemSheet, "gem_1", 0, 0, gems - 52);
	hand.gem->SetEnabled(false);
	hand.glow->SetEnabled(false);
	hand.timer->SetEnabled(false);
	board.hand = hand;

	GameObject& area = AddPart(board.Object(), "touch area", 0, 0, gems);
	board.touchArea = area.Add<BoxCollider>();
	// The button refers to the hand directly. Both hang below the board, and the hand must not be
	// destroyed before the button.
	area.Add<BoardButton>().pressed = [&hand] { hand.Press(); };
}

void AddHint(BoardView& board) {
	auto& hint = AddPart(board.Object(), "hint", 0, 0, gems - 70).Add<BoardHint>();
	// The picture is an object of its own so that hiding it leaves the hint's object active, and
	// Update can go on counting.
	GameObject& root = AddPart(hint.Object(), "picture");
	hint.picture = root;
	hint.frame = AddPart(root, "frame").Add<SlicedSprite>();
	hint.frame->Show(Engine::Get().resources.Load<Atlas>(sprites), "halo");
	// Invisible at first; the hint sets the alpha while it plays.
	hint.frame->colour = {1, 0.95f, 0.6f, 0};
	hint.gem = AddSprite(root, gemSheet, "gem_1", 0, 0, -1);
	hint.gem->scale = Vec2(1.15f * cell / GemView::pictureSize);
	hint.hand = AddSprite(root, Look::common, "hand", 0, 0, -2);
	root.SetActive(false);
	board.hint = hint;
}

// White along the board's edges: the view gives it a colour.
void AddArmedBars(BoardView& board) {
	constexpr float width = screenSize.x, top = BattleLayout::boardTop, bottom = screenSize.y;
	constexpr float bar = 9, glow = 44;
	const auto colourAt = [=](Vec2 corner) {
		// The distance to the nearest edge decides: a corner on the edge gets 0.95, one 9 units in
		// gets 0.5, and one 44 units in gets 0.1.
		const float inset = std::min({corner.x, width - corner.x, corner.y - top, bottom - corner.y});
		return Colour(1, 1, 1, inset < bar ? 0.95f : inset < glow ? 0.5f : 0.1f);
	};
	// The grid lines lie just where the brightness changes, close together at the edges, with one
	// wide field in the middle.
	board.armed = AddColourGrid(board.Object(), {0, bar, glow, width - glow, width - bar, width},
		{top, top + bar, top + glow, bottom - glow, bottom - bar, bottom}, gems + 30, colourAt);
	board.armed->Object().SetActive(false);
}

void AddBursts(BoardView& board) {
	GameObject& root = AddPart(board.Object(), "bursts", 0, 0, gems - 60);
	auto& bursts = root.Add<GemBursts>();
	bursts.shards = root.Add<Shards>();
	auto& sparks = AddPart(root, "sparks", 0, 0, -1).Add<Particles>();
	sparks.SetMaterial(Engine::Get().resources.Load<Atlas>(Look::shapes)->Cut("spark", Shader::Additive));
	// Emits nothing by itself; the bursts start it when there is something to show.
	sparks.playsAtOnce = false;
	sparks.inWorld = true;
	sparks.lifetime = {0.25f, 0.6f};
	sparks.speed = {60, 320};
	sparks.size = {14, 40};
	sparks.spin = {-220, 220};
	sparks.gravity = 300;
	bursts.sparks = sparks;
	board.bursts = bursts;
}

// The material must exist before the dimmer and the gems, which share it, and the bursts before
// the gems, since each gem view copies the reference. The carried gem and the hint's gem are made
// without this material, so they stay bright on a dimmed board.
void BuildBoard(GameObject& root) {
	auto& board = root.Add<BoardView>();
	AddGround(root, 0, PuzzleBoard::normalRows);
	board.upperGround = AddPart(root, "upper ground");
	AddGround(*board.upperGround, PuzzleBoard::normalRows - PuzzleBoard::extendedRows, 0);
	board.upperGround->SetActive(false);
	board.marks = AddPart(root, "marks", 0, 0, gems + 20).Add<CellMarks>();
	board.marks->OwnMaterial().shader = Shader::Colours;

	// A copy of their own: dimming it dims all gems, and nothing else.
	const auto sheet = Engine::Get().resources.Load<Atlas>(gemSheet);
	const auto material = std::make_shared<Material>(*sheet->SharedMaterial());
	board.dimmer = root.Add<BoardDimmer>();
	board.dimmer->gems = material;
	AddBursts(board);
	AddGems(board, material);
	AddArmedBars(board);
	AddHand(board);
	AddHint(board);
}

} // namespace

void RegisterBoardPrefabs() { Prefab::Register("battle/board", BuildBoard); }
