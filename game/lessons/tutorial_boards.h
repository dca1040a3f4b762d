#pragma once

#include <array>
#include <vector>

// How strictly a way is to be taken. What counts is else only what bursts.
struct MoveForm {
	bool endsThere = false;   // the gem has to get from the way's one end to its other
	bool staysInside = false; // it can't leave the cells between these two
	bool staysOnWay = false;  // its first step beside the way ends the move
};

// A board on which one gem, dragged along this path, bursts several groups at once.
struct TutorialBoard {
	std::array<int, 30> gems; // kinds, by cell
	std::vector<int> path;    // cells; the gem lies on the first
	MoveForm form = {};
};

const std::array<TutorialBoard, 12>& TutorialBoards();

// Nothing lies in a row yet, and nearly any move bursts something.
extern const std::array<int, 30> fixedBoard;

// New gems of lesson battles, over and over.
inline constexpr std::array slotTable{3, 1, 2, 5, 4, 6, 1, 3, 2};

// The board for a newcomer's battle or turn of this number; null: he gets an ordinary one.
const TutorialBoard* BoardForNumber(int number);
