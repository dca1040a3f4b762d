#pragma once

// What the player's achievements and best scores count. Everything at or below a value is reported each time;
// the device's game service knows what is new.
namespace ProgressCounters {

enum Counter { Level = 1, Kinds, Combo, Attack, Floors, TowerWaves };
enum Board { ComboBoard, FloorsBoard, AttackBoard, LevelBoard, TowerBoard };

void Set(Counter, int value);
void ReportAreas(); // those that are cleared
// "30 combos in one move"
struct Achievement {
	const char* text; // a key
	int value;
};
Achievement Describe(int achievement); // of an area: its number

} // namespace ProgressCounters
