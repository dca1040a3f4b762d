/*
 * Keeps the lesson boards as readable rows of digits and turns them into arrays of 30 cells.
 * BoardForNumber picks from the list by position, so the order of the boards is the order in which
 * newcomers meet them.
 */
#include "game/lessons/tutorial_boards.h"

#include <string_view>

// Rows of kinds, from above.
static std::array<int, 30> Gems(std::string_view rows) {
	// Spaces only part the rows. There may be no more than 30 digits, as the iterator isn't
	// checked; cell = row * 6 + column, so cell 10 is the fifth in the second row.
	std::array<int, 30> gems{};
	auto gem = gems.begin();
	for (const char kind : rows)
		if (kind != ' ') *gem++ = kind - '0';
	return gems;
}

static TutorialBoard Lesson(std::string_view rows, std::vector<int> path, MoveForm form = {}) {
	return {.gems = Gems(rows), .path = std::move(path), .form = form};
}

const std::array<int, 30> fixedBoard = Gems("334335 343433 234343 323235 335332");

// Built at the first call and kept until the program ends, so pointers into it stay valid. In the
// first board the 2 from cell 4 ends on cell 27, under the 2s in cells 15 and 21.
const std::array<TutorialBoard, 12>& TutorialBoards() {
	static const std::array<TutorialBoard, 12> boards{
		Lesson("461125 343561 216254 424265 651164", {4, 10, 16, 22, 28, 27},
			{.endsThere = true, .staysInside = true}),
		Lesson("416241 342151 421266 423153 335451", {21, 15, 9, 3, 2, 1, 7, 13}),
		Lesson("243224 634221 512631 413232 163322", {29, 28, 27, 26, 25, 24, 18, 12, 6, 0, 1, 2}),
		Lesson("223311 226534 354151 533536 264421", {29, 28, 27, 26, 25, 24, 18, 12, 6, 0, 1, 2, 3}),
		Lesson("665266 361524 336121 526645 212351", {10, 4, 3, 2, 1, 7, 13, 19, 25}),
		Lesson("125115 113122 314352 334364 545454", {10, 9, 8, 7, 6, 0, 1, 2, 3, 4, 5}),
		Lesson("232255 352114 511521 116625 351335", {24, 18, 12, 6, 0, 1, 2, 8, 14, 20, 26}),
		Lesson("225351 116322 521226 611442 364133", {24, 18, 12, 6, 0, 1, 2, 3, 9, 15, 21, 27}),
		Lesson("626445 422515 135214 123432 621326", {28, 29, 23, 17, 16, 15, 14, 13}),
		Lesson("611561 543226 134452 131324 365544", {2, 3, 4, 5, 11, 17, 23, 29, 28, 27, 26, 25, 24}),
		Lesson("232211 453143 656142 664435 562526",
			{22, 21, 20, 19, 13, 7, 1, 2, 3, 4, 5, 11, 17, 23, 29, 28, 27, 26, 25, 24, 18, 12, 6}),
		Lesson(
			"166512 113224 335421 556461 224655", {0, 1, 2, 3, 4, 5, 11, 17, 23, 29, 28, 27, 26, 20, 14, 8}),
	};
	return boards;
}

// Two with a board, one without.
const TutorialBoard* BoardForNumber(int number) {
	constexpr int first = 6, last = 22, rhythm = 3;
	// Numbers 6 and 7 give boards 0 and 1, 8 gives none, 9 gives board 2, and 22 gives board 11,
	// the last. A longer range needs more boards.
	const int place = (number - first) % rhythm;
	if (number < first || number > last || place == rhythm - 1) return nullptr;
	return &TutorialBoards()[(number - first) / rhythm * (rhythm - 1) + place];
}
