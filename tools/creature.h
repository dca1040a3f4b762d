#pragma once

#include <filesystem>
#include <map>
#include <set>
#include <string>

// Draws a creature from a text of shapes. x runs from the middle, to the right, y from the top; the ground is
// at 244 of 256. Every shape gets its outline, light from the upper left and shade by itself.
//
//   [MARKS:] [both] [WAY] COLOUR SHAPE ; SHAPE ...             several shapes melt into one
//   [MARKS:] [both|twin] put PART x y [scale] [angle]          what parts/PART.txt draws, around its 0 0
//   set NAME COLOUR [COLOUR percent]                           a colour, or a mixture of two
//   size FACTOR [lift]                                         of all that follows, from the ground up
//   head x y side                                              what the portrait shows
//
// A line that begins with marks, as "2,3:", counts only for a creature that has one of them; "!2:" for those
// that lack it. "both" draws it mirrored as well, "twin" a second time at the other side, but not mirrored.
//
// Ways: "+" paints on the last shape, "thin" has a thin outline, "flat" none, "air" is half clear, "glow"
// fades. Shapes: "ball x y rx [ry] [angle]"; "blob x y x y! ...", round through its points but for corners
// "!"; "tube x y r x y r ..." along a spine; "line width x y x y ...".
struct Creature {
	std::set<std::string> marks;
	std::map<std::string, std::string> colours;
};

struct CreatureDrawing {
	struct Head {
		double x = 0, y = 0, side = 0;
	};
	std::string svg;
	Head head;       // what its portrait shows
	double size = 1; // of its body, beside what the shapes say
};

// No larger than `most`: who gets a crown or wings, for which there must be room, should not look smaller
// than before. Throws with file and line where a text is wrong.
CreatureDrawing DrawCreature(
	const std::filesystem::path& bodies, const std::string& body, const Creature& creature, double most = 1);
