/*
 * Shows what the battle reports about its gem board, by turning each event into movements of gem
 * views, bursts, sounds and shaking. A view belongs to a gem's number, not to a cell, so it stays
 * with its gem when that moves. Between GemPicked and GemDropped the hand draws the gem, while its
 * own view stands faintly in the cell. Places are worked out from the board as it is now, so
 * events must come after the board has changed. Show has to come first, since the handlers use the
 * battle unchecked.
 */
#include "game/battle/board/board_view.h"

#include "engine/engine.h"
#include "engine/tween.h"
#include "game/battle/board/board_dimmer.h"
#include "game/battle/board/board_hand.h"
#include "game/battle/board/board_hint.h"
#include "game/battle/board/cell_marks.h"
#include "game/battle/board/gem_bursts.h"
#include "game/battle/board/gem_view.h"
#include "game/battle/rules/battle.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/battle_sound.h"
#include "game/net/game_server.h"
#include "game/ui/effects/shake_effect.h"
#include "game/ui/look.h"

#include <algorithm>

namespace {

using BattleLayout::cell;

constexpr float revealPause = 0.3f, appearTime = 0.4f; // of the time for the whole board
constexpr float popSpread = 0.36f;                     // of a burst, from a group's first gem to its last
constexpr float extendedDepth = -350;                  // before the team, which more rows cover
constexpr int highestMatch = 10;

} // namespace

void BoardView::Show(Battle& shown) {
	battle = &shown;
	hand->Serve(shown);
	marks->Serve(shown);
	const auto& player = GameServer::Player().profile;
	// Only a player without experience gets the hint; for others it has no battle and stays
	// hidden.
	if (player && player->user.exp == 0) hint->Serve(shown);
}

GemView& BoardView::ViewOf(const PuzzleGem& gem) { return *gems[gem.id]; }

Vec2 BoardView::PlaceOf(int at) const {
	return BattleLayout::CellCentre(PuzzleGem::ColumnOf(at), PuzzleGem::RowOf(at), battle->board.rowCount);
}

void BoardView::Update() {
	if (!battle) return;
	// A drag counts as well, so the board does not stay half dim under a gem that is already
	// moving.
	dimmer->mayBeMoved = battle->stage.IsInputFree() || battle->board.IsDragging();
	nextTwinkle -= Time().Delta();
	if (nextTwinkle > 0 || battle->board.gems.empty()) return;
	Random& random = Engine::Get().random;
	nextTwinkle = random.Range(0.1f, 0.4f);
	const PuzzleGem& gem = *battle->board.gems[random.Range(0, battle->board.cellCount)];
	const Vec2 spot{random.Range(-0.3f, 0.3f), random.Range(-0.3f, 0.3f)};
	// The pause is drawn anew even when the gem picked by chance is of the first level or not at
	// rest, so twinkles come irregularly, and more often the more gems have a higher level.
	if (gem.level > 1 && ViewOf(gem).IsResting()) bursts->Twinkle(ViewOf(gem).Place() + spot * cell);
}

// Showing and laying out

void BoardView::BoardRevealed(float seconds) {
	Layout(battle->board.rowCount);
	Reveal(seconds);
}

// Diagonal by diagonal, from the lower right corner.
void BoardView::Reveal(float seconds) {
	const PuzzleBoard& board = battle->board;
	const int diagonals = PuzzleBoard::columns + board.rowCount - 2;
	// With 6 columns and 5 rows the last diagonal is number 9. For 1.6 seconds the spread is 0.1,
	// so the upper left gem starts at 1.2 and has 0.4 left to appear. If the time is too short,
	// all start together.
	const float spread = std::max(seconds - revealPause - appearTime, 0.0f) / float(diagonals);
	for (const PuzzleGem* gem : board.gems) {
		const int diagonal = diagonals - PuzzleGem::ColumnOf(gem->cell) - PuzzleGem::RowOf(gem->cell);
		GemView& view = ViewOf(*gem);
		view.ShowFace(*gem);
		view.Appear(PlaceOf(gem->cell), revealPause + spread * float(diagonal));
	}
}

void BoardView::Layout(int rowCount) {
	const bool isExtended = rowCount > PuzzleBoard::normalRows;
	const float height = float(rowCount) * cell;
	// Here y grows upwards from minus the screen's height, so the window and the touch area keep
	// their lower edge and grow at the top.
	window->area = {0, -screenSize.y, screenSize.x, height};
	touchArea->SetSize({screenSize.x, height, 0}, {screenSize.x / 2, height / 2 - screenSize.y, 0});
	upperGround->SetActive(isExtended);
	Object().SetLocalPosition({0, 0, isExtended ? extendedDepth : 0});
}

void BoardView::RowsChanged(int rowCount) {
	Layout(rowCount);
	// Fewer rows leave some views without a gem; hiding all first removes those, and the loop
	// brings back the rest.
	for (const Ref<GemView>& view : gems) view->Hide();
	const int added = std::max(rowCount - PuzzleBoard::normalRows, 0);
	for (const PuzzleGem* gem : battle->board.gems) {
		GemView& view = ViewOf(*gem);
		const Vec2 place = PlaceOf(gem->cell);
		view.ShowFace(*gem);
		// New rows are the uppermost. With one added, the gems of row 0 fall by one cell and all
		// others stand at once in their places.
		if (PuzzleGem::RowOf(gem->cell) < added)
			view.Fall(place - Vec2(0, float(added) * cell), place);
		else
			view.Stand(place);
	}
	if (added > 0) DropGround(float(added) * cell);
}

// The new rows come down with their ground, and the board shakes as they land.
void BoardView::DropGround(float height) {
	const float seconds = GemView::FallTime(height);
	// Raised before the tween begins, or the ground could show in its final place first.
	upperGround->SetLocalPosition({0, height, 0});
	const auto fall = [this, height](float share) {
		// Gathers speed like a falling thing: after half the time it has come down only a quarter
		// of the way.
		upperGround->SetLocalPosition({0, height * (1 - share * share), 0});
	};
	Tween(*upperGround).Value(0, 1, seconds, fall).Then([this] {
		ShakeEffect::Begin(window->Object(), 10, 5, 0.35f);
	});
}

void BoardView::BoardCollapsed() {
	Random& random = Engine::Get().random;
	const auto turn = [&] { return random.Range(0.0f, 500.0f); };
	for (const PuzzleGem* gem : battle->board.gems) {
		// Each gem gets its own delay and spin, so the board does not drop as one piece.
		ViewOf(*gem).Tumble(random.Range(0.0f, 0.2f), {turn(), turn(), turn()});
	}
	ShakeEffect::Begin(window->Object(), 12, 5, 0.35f);
}

void BoardView::BoardRestored(float seconds) { Reveal(seconds); }

// The player's move

void BoardView::GemPicked(const PuzzleGem& gem) {
	const Vec2 place = PlaceOf(gem.cell);
	ViewOf(gem).StandFaintly(place);
	// A hidden gem glows in a neutral colour, or the glow would betray its kind.
	hand->Take(GemView::FaceOf(gem), gem.hidden ? Look::quiet : Element::colours[gem.kind], place);
	PlayBattleSound("pick");
}

void BoardView::MoveStarted(float seconds) { hand->StartTimer(seconds); }

void BoardView::GemSwapped(const GemSwap& swap) {
	// The two trade cells: the dragged gem's faint view jumps ahead to the new one, and the
	// crossed gem circles into the one left behind.
	ViewOf(swap.dragged).StandFaintly(PlaceOf(swap.to));
	ViewOf(swap.crossed).Circle(PlaceOf(swap.from));
	PlayBattleSound("swap");
}

// Drop hides the carried picture and says where it was, so the view can take over from that very
// place.
void BoardView::GemDropped(const PuzzleGem& gem) { ViewOf(gem).Settle(hand->Drop(), PlaceOf(gem.cell)); }

void BoardView::MoveEnded() { hand->StopTimer(); }

// Golden for more time, green for a move that costs no turn, else in the colour of the gems that count more.
void BoardView::SignsChanged() {
	const ArmedMove move = battle->board.GetArmedMove();
	const auto most = std::ranges::max_element(move.worths) - move.worths.begin();
	// Worths of 1, 2, 1 have a single highest and take that kind's colour; with 1, 2, 2 no kind
	// stands out, and the accent colour is used.
	const bool isOneKind = std::ranges::count(move.worths, move.worths[most]) == 1;
	const Colour colour = move.isFree ? Look::good : isOneKind ? Element::colours[most] : Look::accent;
	GameObject& bars = armed->Object();
	Colour& shown = armed->OwnMaterial().colour;
	if (!move.IsArmed()) {
		if (!bars.IsActive()) return;
		StopTweens(bars);
		bars.SetActive(false);
	} else if (!bars.IsActive() || Vec3(shown) != Vec3(colour)) {
		bars.SetActive(true);
		StopTweens(bars);
		shown = colour;
		Tween(bars).Fade(0.55f, 0.5f).Ease(Ease::InSine).Repeat(Repeat::BackAndForth);
	}
}

// What comes of it

void BoardView::GroupCleared(const GroupClear& group) {
	if (hint) Destroy(hint->Object());
	// Three gems in a group that takes one second pop at 0.12, 0.24 and 0.36, which leaves the
	// rest of the time for the bursts to play out.
	const float step = popSpread * group.seconds / float(group.gems.size());
	float delay = 0;
	const Colour colour = Element::colours[group.kind];
	for (const PuzzleGem* gem : group.gems) {
		GemView& view = ViewOf(*gem);
		view.Pop(delay += step);
		if (group.large) bursts->Ring(view.Place(), cell * 1.5f, colour);
	}
	// The group's centre is given in cells, counted from the middle of the first cell.
	const Vec2 centre = BattleLayout::CellCentre(0, 0, battle->board.rowCount) + group.centre * cell;
	bursts->Ring(centre, cell * (group.large ? 5.0f : 3.3f), colour);
	if (group.large) ShakeEffect::Begin(window->Object(), 7, 4, 0.25f);
	// Longer combos repeat the last sound: the twelfth plays match_10.
	PlayBattleSound("match_" + std::to_string(std::min(group.comboCount, highestMatch)));
}

void BoardView::GemsFalling(std::span<const GemFall> falls, float) {
	for (const GemFall& fall : falls) {
		GemView& view = ViewOf(fall.gem);
		const Vec2 place = PlaceOf(fall.gem.cell);
		// A gem that was in row 1 and is now in row 3 starts two cells above its place. Its face
		// is set first, as the gem may have changed since the view last showed it.
		const float rows = float(PuzzleGem::RowOf(fall.gem.cell) - fall.fromRow);
		view.ShowFace(fall.gem);
		view.Fall(place - Vec2(0, rows * cell), place);
	}
}

void BoardView::GemConverted(const GemChange& change) {
	if (ReturnIfBurst(change.gem)) return;
	// The small random delay keeps gems that are converted together from turning in step.
	ViewOf(change.gem).Turn(change.gem, Engine::Get().random.Range(0.0f, 0.08f));
	bursts->Ring(PlaceOf(change.gem.cell), cell * 1.4f, Element::colours[change.gem.kind]);
}

// A skill has burst it: another gem comes into the empty cell.
bool BoardView::ReturnIfBurst(const PuzzleGem& gem) {
	// GemConverted and GemChanged ask here first: a view that has popped can't turn, it must
	// appear again. True means that this has been done.
	GemView& view = ViewOf(gem);
	if (!view.IsGone()) return false;
	view.ShowFace(gem);
	view.Appear(PlaceOf(gem.cell), 0);
	return true;
}

void BoardView::ShowEffect(const BattleEffect& effect) {
	// The view stays gone until the gem in that cell is reported as converted, changed or falling.
	if (effect.name == "gemBurst") ViewOf(*battle->board.gems[effect.cell]).Pop(0);
	if (effect.name == "strangeBoard")
		dimmer->gems->shader = effect.amount > 0 ? Shader::Greyed : Shader::Sprite;
}

void BoardView::GemChanged(const PuzzleGem& gem) {
	if (!ReturnIfBurst(gem)) ViewOf(gem).ShowFace(gem);
}

void BoardView::BoardDimmed() { dimmer->BeginDim(); }

void BoardView::BoardBrightened() { dimmer->EndDim(); }

// Drops all holds at once; a BoardBrightened that follows finds none and changes nothing.
void BoardView::DimReset() { dimmer->ResetDim(); }
