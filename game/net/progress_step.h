#pragma once

// How far the player has come in the guided first steps. Each lesson has some numbers in a row: those between
// two of these are the screens on its way.
namespace ProgressStep {

enum : int {
	firstBattle = 2,
	homecoming = 3,
	founding = 4, // a name and a first monster
	firstFloor = 6,
	growing = 16,
	drawing = 28,
	teaming = 33,
	setting = 37, // the options
	lastGuided = 50,
	battles = 52, // from here on only rules are explained, when a battle brings them
	finished = 90
};

bool IsActive();
int Get();
void Set(int step);
void Advance();
void Reset();

} // namespace ProgressStep
