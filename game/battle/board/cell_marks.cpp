#include "game/battle/board/cell_marks.h"

#include "engine/painter.h"
#include "game/battle/rules/battle.h"
#include "game/battle/rules/enemy_attribute.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/battle_palette.h"
#include "game/ui/effects/fading_band.h"

#include <algorithm>
#include <array>

namespace {

using BattleLayout::cell;

constexpr float thickness = 7, rim = 3, inset = 5, beat = 4, shine = 22;

Vec2 Flipped(Vec2 place) { return {place.x, -place.y}; } // from y downwards

void AddBar(Quads& quads, Vec2 centre, Vec2 size, Colour colour) {
	const Vec2 low = Vec2(centre.x, -centre.y) - size / 2.0f, high = low + size;
	const auto corner = [&](float x, float y) { return Vertex{{x, y, 0}, {}, colour}; };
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
				return has(place + way + side) ? cell / 2 + inset : cell / 2;
			};
			const float back = reach(-along), ahead = reach(along);
			const Vec2 middle = Vec2(side) * (cell / 2 - inset) + Vec2(along) * (ahead - back) / 2.0f;
			AddBar(quads, CentreOf(at) + middle, Vec2(along) * (back + ahead) + width, colour);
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

void CellMarks::Update() {
	figures.clear();
	if (!battle) return;
	for (const EnemyInstance* enemy : battle->rules.enemies) {
		if (enemy->outOfPlay || !enemy->stats.attribute) continue;
		auto cells = enemy->stats.attribute->GetDemand().cells;
		if (!cells.empty()) figures.push_back({std::move(cells), Element::colours[enemy->stats.element]});
	}
}

void CellMarks::Paint(Painter& painter) const {
	if (figures.empty()) return;
	const float glow = 0.9f + 0.1f * std::sin(float(battle->time.Time().Now()) * beat);
	Quads quads;
	for (const Figure& figure : figures) {
		const Colour bright = glm::mix(figure.colour, Colour(1), 0.2f) * Colour(Vec3(glow), 1);
		for (const int at : figure.cells) {
			AddBar(quads, CentreOf(at), Vec2(cell), figure.colour * Colour(1, 1, 1, 0.2f * glow));
		}
		AddOutline(quads, figure.cells, thickness + 2 * rim, BattlePalette::Shade(0.8f), false);
		AddOutline(quads, figure.cells, thickness, bright, true);
	}
	painter.Draw(*SharedMaterial(), nullptr, quads.vertices, quads.triangles);
}
