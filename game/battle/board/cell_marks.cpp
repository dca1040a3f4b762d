/*
 * Draws the cells that enemies ask to have cleared: a faint fill, a dark and a bright outline, and
 * a light that circles it. Update compares each enemy's demand with the figure kept for it, and
 * Follow turns the difference into rings for lost cells and a fresh face and fade-in for added
 * ones. Paint builds the geometry of the figures from that state and sends it in one draw. Places
 * are reckoned with y downwards and flipped just before they become vertices.
 */
#include "game/battle/board/cell_marks.h"

#include "engine/engine.h"
#include "engine/painter.h"
#include "game/battle/rules/battle.h"
#include "game/battle/rules/enemy_attribute.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/battle_palette.h"
#include "game/ui/effects/effect_table.h"
#include "game/ui/effects/fading_band.h"
#include "game/ui/effects/motions.h"
#include "game/ui/texture_loader.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <fmt/format.h>

namespace {

using BattleLayout::cell;

// The bright line is 7 wide and centred 5 within the edge, so it covers 1.5 to 8.5 inside. The
// dark one under it is 7 + 2 * 3 = 13 wide and reaches 1.5 beyond the edge.
constexpr float thickness = 7, rim = 3, inset = 5, beat = 4, shine = 22, entrySeconds = 0.3f;
constexpr float effectDepth = -45; // before the gems

Vec2 Flipped(Vec2 place) { return {place.x, -place.y}; } // from y downwards

void AddBar(Quads& quads, Vec2 centre, Vec2 size, const std::function<Colour(Vec2)>& colourAt) {
	const Vec2 low = Vec2(centre.x, -centre.y) - size / 2.0f, high = low + size;
	// The corner is turned back to y downwards for colourAt, so that Lit can compare it with
	// CentreOf.
	const auto corner = [&](float x, float y) { return Vertex{{x, y, 0}, {}, colourAt({x, -y})}; };
	quads.Add({corner(low.x, low.y), corner(low.x, high.y), corner(high.x, high.y), corner(high.x, low.y)});
}

} // namespace

Vec2 CellMarks::CentreOf(int at) const {
	const Vec2 place{PuzzleGem::ColumnOf(at), PuzzleGem::RowOf(at)};
	return BattleLayout::CellCentre(place.x, place.y, battle->board.rowCount);
}

// A line along every side where the figure ends, a little within it.
void CellMarks::AddOutline(
	Quads& quads, const std::vector<int>& cells, float width, Colour colour, bool shines) const {
	const auto has = [&cells](glm::ivec2 place) {
		// Without the column check, a step past the right edge would give the index of the next
		// row's first cell.
		return place.x >= 0 && place.x < PuzzleBoard::columns &&
			   std::ranges::count(cells, place.y * PuzzleBoard::columns + place.x) > 0;
	};
	for (const int at : cells) {
		const glm::ivec2 place{PuzzleGem::ColumnOf(at), PuzzleGem::RowOf(at)};
		for (const glm::ivec2 side : {glm::ivec2(1, 0), {-1, 0}, {0, 1}, {0, -1}}) {
			if (has(place + side)) continue;
			const glm::ivec2 along = glm::abs(glm::ivec2(side.y, side.x));
			// Shorter at an outer corner, longer at an inner one.
			const auto reach = [&](glm::ivec2 way) {
				if (!has(place + way)) return cell / 2 - inset;
				// With a diagonal neighbour the line runs on by inset to meet that cell's own
				// line. On a straight stretch it stops at the shared border, where the next cell's
				// bar goes on.
				return has(place + way + side) ? cell / 2 + inset : cell / 2;
			};
			const float back = reach(-along), ahead = reach(along);
			// Unequal halves shift the bar: back = cell / 2 - 5 and ahead = cell / 2 + 5 make it
			// cell long, with its middle moved 5 ahead.
			const Vec2 middle = Vec2(side) * (cell / 2 - inset) + Vec2(along) * (ahead - back) / 2.0f;
			// Width is added to both components: it gives the bar its thickness and makes it half
			// a width longer at either end, which fills the corners.
			AddBar(quads, CentreOf(at) + middle, Vec2(along) * (back + ahead) + width,
				[&](Vec2 corner) { return shines ? Lit(colour, cells, corner) : colour; });
			if (!shines) continue;
			// Mitred, so that neighbouring sides meet.
			const Vec2 low = CentreOf(at) + Vec2(side) * (cell / 2 - inset) - Vec2(along) * back;
			const Vec2 high = low + Vec2(along) * (back + ahead), out = Vec2(side) * shine;
			const auto mitre = [&](glm::ivec2 way) {
				return Vec2(way) * (!has(place + way) ? shine : has(place + way + side) ? -shine : 0);
			};
			const std::array line{Flipped(low), Flipped(high)};
			const std::array outer{Flipped(low + out + mitre(-along)), Flipped(high + out + mitre(along))};
			AddFadingBand(quads, line, outer, colour, false);
		}
	}
}

// Brighter where the light is just now, seen from the figure's middle.
Colour CellMarks::Lit(Colour colour, const std::vector<int>& cells, Vec2 place) const {
	constexpr float speed = 2.6f, narrow = 4;
	Vec2 middle{0};
	for (const int at : cells) middle += CentreOf(at) / float(cells.size());
	const Vec2 way = place - middle;
	// With y downwards a growing angle runs clockwise. One round takes 2 pi / 2.6, about 2.4 on
	// the battle's clock.
	const float apart = std::atan2(way.y, way.x) - speed * float(battle->time.Time().Now());
	// The fourth power keeps the light narrow: full white straight ahead, about 0.06 of it at 60
	// degrees aside, none from 90 degrees on.
	return glm::mix(colour, Colour(1), std::pow(std::max(std::cos(apart), 0.0f), narrow));
}

void CellMarks::Update() {
	if (!battle) return;
	const auto& enemies = battle->rules.enemies;
	for (const EnemyInstance* enemy : enemies) {
		const bool asks = !enemy->outOfPlay && enemy->stats.attribute;
		// An enemy that is out of play or has no attribute asks for nothing, so Follow empties its
		// figure with rings and the erase below removes it.
		auto cells = asks ? enemy->stats.attribute->GetDemand().cells : std::vector<int>();
		auto figure = std::ranges::find(figures, enemy, &Figure::enemy);
		if (figure == figures.end()) {
			if (cells.empty()) continue;
			// It starts without cells, so that Follow takes the whole demand as new and adds the
			// face.
			figure = figures.insert(figures.end(), {enemy, {}, Element::colours[enemy->stats.element]});
		}
		Follow(*figure, std::move(cells));
	}
	std::erase_if(figures, [&](const Figure& figure) {
		const bool isOver = figure.cells.empty() || !std::ranges::count(enemies, figure.enemy);
		if (isOver && figure.face) Destroy(figure.face);
		return isOver;
	});
}

// A mark leaves with its gem.
void CellMarks::Follow(Figure& figure, std::vector<int> cells) {
	figure.age += Time().Delta();
	if (cells == figure.cells) return;
	for (const int at : figure.cells) {
		if (std::ranges::count(cells, at)) continue;
		const Vec2 place = CentreOf(at);
		PlayEffect("ring", Object(), {place.x, place.y, effectDepth}, figure.colour, 0.8f);
	}
	// This has to be known before the old cells are overwritten.
	const bool isNew =
		std::ranges::any_of(cells, [&](int at) { return !std::ranges::count(figure.cells, at); });
	figure.cells = std::move(cells);
	// A figure that only shrinks keeps its age, so it doesn't fade in again, and its face stays
	// where it was put.
	if (!isNew || figure.cells.empty()) return;
	figure.age = 0;
	if (figure.face) Destroy(figure.face);
	figure.face = AddFace(*figure.enemy, figure.cells.front());
}

Ref<GameObject> CellMarks::AddFace(const EnemyInstance& enemy, int at) {
	constexpr float size = 46, corner = cell / 2 - 15;
	const Vec2 place = CentreOf(at) - Vec2(corner);
	GameObject& face = AddPart(Object(), "face", place.x, place.y, effectDepth);
	Sprite& plate = AddSprite(face, "battle/sprites", "pip", 0, 0);
	plate.FitTo(Vec2(size));
	plate.colour = Element::colours[enemy.stats.element];
	auto& picture = AddPart(face, "picture", 0, 0, -1).Add<Sprite>();
	const auto texture = TextureLoader::Get(fmt::format("monster_{}", enemy.stats.unit->monsterId));
	picture.Show(texture ? texture : Resources::Missing());
	picture.FitTo(Vec2(0.8f * size));
	Motion::Spring(face);
	return face;
}

void CellMarks::Paint(Painter& painter) const {
	if (figures.empty()) return;
	// Swings between 0.8 and 1. Halfway through the entry, at age 0.15, a beat of 0.9 gives a glow
	// of 0.45.
	const float beats = 0.9f + 0.1f * std::sin(float(battle->time.Time().Now()) * beat);
	Quads quads;
	for (const Figure& figure : figures) {
		const float glow = beats * std::min(figure.age / entrySeconds, 1.0f);
		const Colour bright = glm::mix(figure.colour, Colour(1), 0.2f) * Colour(Vec3(beats), glow);
		for (const int at : figure.cells) {
			AddBar(quads, CentreOf(at), Vec2(cell),
				[&](Vec2) { return figure.colour * Colour(1, 1, 1, 0.2f * glow); });
		}
		// Quads are drawn in the order they were added: the fill, then the dark outline, then the
		// bright one over it.
		AddOutline(quads, figure.cells, thickness + 2 * rim, BattlePalette::Shade(0.8f * glow), false);
		AddOutline(quads, figure.cells, thickness, bright, true);
	}
	painter.Draw(*SharedMaterial(), nullptr, quads.vertices, quads.triangles);
}
