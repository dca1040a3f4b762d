#pragma once

#include "engine/camera.h"
#include "game/ui/placing.h"

// Where everything of a battle lies, in the design space: x to the right, y downwards. All that hangs below a
// battle's view has the same units, so that a place is its local position with y turned around.
namespace BattleLayout {

inline constexpr float cell = screenSize.x / 6;
inline constexpr float boardTop = screenSize.y - 5 * cell; // the enemies' view ends here

inline constexpr float headerHeight = 56; // pause button and counters
inline constexpr Vec2 coinCounter{250, 28}, dropCounter{96, 28};

// All that is active stands in a row below the header's edge. What enemies ask for is above their bodies, but
// not above that edge; beside the row if there is room, else below it.
inline constexpr float signsY = 77, signStep = 60, firstSign = 24, wishesY = 116;
inline constexpr float enemyGround = 267; // where the enemies' feet are

// Six members side by side, the helper last.
inline constexpr float memberTop = 297, memberSize = 100, memberStep = 105.7f, memberLeft = 5.7f;
inline constexpr Rect teamGauge{6, 401, 628, 22}; // upper left corner and size

// The heart at the gauge's end: what all members get together arrives here, and what they give leaves.
constexpr Vec2 GetGaugeSidePoint() { return {teamGauge.x + 14, teamGauge.y + teamGauge.height / 2}; }

// Upper left corner and size of so many columns of the row.
inline Rect MemberColumns(int first, int count = 1) {
	const float width = memberSize + float(count - 1) * memberStep;
	return {memberLeft + float(first) * memberStep, memberTop, width, memberSize};
}

// The board, which fills the screen's lower end.
inline CellGrid Board(int rowCount = 5) { return {{0, screenSize.y - float(rowCount) * cell}, Vec2(cell)}; }
// The middle of a cell, which may lie above the board, or of several.
inline Vec2 CellCentre(float column, float row, int rowCount = 5) {
	return Board(rowCount).CentreOf({column, row, 1, 1});
}

inline Vec3 At(Vec2 place, float depth) { return {place.x, -place.y, depth}; }

} // namespace BattleLayout

// Depths on the board's plane; the smaller lies nearer. Each has the hundred below it to itself.
namespace BattleDepth {

inline constexpr float ground = 900, gems = 800, enemies = 700, team = 600, effects = 400, labels = 300,
					   header = 200, found = 130, // what flies to the header's counters
	banners = 100;

inline constexpr float detail = -0.25f; // of a part before the thing it belongs to

} // namespace BattleDepth
