#pragma once

#include <algorithm>

// What a player may have at his level.
struct PlayerLevel {
	static constexpr int mostTeams = 5;

	int level = 1;

	int Stamina() const { return 50 + level; }
	int TeamCost() const { return 20 + level; }
	int Friends() const { return 30 + level; } // besides the places that he has won
	int Teams() const { return std::min(1 + level / 10, mostTeams); }
};
