/*
 * Draws a creature as SVG from text files that describe its body and parts line by line. Painter
 * reads a file, turns the shapes of a line into closed curves and moves them to their place. A
 * shape with an edge stays open while the lines after it paint on it, and is written when the next
 * shape comes or the drawing ends. Finish then fits everything into a picture of 256 by 256 and
 * tells where the head is. Marks decide which lines count, and colours are looked up by name.
 */
#include "tools/creature.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <fstream>
#include <numbers>
#include <optional>
#include <sstream>
#include <stdexcept>
#include <vector>

namespace {

constexpr const char* ink = "#1d1b3a";
// How far the edge reaches beyond the shape; Close draws the stroke twice as wide, since its inner
// half is covered by the fill.
constexpr double outline = 5.5, thinOutline = 3;
// The height at which the feet stand. y grows downwards.
constexpr double ground = 244;

struct Point {
	double x = 0, y = 0;

	Point operator+(Point other) const { return {x + other.x, y + other.y}; }
	Point operator-(Point other) const { return {x - other.x, y - other.y}; }
	Point operator*(double factor) const { return {x * factor, y * factor}; }
	double Length() const { return std::hypot(x, y); }
	// A length of 0 gives the zero point and no division, so points that coincide simply get no
	// direction.
	Point Unit() const { return Length() > 0 ? *this * (1 / Length()) : Point{}; }
};

struct Transform {
	double xx = 1, xy = 0, yx = 0, yy = 1;
	Point offset;

	Point operator()(Point p) const {
		return {xx * p.x + xy * p.y + offset.x, yx * p.x + yy * p.y + offset.y};
	}
	// The inner one is applied first: (a * b)(p) is a(b(p)).
	Transform operator*(const Transform& inner) const {
		return {xx * inner.xx + xy * inner.yx, xx * inner.xy + xy * inner.yy, yx * inner.xx + yy * inner.yx,
			yx * inner.xy + yy * inner.yy, (*this)(inner.offset)};
	}
};

// Flips left and right about x = 0, which is the middle of a body or a part in its own
// coordinates.
constexpr Transform mirror{-1, 0, 0, 1, {}};

// A closed outline: each corner with the control points before and after it.
struct Knot {
	// The control points are places, not distances from the corner. Where one equals at, the curve
	// has no bend on that side.
	Point before, at, after;
};
using Outline = std::vector<Knot>;

struct Shape {
	std::vector<Outline> outlines;
	std::string colour;
};

struct Colour {
	double r = 0, g = 0, b = 0;
};

// Takes just "#" and six hexadecimal digits: "#ff8000" gives 255, 128 and 0. used stays 0 for a
// text of another length or when stoul throws, so all of these end in the same error.
Colour ToColour(const std::string& text) {
	unsigned value = 0;
	std::size_t used = 0;
	try {
		if (text.size() == 7 && text[0] == '#') value = std::stoul(text.substr(1), &used, 16);
	} catch (const std::exception&) {}
	if (used != 6) throw std::runtime_error(fmt::format("'{}' is no colour", text));
	return {double(value >> 16), double(value >> 8 & 255), double(value & 255)};
}

// A share of 0 gives one, 1 gives other. Black and white at 0.5 make 127.5, rounded to 128:
// "#808080".
std::string Mix(const std::string& one, const std::string& other, double share) {
	const auto a = ToColour(one), b = ToColour(other);
	const auto mix = [&](double x, double y) { return int(std::lround(x + (y - x) * share)); };
	return fmt::format("#{:02x}{:02x}{:02x}", mix(a.r, b.r), mix(a.g, b.g), mix(a.b, b.b));
}

// Lit and Deep are the two ends of the gradient on the lit side; Shaded is the flat colour of the
// side in shade.
std::string Lit(const std::string& colour) { return Mix(colour, "#fffbe6", 0.42); }
std::string Deep(const std::string& colour) { return Mix(colour, "#2b1d6a", 0.14); }
std::string Shaded(const std::string& colour) { return Mix(colour, "#2b1d6a", 0.4); }

// Smooth through all points except corners.
Outline Smooth(const std::vector<Point>& points, const std::vector<bool>& corners, bool closed) {
	// The control points lie on a line parallel to that from the previous to the next point, at
	// this share of the distance to the neighbour. For (10,0) between (0,0) and (10,10) that is
	// 3.7 along the diagonal: about (7.4,-2.6) and (12.6,2.6).
	constexpr double roundness = 0.37;
	const auto count = points.size();
	Outline outline;
	for (std::size_t i = 0; i < count; ++i) {
		// The ends of an open curve take themselves as the missing neighbour, so they point
		// straight along the curve.
		const bool first = !closed && i == 0, last = !closed && i + 1 == count;
		const auto previous = points[first ? i : (i + count - 1) % count];
		const auto next = points[last ? i : (i + 1) % count];
		const auto at = points[i];
		// Without a direction both control points fall on the corner, which keeps it sharp.
		const auto way = corners[i] ? Point{} : (next - previous).Unit();
		outline.push_back({at - way * ((at - previous).Length() * roundness), at,
			at + way * ((next - at).Length() * roundness)});
	}
	return outline;
}

// A cubic Bézier curve: t = 0 gives the first knot, t = 1 the second.
Point OnCurve(const Knot& from, const Knot& to, double t) {
	const double s = 1 - t;
	return from.at * (s * s * s) + from.after * (3 * s * s * t) + to.before * (3 * s * t * t) +
		   to.at * (t * t * t);
}

Outline Ball(Point middle, double rx, double ry, double angle) {
	// The length of the control points with which four cubic curves come very close to a circle.
	constexpr double round = 0.5523;
	const double turn = angle * std::numbers::pi / 180;
	// Stretches the unit circle to the two radii first and turns it afterwards, so the angle turns
	// the finished ellipse.
	const Transform place{
		std::cos(turn) * rx, -std::sin(turn) * ry, std::sin(turn) * rx, std::cos(turn) * ry, middle};
	Outline outline;
	for (const Point p : {Point{1, 0}, Point{0, 1}, Point{-1, 0}, Point{0, -1}}) {
		const Point along{-p.y, p.x};
		outline.push_back({place(p - along * round), place(p), place(p + along * round)});
	}
	return outline;
}

// Walks along the spine, collects points on both sides at the distance of the radius, closes the
// ends with half circles and smooths the whole ring. There must be as many radii as points, and at
// least two of each.
Outline Tube(const std::vector<Point>& spine, const std::vector<double>& radii) {
	constexpr int steps = 5, capSteps = 4;
	const auto knots = Smooth(spine, std::vector<bool>(spine.size()), false);
	std::vector<Point> middle;
	std::vector<double> radius;
	for (std::size_t i = 0; i + 1 < spine.size(); ++i) {
		for (int step = 0; step < steps; ++step) {
			const double t = double(step) / steps;
			middle.push_back(OnCurve(knots[i], knots[i + 1], t));
			radius.push_back(std::lerp(radii[i], radii[i + 1], t));
		}
	}
	// The loop stops short of the last point of the spine, so it is added here. Two points give 5
	// + 1 = 6 places along the middle.
	middle.push_back(spine.back());
	radius.push_back(radii.back());

	// In a bend the inner side would cross itself: what lies inside the tube is no edge.
	const auto isInside = [&](Point point) {
		// An edge point is exactly one radius from its own middle, so without the 0.3 rounding
		// could throw it out.
		for (std::size_t i = 0; i < middle.size(); ++i)
			if ((point - middle[i]).Length() < radius[i] - 0.3) return true;
		return false;
	};
	std::vector<Point> left, right;
	const auto count = middle.size();
	const auto wayAt = [&](std::size_t i) {
		// The direction comes from the neighbours on both sides; at the ends the point itself
		// stands in for the missing one.
		return (middle[std::min(i + 1, count - 1)] - middle[i ? i - 1 : 0]).Unit();
	};
	for (std::size_t i = 0; i < count; ++i) {
		const auto way = wayAt(i);
		const Point side{-way.y * radius[i], way.x * radius[i]};
		if (!isInside(middle[i] - side)) left.push_back(middle[i] - side);
		if (!isInside(middle[i] + side)) right.push_back(middle[i] + side);
	}
	const auto cap = [&](std::vector<Point>& points, Point at, Point way, double size) {
		const Point side{-way.y, way.x};
		// Three points at 45, 90 and 135 degrees. Those at 0 and 180 are left out because the two
		// sides supply them.
		for (int step = 1; step < capSteps; ++step) {
			const double turn = std::numbers::pi * step / capSteps;
			points.push_back(at + (side * -std::cos(turn) + way * std::sin(turn)) * size);
		}
	};
	cap(left, middle.back(), wayAt(count - 1), radius.back());
	// The ring runs along the left side, round the far end, back along the right side and round
	// the near end. In another order the outline would cross itself.
	left.insert(left.end(), right.rbegin(), right.rend());
	cap(left, middle.front(), wayAt(0) * -1, radius.front());

	return Smooth(left, std::vector<bool>(left.size()), true);
}

// Twice the area between the corners, with a sign that tells which way round they run. Place needs
// only the sign.
double Area(const Outline& outline) {
	double area = 0;
	for (std::size_t i = 0; i < outline.size(); ++i) {
		const auto a = outline[i].at, b = outline[(i + 1) % outline.size()].at;
		area += a.x * b.y - b.x * a.y;
	}
	return area;
}

// All run the same way round, so that shapes which overlap melt together.
Outline Place(Outline outline, const Transform& transform) {
	for (auto& knot : outline) knot = {transform(knot.before), transform(knot.at), transform(knot.after)};
	// A mirrored outline runs the other way. SVG fills by adding up the directions, so two
	// overlapping outlines that run against each other would leave a hole.
	if (Area(outline) < 0) {
		std::ranges::reverse(outline);
		// Read backwards, the control point before a corner is the one after it.
		for (auto& knot : outline) std::swap(knot.before, knot.after);
	}
	return outline;
}

std::string Path(const std::vector<Outline>& outlines) {
	std::string path;
	const auto add = [&](Point p) { path += fmt::format("{:.1f} {:.1f} ", p.x, p.y); };
	for (const auto& outline : outlines) {
		path += 'M';
		add(outline[0].at);
		for (std::size_t i = 0; i < outline.size(); ++i) {
			const auto &from = outline[i], &to = outline[(i + 1) % outline.size()];
			// Between two corners nothing bends the curve, and a plain line is shorter to write.
			const bool straight = (from.after - from.at).Length() + (to.before - to.at).Length() < 0.01;
			path += straight ? 'L' : 'C';
			if (!straight) {
				add(from.after);
				add(to.before);
			}
			add(to.at);
		}
		path += 'Z';
	}
	return path;
}

std::pair<Point, Point> Extent(const std::vector<Outline>& outlines) {
	// Goes by the knots alone, not by how far the curves bulge between them. The start values are
	// such that the first knot replaces them.
	Point low{1e9, 1e9}, high{-1e9, -1e9};
	for (const auto& outline : outlines) {
		for (const auto& knot : outline) {
			low = {std::min(low.x, knot.at.x), std::min(low.y, knot.at.y)};
			high = {std::max(high.x, knot.at.x), std::max(high.y, knot.at.y)};
		}
	}
	return {low, high};
}

// Reads one creature into defs and body, the two halves of the SVG. Read must be done before
// Finish, and an object serves for a single drawing, since bounds, colours and open shapes pile up
// in it.
class Painter {
public:
	Painter(std::filesystem::path bodies, const Creature& creature)
		: folder(std::move(bodies)), marks(creature.marks), colours(creature.colours) {
		// try_emplace leaves the colours the creature brings along, so these are only defaults.
		for (const auto& [name, colour] :
			std::initializer_list<std::pair<const char*, const char*>>{{"ink", ink}, {"white", "#ffffff"},
				{"gold", "#ffc93a"}, {"steel", "#aab4cc"}, {"wood", "#9a6440"}, {"bone", "#f6ead0"},
				{"blush", "#ff88a8"}, {"leaf", "#58c04a"}, {"wing", "#ffffff"}, {"tip", "#ffe08a"},
				{"sclera", "#ffffff"}, {"iris", "#3a9be0"}, {"red", "#e8433f"}, {"stone", "#8c93a8"}})
			colours.try_emplace(name, colour);
		// Taken from the creature and not from colours, which holds the defaults by now. Those may
		// still be changed by "set".
		for (const auto& [name, colour] : creature.colours) own.insert(name);
	}

	void Read(const std::string& file, const Transform& transform) {
		const auto path = folder / (file + ".txt");
		std::ifstream text(path);
		if (!text) throw std::runtime_error(fmt::format("{} is missing", path.string()));
		// Stops parts that put each other in a circle. A body counts as 1, so parts may be nested
		// four deep.
		if (++depth > 5) throw std::runtime_error(fmt::format("{}: parts put each other", path.string()));
		// A "size" line changes place for the rest of the file. transform stays as it was, since
		// the next "size" starts from it again.
		auto place = transform;
		int number = 0;
		for (std::string line; std::getline(text, line);) {
			++number;
			line = line.substr(0, line.find("//"));
			std::istringstream words(line);
			try {
				ReadLine(words, place, transform);
			} catch (const Located&) {
				// An error from a part already names its own file and line. Wrapped again, it
				// would get those of the files that put it as well.
				throw;
			} catch (const std::exception& error) {
				throw Located(fmt::format("{}:{}: {}", path.string(), number, error.what()));
			}
		}
		--depth;
	}

	// Drawn smaller where it wouldn't fit otherwise, its feet on the ground all the same.
	CreatureDrawing Finish(double most) {
		// Shapes that are still open must be written first, as the bounds grow only then.
		Close();
		if (!head) throw std::runtime_error("no head for the portrait");
		constexpr double edge = 3, side = 256;
		// Usually the ground itself. If something hangs down to 260, foot is 260 + 3 + 244 - 256 =
		// 251, and moving that to 244 brings the lowest edge to 253, three short of the border.
		const double foot = std::max(ground, high.y + edge + ground - side);
		// The smallest of four: natural size, what the next monster allows, the width and the
		// height. Dividing by grown takes account of the size the body has given itself, so the
		// size returned is never above most.
		const double size = std::min(
			{1.0, most / grown, (side - 2 * edge) / (high.x - low.x), (ground - edge) / (foot - low.y)});
		// A figure that fits keeps its place, even if it stands off the middle. Otherwise it is
		// centred: from -10 to 190 it is moved by 38 and lies between 28 and 228.
		const bool fits = size == 1 && low.x >= edge && high.x <= side - edge;
		const double left = (side - size * (high.x - low.x)) / 2;
		const Point move{fits ? 0 : left - size * low.x, ground - size * foot};
		// The head gets the same scale and shift as the body, since the portrait is cut from the
		// finished picture.
		return {fmt::format("<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"256\" height=\"256\" "
							"viewBox=\"0 0 256 256\"><defs>{}</defs><g transform=\"translate({:.1f} {:.1f}) "
							"scale({:.3f})\">{}</g></svg>",
					defs, move.x, move.y, size, body),
			{size * head->corner.x + move.x, size * head->corner.y + move.y, size * head->side},
			size * grown};
	}

private:
	// An error whose text already begins with file and line.
	struct Located : std::runtime_error {
		using std::runtime_error::runtime_error;
	};
	struct Head {
		Point corner;
		double side = 0;
	};
	struct Open {
		// Kept so that later "+" lines are in the coordinates of the shape they paint on, even if
		// the current place has changed.
		Transform place;
		std::vector<Shape> shapes; // the first one and what is painted on it
		double outline = 0;
	};

	void ReadLine(std::istringstream& words, Transform& place, const Transform& whole) {
		std::string word;
		if (!(words >> word)) return;
		if (word.ends_with(':')) {
			const bool counts = Counts(word.substr(0, word.size() - 1));
			if (!(words >> word)) throw std::runtime_error("nothing behind the marks");
			// What doesn't count is read all the same, so that its mistakes are found.
			if (!counts) {
				// It works on copies of colours and place and writes nothing, so neither a "set"
				// nor a "size" behind marks that don't count has any effect. The depth goes along,
				// or parts in a circle would never be stopped.
				Painter blind(folder, {marks, colours});
				blind.depth = depth;
				blind.silent = true;
				auto nowhere = place;
				blind.Draw(words, word, nowhere, whole);
				return;
			}
		}
		Draw(words, word, place, whole);
	}

	void Draw(std::istringstream& words, std::string word, Transform& place, const Transform& whole) {
		if (word == "set") return SetColour(words);
		if (word == "size") {
			const double size = Number(words), lift = More(words) ? Number(words) : 0;
			// Only the size the body's own file gives counts; parts are read at a greater depth.
			if (depth == 1) grown = size;
			// Scales about the ground, so the feet stay there: with 0.5 the offset is 122, and 244
			// goes to 122 + 122 = 244. A lift raises the whole. It starts from whole, so a second
			// "size" replaces the first.
			place = whole * Transform{size, 0, 0, size, {0, ground * (1 - size) - lift}};
			return End(words);
		}
		if (word == "head") {
			const double x = Number(words), y = Number(words), side = Number(words);
			head = Head{place({x, y}), side * place.xx};
			return End(words);
		}
		const bool both = word == "both", twin = word == "twin";
		if ((both || twin) && !(words >> word)) throw std::runtime_error("nothing to draw");
		if (word == "put") return Put(words, place, both, twin);

		if (twin) throw std::runtime_error("twin is for parts");
		std::string way;
		// Without one of these words a shape gets the thick edge, with "thin" the thin one.
		// "flat", "air" and "glow" have no edge and are written at once, and "+" paints on the
		// open shapes.
		for (const char* known : {"+", "thin", "flat", "air", "glow"}) {
			if (word != known) continue;
			way = word;
			if (!(words >> word)) throw std::runtime_error("no colour");
			break;
		}
		const auto colour = FindColour(word);
		const auto outlines = ReadShapes(words);
		const auto placed = [&](const Transform& transform) {
			Shape shape{{}, colour};
			for (const auto& outline : outlines) shape.outlines.push_back(Place(outline, transform));
			return shape;
		};
		if (way == "+") {
			// A silent painter doesn't know what is open in the one that made it, so it can't
			// judge this.
			if (open.empty() && !silent) throw std::runtime_error("no shape to paint on");
			// After a shape drawn with "both" two are open, and each gets the mark on its own
			// side. "both" on the mark itself mirrors it within the shape.
			for (auto& target : open) {
				target.shapes.push_back(placed(target.place));
				if (both) target.shapes.push_back(placed(target.place * mirror));
			}
			return;
		}
		// What came before is written first and so lies beneath. After a shape without an edge
		// nothing is open, and a "+" would be an error.
		Close();
		std::vector<Transform> places{place};
		if (both) places.push_back(place * mirror);
		for (const auto& transform : places) {
			if (way.empty() || way == "thin")
				open.push_back({transform, {placed(transform)}, way.empty() ? outline : thinOutline});
			else
				Paint(placed(transform), way);
		}
	}

	void Put(std::istringstream& words, const Transform& place, bool both, bool twin) {
		std::string part;
		if (!(words >> part)) throw std::runtime_error("no part");
		const double x = Number(words), y = Number(words);
		const double size = More(words) ? Number(words) : 1, angle = More(words) ? Number(words) : 0;
		End(words);
		const double turn = angle * std::numbers::pi / 180, c = std::cos(turn) * size,
					 s = std::sin(turn) * size;
		// Turns and scales the part about its own origin, then moves it to x and y. Shapes that
		// are open stay so, so a "+" at the start of the part paints on them.
		const Transform own{c, -s, s, c, {x, y}};
		Read("parts/" + part, place * own);
		// "both" mirrors the part as a whole, turn included. "twin" below repeats it at -x with
		// the same turn and not mirrored, for parts that look the same way on either side.
		if (both) Read("parts/" + part, place * mirror * own);
		if (twin) Read("parts/" + part, place * Transform{c, -s, s, c, {-x, y}});
	}

	std::vector<Outline> ReadShapes(std::istringstream& words) {
		std::vector<Outline> outlines;
		std::string rest;
		std::getline(words, rest);
		// Shapes parted by semicolons become one path with one colour and one edge, so they melt
		// together where they overlap.
		std::istringstream parts(rest);
		for (std::string part; std::getline(parts, part, ';');) {
			std::istringstream shape(part);
			std::string kind;
			if (!(shape >> kind)) throw std::runtime_error("no shape");
			outlines.push_back(ReadShape(shape, kind));
		}
		if (outlines.empty()) throw std::runtime_error("no shape");
		return outlines;
	}

	static Outline ReadShape(std::istringstream& words, const std::string& kind) {
		if (kind == "ball") {
			// Each number has its own declaration, which fixes the order of reading; among the
			// arguments of a call it would be open.
			const double x = Number(words), y = Number(words), rx = Number(words);
			const double ry = More(words) ? Number(words) : rx, angle = More(words) ? Number(words) : 0;
			End(words);
			return Ball({x, y}, rx, ry, angle);
		}
		std::vector<Point> points;
		std::vector<double> radii;
		std::vector<bool> corners;
		// A line is a tube of one width, given once before the points. A tube has a radius behind
		// each point, and a blob has none.
		const double width = kind == "line" ? Number(words) : 0;
		if (kind != "blob" && kind != "tube" && kind != "line")
			throw std::runtime_error(fmt::format("unknown shape '{}'", kind));
		while (More(words)) {
			const double x = Number(words);
			bool corner = false;
			// An exclamation mark behind y makes the point a corner. Only blobs use it; a tube is
			// round throughout.
			const double y = Number(words, &corner);
			points.push_back({x, y});
			corners.push_back(corner);
			radii.push_back(kind == "tube" ? Number(words) : width / 2);
		}
		// A blob needs three points to enclose anything, a tube two to have a direction.
		if (points.size() < (kind == "blob" ? 3 : 2)) throw std::runtime_error("too few points");
		return kind == "blob" ? Smooth(points, corners, true) : Tube(points, radii);
	}

	// Skips the spaces first, so blanks at the end of a line don't pass for another number.
	static bool More(std::istringstream& words) { return bool(words >> std::ws) && !words.eof(); }
	static void End(std::istringstream& words) {
		if (std::string word; words >> word) throw std::runtime_error(fmt::format("'{}' is too much", word));
	}
	static double Number(std::istringstream& words, bool* corner = nullptr) {
		std::string word;
		if (!(words >> word)) throw std::runtime_error("a number is missing");
		const auto written = word;
		// "12!" gives 12 and a corner. Where no corner is asked for, the mark stays and the text
		// is refused.
		if (corner && word.ends_with('!')) {
			*corner = true;
			word.pop_back();
		}
		std::size_t used = 0;
		double value = 0;
		try {
			value = std::stod(word, &used);
		} catch (const std::exception&) {}
		if (used == 0 || used != word.size())
			throw std::runtime_error(fmt::format("'{}' is no number", written));
		return value;
	}

	// One fulfilled condition is enough: "a,!b" counts if the creature has a, or if it hasn't b.
	bool Counts(const std::string& conditions) const {
		std::istringstream stream(conditions);
		bool counts = false;
		for (std::string mark; std::getline(stream, mark, ',');)
			counts |= mark.starts_with('!') ? !marks.contains(mark.substr(1)) : marks.contains(mark);
		return counts;
	}

	std::string FindColour(const std::string& name) const {
		if (const auto found = colours.find(name); found != colours.end()) return found->second;
		// Called for its exception alone: a name that isn't in the table must be a colour itself.
		ToColour(name);
		return name;
	}

	// What a monster sets itself stays.
	void SetColour(std::istringstream& words) {
		std::string name, one, other;
		if (!(words >> name >> one)) throw std::runtime_error("a colour has a name and a value");
		auto colour = FindColour(one);
		// The number is the share of the second colour in percent: with 30, the result is 70 parts
		// of the first and 30 of the second.
		if (words >> other) colour = Mix(colour, FindColour(other), Number(words) / 100);
		End(words);
		if (!own.contains(name)) colours[name] = colour;
	}

	std::string Gradient(const std::string& colour) {
		// The id is made from the colour, so shapes of one colour share a gradient and it is
		// defined once. The letter in front keeps it apart from a glow of the same colour.
		const auto id = "c" + colour.substr(1);
		if (gradients.insert(id).second) {
			defs += fmt::format(
				"<radialGradient id=\"{}\" cx=\".34\" cy=\".22\" r=\".95\"><stop stop-color=\"{}\"/>"
				"<stop offset=\".45\" stop-color=\"{}\"/><stop offset=\"1\" stop-color=\"{}\"/>"
				"</radialGradient>",
				id, Lit(colour), colour, Deep(colour));
		}
		return fmt::format("url(#{})", id);
	}

	void Paint(const Shape& shape, const std::string& way) {
		// Shapes painted here don't widen the bounds, so a glow may run over the edge of the
		// picture without making the creature smaller.
		if (silent) return;
		const auto path = Path(shape.outlines);
		if (way == "glow") {
			const auto id = "g" + shape.colour.substr(1);
			if (gradients.insert(id).second) {
				defs +=
					fmt::format("<radialGradient id=\"{0}\"><stop stop-color=\"{1}\" stop-opacity=\".95\"/>"
								"<stop offset=\".45\" stop-color=\"{1}\" stop-opacity=\".5\"/>"
								"<stop offset=\"1\" stop-color=\"{1}\" stop-opacity=\"0\"/></radialGradient>",
						id, shape.colour);
			}
			body += fmt::format("<path d=\"{}\" fill=\"url(#{})\"/>", path, id);
			return;
		}
		body += fmt::format(
			"<path d=\"{}\" fill=\"{}\"{}/>", path, shape.colour, way == "air" ? " opacity=\".5\"" : "");
	}

	// Outline, then everything in shade, then the lit part, which is the shape moved towards the light.
	void Close() {
		for (const auto& one : open) {
			if (silent) break;
			// The first shape is enough for the bounds, since what is painted on it is clipped to
			// it.
			const auto [from, to] = Extent(one.shapes[0].outlines);
			low = {std::min(low.x, from.x - one.outline), std::min(low.y, from.y - one.outline)};
			high = {std::max(high.x, to.x + one.outline), std::max(high.y, to.y + one.outline)};
			// How far the light is shifted: 13% of the shorter side, 8 at most. A shape of 40 by
			// 100 gets 5.2, so its lit part lies 3.6 to the left and 5.2 higher, and the shade
			// shows at the lower right.
			const double depth = std::min(8.0, 0.13 * std::min(to.x - from.x, to.y - from.y));
			const auto path = Path(one.shapes[0].outlines);
			const int id = ++count;
			defs += fmt::format(
				"<path id=\"p{0}\" d=\"{1}\"/><clipPath id=\"s{0}\"><use href=\"#p{0}\"/></clipPath>"
				"<clipPath id=\"l{0}\"><use href=\"#p{0}\" x=\"{2:.1f}\" y=\"{3:.1f}\"/></clipPath>",
				id, path, -0.7 * depth, -depth);
			body +=
				fmt::format("<use href=\"#p{}\" fill=\"{}\" stroke=\"{}\" stroke-width=\"{}\" "
							"stroke-linejoin=\"round\" paint-order=\"stroke\"/><g clip-path=\"url(#s{})\">",
					id, Shaded(one.shapes[0].colour), ink, 2 * one.outline, id);
			std::string lit =
				fmt::format("<use href=\"#p{}\" fill=\"{}\"/>", id, Gradient(one.shapes[0].colour));
			// Marks are drawn twice, once shaded and once in the lit group, so that light and
			// shade run on across them.
			for (std::size_t i = 1; i < one.shapes.size(); ++i) {
				const auto mark = Path(one.shapes[i].outlines);
				body += fmt::format("<path d=\"{}\" fill=\"{}\"/>", mark, Shaded(one.shapes[i].colour));
				lit += fmt::format("<path d=\"{}\" fill=\"{}\"/>", mark, Gradient(one.shapes[i].colour));
			}
			body += fmt::format("<g clip-path=\"url(#l{})\">{}</g></g>", id, lit);
		}
		open.clear();
	}

	std::filesystem::path folder;
	std::set<std::string> marks;
	// Shared by the body and its parts: a "set" in a part holds for the lines after it as well.
	std::map<std::string, std::string> colours;
	std::set<std::string> own, gradients;
	std::vector<Open> open;
	std::optional<Head> head;
	Point low{1e9, 1e9}, high{-1e9, -1e9}; // of all that has an edge
	std::string defs, body;
	double grown = 1; // of its natural size, by its own words
	int count = 0, depth = 0;
	bool silent = false;
};

} // namespace

CreatureDrawing DrawCreature(
	const std::filesystem::path& bodies, const std::string& body, const Creature& creature, double most) {
	Painter painter(bodies, creature);
	// Moves x = 0 of the body to 128, the middle of the picture.
	painter.Read(body, {1, 0, 0, 1, {128, 0}});
	return painter.Finish(most);
}
