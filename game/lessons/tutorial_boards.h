#pragma once

#include <array>
#include <vector>

// A board on which one gem, dragged along this path, bursts several groups at once.
struct TutorialBoard {
	std::array<int, 30> gems; // kinds, by cell
	std::vector<int> path;    // cells; the gem lies on the first
};

const std::array<TutorialBoard, 12>& TutorialBoards();

// The board for a newcomer's battle or turn of this number; null: he gets an ordinary one.
const TutorialBoard* BoardForNumber(int number);
