// Draws the SVG files of one atlas and packs them into a texture, or writes them as single pictures.
//
//   atlas NAME --drawings FOLDER --to FOLDER --drawn FOLDER
//
// NAME "pictures" writes single pictures, "monsters" a portrait and a body for every line of monsters.txt.
// Every drawing is kept under the digest of its text in the last folder: only changed ones are drawn again.

#include "tools/creature.h"

#include <fmt/format.h>
#include <png.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <map>
#include <optional>
#include <set>
#include <sstream>
#include <thread>
#include <vector>

namespace fs = std::filesystem;
using Values = std::map<std::string, std::string>;

// Pixels round a drawing that Compose fills with its outermost ones. Two neighbours bring their
// own, so 2 * border = 8 pixels lie between them.
constexpr int border = 4;
constexpr int largestPage = 4096;

struct Place {
	int x = 0, y = 0;
};

// Pixels lie row after row from the top, with the bytes red, green, blue and alpha. Portrait takes
// red from the lowest eight bits, which fits little-endian machines.
struct Image {
	int width = 0, height = 0;
	std::vector<std::uint32_t> pixels;
};

// The name is the key by which AddDrawings replaces an earlier drawing. fixed is in units of the
// design, and PackAtlas multiplies it by the zoom; image and place are in pixels of the texture.
// image is empty until DrawAll has run.
struct Drawing {
	std::string name, svg;
	std::string slices = "0 0 0 0";
	std::optional<Place> fixed;
	Image image;
	Place place;
};

struct Folders {
	fs::path drawings, to, drawn;
};

// Errors travel as exceptions up to main, which prints them and returns 1. On the way ReadDrawings
// and ReadMonsters add where in the list they arose.
[[noreturn]] void Fail(const std::string& why) { throw std::runtime_error(why); }

std::string ReadText(const fs::path& path) {
	std::ifstream file(path);
	if (!file) Fail(fmt::format("{} is missing", path.string()));
	return {std::istreambuf_iterator<char>(file), {}};
}

// An empty text gives no parts, and a separator at the end adds no empty one: "a," is just "a".
std::vector<std::string> Split(const std::string& text, char separator) {
	std::vector<std::string> parts;
	std::istringstream stream(text);
	for (std::string part; std::getline(stream, part, separator);) parts.push_back(part);
	return parts;
}

// used stays 0 when stoi throws, so letters, an empty text and a number too large for an int end
// in the same message. "12x" is refused because just two of its three characters were used.
int ToInt(const std::string& text) {
	std::size_t used = 0;
	int value = 0;
	try {
		value = std::stoi(text, &used);
	} catch (const std::exception&) {}
	if (used == 0 || used != text.size()) Fail(fmt::format("'{}' is no number", text));
	return value;
}

// "1-3" and "a,b" stand for several values.
std::vector<std::string> Several(const std::string& text) {
	const auto dash = text.find('-');
	// A dash alone doesn't make a range: "-5" begins with it and "fire-2" has letters, so both
	// stay single values. "1-3,7" has a comma and is split into "1-3" and "7".
	const auto isRange = dash != 0 && dash != std::string::npos &&
						 std::ranges::all_of(text, [](char c) { return c == '-' || (c >= '0' && c <= '9'); });
	if (!isRange) return Split(text, ',');

	std::vector<std::string> values;
	// Numbers are written anew, so "01-03" gives 1, 2 and 3 without the zeros. A range that runs
	// downwards gives no values, and then its line makes no drawing.
	for (int i = ToInt(text.substr(0, dash)); i <= ToInt(text.substr(dash + 1)); ++i) {
		values.push_back(std::to_string(i));
	}
	return values;
}

std::string Fill(std::string text, const Values& values) {
	// The search goes on from the start of what was put in, so braces inside a value are filled as
	// well. Whatever stands between braces counts as a key and must be given, even in the text of
	// an SVG.
	for (std::size_t at = 0; (at = text.find('{', at)) != std::string::npos;) {
		const auto end = text.find('}', at);
		if (end == std::string::npos) break;
		const auto found = values.find(text.substr(at + 1, end - at - 1));
		if (found == values.end()) Fail(fmt::format("nothing given for {}", text.substr(at, end - at + 1)));
		text.replace(at, end - at + 1, found->second);
	}
	return text;
}

// Words are parted by white space, so a value in a list can't contain any. This is why places and
// borders are written with semicolons.
std::vector<std::vector<std::string>> ReadRows(const fs::path& path) {
	std::vector<std::vector<std::string>> rows;
	std::istringstream lines(ReadText(path));
	for (std::string line; std::getline(lines, line);) {
		std::istringstream words(line);
		std::vector<std::string> row;
		for (std::string word; words >> word;) row.push_back(word);
		if (!row.empty() && row[0][0] != '#') rows.push_back(row);
	}
	return rows;
}

// Colours and outline of an element, as elements.txt gives them.
Values ElementValues(const Folders& folders, const std::string& element) {
	for (const auto& row : ReadRows(folders.drawings / "elements.txt")) {
		// A row needs the name and five values; shorter ones are passed over. Of two rows for one
		// element the first counts.
		if (row.size() < 6 || row[0] != element) continue;
		return {{"dark", row[1]}, {"mid", row[2]}, {"light", row[3]}, {"glint", row[4]}, {"shape", row[5]}};
	}
	Fail(fmt::format("elements.txt has no element {}", element));
}

Drawing MakeDrawing(
	const Folders& folders, const std::string& atlas, const std::string& name, Values values) {
	if (const auto element = values.find("element"); element != values.end()) {
		// merge keeps the keys that are there already, so what the line says itself goes before
		// what its element gives. It has to happen before the signs are read, so that an element's
		// value may be a sign too.
		values.merge(ElementValues(folders, element->second));
	}
	// Signs are filled with the same values, in the order of their keys. A sign can therefore hold
	// another one only if the other's key sorts before its own; otherwise the bare "@name" would
	// land in the drawing.
	for (auto& [key, value] : values) {
		if (value.starts_with('@'))
			value = Fill(ReadText(folders.drawings / "signs" / (value.substr(1) + ".svg")), values);
	}
	Drawing drawing{.name = Fill(name, values)};
	if (const auto at = values.find("at"); at != values.end()) {
		const auto xy = Split(at->second, ';');
		if (xy.size() != 2) Fail("a place is written x;y");
		drawing.fixed = Place{ToInt(xy[0]), ToInt(xy[1])};
	}
	if (const auto slices = values.find("border"); slices != values.end()) {
		auto sides = Split(slices->second, ';');
		// "12" becomes "12 12 12 12", while "1;2;3;4" becomes "1 2 3 4". Two or three sides are
		// refused.
		if (sides.size() == 1) sides.resize(4, sides[0]);
		if (sides.size() != 4) Fail("a border is written all or left;top;right;bottom");
		drawing.slices = fmt::format("{}", fmt::join(sides, " "));
	}
	// Without "from" the drawing is the SVG of its own name in the folder of the atlas. Either way
	// its braces are filled, unlike in the files that ReadDrawings finds by itself.
	const auto from = values.find("from");
	drawing.svg = ReadText(from == values.end() ? folders.drawings / atlas / (drawing.name + ".svg")
												: folders.drawings / "templates" / (from->second + ".svg"));
	drawing.svg = Fill(drawing.svg, values);
	return drawing;
}

// A line "name key=value ..." makes one drawing for every value of the keys that the name mentions. A value
// "@name" is what signs/name.svg draws. Of two drawings with one name the later one counts.
void AddDrawings(const Folders& folders, const std::string& atlas, const std::vector<std::string>& row,
	std::size_t next, Values values, std::vector<Drawing>& drawings) {
	// Each call settles one word of the row and hands the rest to the next call; once all are
	// settled, the drawing is made. "gem_{c}_{n} c=red,blue n=1-2" gives gem_red_1, gem_red_2,
	// gem_blue_1 and gem_blue_2.
	if (next == row.size()) {
		auto drawing = MakeDrawing(folders, atlas, row[0], values);
		// A later drawing takes the place of the former one in the list and isn't moved to the
		// end, so the order that PlaceInRows relies on stays.
		const auto former = std::ranges::find(drawings, drawing.name, &Drawing::name);
		if (former == drawings.end())
			drawings.push_back(std::move(drawing));
		else
			*former = std::move(drawing);
		return;
	}
	const auto equals = row[next].find('=');
	if (equals == std::string::npos) Fail(fmt::format("'{}' is not key=value", row[next]));
	const auto key = row[next].substr(0, equals), value = row[next].substr(equals + 1);
	// A key that the name doesn't mention keeps its value whole, commas and dashes included. Split
	// up, it would give several drawings of one name, and just the last would remain.
	const bool isNamed = row[0].find("{" + key + "}") != std::string::npos;
	for (const auto& one : isNamed ? Several(value) : std::vector{value}) {
		values[key] = one;
		AddDrawings(folders, atlas, row, next + 1, values, drawings);
	}
}

// Set by lines of the list that begin with "size", "zoom" or "rows", so no drawing there can have
// these names. size is the side of a square page in units of the design; 0 lets the page grow to
// what is needed.
struct Settings {
	int size = 0, zoom = 2;
	bool rows = false;
};

std::vector<Drawing> ReadDrawings(const Folders& folders, const std::string& atlas, Settings& settings) {
	std::vector<Drawing> drawings;
	const auto list = folders.drawings / (atlas + ".txt");
	if (fs::exists(list)) {
		for (const auto& row : ReadRows(list)) {
			try {
				if (row[0] == "size")
					settings.size = ToInt(row.at(1));
				else if (row[0] == "zoom")
					settings.zoom = ToInt(row.at(1));
				else if (row[0] == "rows")
					settings.rows = true;
				else
					AddDrawings(folders, atlas, row, 1, {}, drawings);
			} catch (const std::exception& error) {
				// at() throws when "size" or "zoom" has no value, so that is reported here too,
				// with the first word of the row.
				Fail(fmt::format("{}.txt, {}: {}", atlas, row[0], error.what()));
			}
		}
	}
	std::vector<fs::path> files;
	if (fs::exists(folders.drawings / atlas)) {
		for (const auto& entry : fs::directory_iterator(folders.drawings / atlas)) {
			if (entry.path().extension() == ".svg") files.push_back(entry.path());
		}
	}
	// A folder is listed in no certain order. Sorting gives the same atlas from the same files
	// each time.
	std::ranges::sort(files);
	for (const auto& file : files) {
		const auto name = file.stem().string();
		// Files the list has drawn already are left out; the others come after the list, their
		// text as it is.
		if (std::ranges::none_of(drawings, [&](const Drawing& known) { return known.name == name; })) {
			drawings.push_back({.name = name, .svg = ReadText(file)});
		}
	}
	return drawings;
}

Image ReadPng(const fs::path& path) {
	png_image png{.version = PNG_IMAGE_VERSION};
	if (!png_image_begin_read_from_file(&png, path.c_str())) Fail(png.message);
	// The format has to be set between the two calls: the first fills in that of the file, the
	// second converts to what is asked for here.
	png.format = PNG_FORMAT_RGBA;
	Image image{int(png.width), int(png.height), std::vector<std::uint32_t>(png.width * png.height)};
	if (!png_image_finish_read(&png, nullptr, image.pixels.data(), 0, nullptr)) Fail(png.message);
	return image;
}

void WritePng(const fs::path& path, const Image& image) {
	fs::create_directories(path.parent_path());
	png_image png{.version = PNG_IMAGE_VERSION,
		.width = png_uint_32(image.width),
		.height = png_uint_32(image.height),
		.format = PNG_FORMAT_RGBA,
		.flags = PNG_IMAGE_FLAG_FAST};
	if (!png_image_write_to_file(&png, path.c_str(), 0, image.pixels.data(), 0, nullptr)) Fail(png.message);
}

// Names the files of finished drawings, so it must give the same result in every run and every
// build; with a change here all of them would be drawn anew. The product wraps round at 64 bits,
// as unsigned numbers may.
std::string Digest(const std::string& text) {
	std::uint64_t hash = 0xcbf29ce484222325;
	for (const unsigned char c : text) hash = (hash ^ c) * 0x100000001b3;
	return fmt::format("{:016x}", hash);
}

// The zoom is part of the digest, since one text gives different pictures at different zooms. The
// name isn't: drawings with the same text share one file.
fs::path Drawn(const Folders& folders, const Drawing& drawing, int zoom) {
	return folders.drawn / (Digest(fmt::format("{} {}", zoom, drawing.svg)) + ".png");
}

fs::path Draw(const Folders& folders, const Drawing& drawing, int zoom) {
	const auto file = Drawn(folders, drawing, zoom);
	if (fs::exists(file)) return file;

	// Process and name are in the name of the working file, so that two threads or two runs
	// drawing the same text don't write into each other's.
	const fs::path source = fmt::format("{}.{}.{}.svg", file.string(), getpid(), Digest(drawing.name));
	const fs::path unfinished = source.string() + ".png";
	// The stream is a temporary that closes at the end of this statement, so the text is on the
	// disk before the command reads it.
	std::ofstream(source) << drawing.svg;
	const auto command =
		fmt::format("rsvg-convert -z {} -o '{}' '{}'", zoom, unfinished.string(), source.string());
	const bool drawn = std::system(command.c_str()) == 0;
	fs::remove(source);
	if (!drawn) Fail(fmt::format("{}: could not be drawn", drawing.name));
	// The picture gets its final name only when it is complete. A run that is broken off leaves no
	// half picture there for the next one to find.
	fs::rename(unfinished, file);
	return file;
}

void DrawAll(const Folders& folders, std::vector<Drawing>& drawings, int zoom) {
	fs::create_directories(folders.drawn);
	std::atomic<std::size_t> next = 0;
	std::atomic<bool> failed = false;
	// The workers take the next index from a shared counter until none is left. Each writes to the
	// image of its own drawing alone, so no lock is needed as long as the vector keeps its size.
	// Errors are caught inside, since an exception that leaves a thread ends the program.
	const auto work = [&] {
		for (std::size_t i; (i = next++) < drawings.size();) {
			try {
				drawings[i].image = ReadPng(Draw(folders, drawings[i], zoom));
			} catch (const std::exception& error) {
				std::cerr << error.what() << '\n';
				failed = true;
			}
		}
	};
	std::vector<std::jthread> workers;
	// hardware_concurrency may return 0 when it doesn't know; there are two workers at least.
	for (unsigned i = 0; i < std::max(2u, std::thread::hardware_concurrency() / 2); ++i)
		workers.emplace_back(work);
	// Destroying a jthread waits for it, so all images are there and failed is final before it is
	// read.
	workers.clear();
	if (failed) Fail("not every drawing is right");
}

// Sides that just keep the gap don't overlap. Beside a drawing at x = 4 that is 30 wide, a free
// one may start at 4 + 30 + 8 = 42, but not at 41.
bool Overlap(const Drawing& a, Place at, const Drawing& b) {
	const int gap = a.fixed && b.fixed ? 0 : 2 * border;
	return at.x < b.place.x + b.image.width + gap && b.place.x < at.x + a.image.width + gap &&
		   at.y < b.place.y + b.image.height + gap && b.place.y < at.y + a.image.height + gap;
}

// The highest free place, then the leftmost; corners beside and below what is already there will do.
bool FindPlace(Drawing& drawing, const std::vector<Drawing*>& placed, int width, int height) {
	// Only these corners are tried, not every pixel: the first of the page and four for each
	// drawing placed so far. They keep the gap to the drawing they come from; whether another is
	// in the way is checked below.
	std::vector<Place> candidates{{border, border}};
	for (const auto* other : placed) {
		const int right = other->place.x + other->image.width + 2 * border;
		const int below = other->place.y + other->image.height + 2 * border;
		candidates.push_back({right, border});
		candidates.push_back({right, other->place.y});
		candidates.push_back({border, below});
		candidates.push_back({other->place.x, below});
	}
	std::ranges::sort(candidates, {}, [](Place place) { return std::pair(place.y, place.x); });
	for (const auto at : candidates) {
		// The border must fit in on the right and below as well, or Compose would write past the
		// page.
		if (at.x + drawing.image.width + border > width || at.y + drawing.image.height + border > height)
			continue;
		if (std::ranges::any_of(placed, [&](const Drawing* other) { return Overlap(drawing, at, *other); }))
			continue;
		drawing.place = at;
		return true;
	}
	return false;
}

// Both lists are copies, so a failed try leaves those of the caller as they were. Places already
// given out are overwritten by the next try. The order of free decides the result, as nothing is
// moved once it is placed.
bool Pack(std::vector<Drawing*> free, std::vector<Drawing*> placed, int width, int height) {
	for (auto* drawing : free) {
		if (!FindPlace(*drawing, placed, width, height)) return false;
		placed.push_back(drawing);
	}
	return true;
}

Image Compose(const std::vector<Drawing>& drawings, int width, int height) {
	Image page{width, height, std::vector<std::uint32_t>(std::size_t(width) * height)};
	for (const auto& drawing : drawings) {
		const auto& image = drawing.image;
		// The outermost pixels go on into the border, so that smoothing finds no dark seam there.
		const int margin = drawing.fixed ? 0 : border;
		// The clamps repeat the edge: for an image 10 wide, x from -4 to -1 takes column 0 and x
		// from 10 to 13 takes column 9. A fixed drawing has no margin, so it may touch its
		// neighbours or the edge of the page.
		for (int y = -margin; y < image.height + margin; ++y) {
			const auto* source = &image.pixels[std::size_t(std::clamp(y, 0, image.height - 1)) * image.width];
			auto* target = &page.pixels[std::size_t(drawing.place.y + y) * width + drawing.place.x];
			for (int x = -margin; x < image.width + margin; ++x)
				target[x] = source[std::clamp(x, 0, image.width - 1)];
		}
	}
	return page;
}

// Lists that are read by rows and columns keep their order: a line of the list is a row.
void PlaceInRows(std::vector<Drawing>& drawings) {
	Place next{border, border};
	std::string row;
	for (auto& drawing : drawings) {
		// The row is the part of the name before the first underscore: coin_1 and coin_2 share
		// one, gem_1 opens the next. A name without an underscore is a row by itself.
		const auto name = drawing.name.substr(0, drawing.name.find('_'));
		// The step down is the height of the drawing that opens the new row, so the drawings of
		// such an atlas should all be equally high. At 32 pixels the rows begin at 4, 44 and 84.
		if (name != row && !row.empty()) next = {border, next.y + drawing.image.height + 2 * border};
		row = name;
		drawing.place = next;
		next.x += drawing.image.width + 2 * border;
	}
}

// A page can be halved as often as the game does.
int ToWhole(int pixels) { return (pixels + 15) / 16 * 16; }

// The images must have been drawn, since packing goes by their sizes. fixed and free point into
// drawings, which therefore mustn't grow or be sorted from here on.
void PackAtlas(
	const Folders& folders, const std::string& atlas, std::vector<Drawing> drawings, Settings settings) {
	std::vector<Drawing*> fixed, free;
	for (auto& drawing : drawings) {
		if (drawing.fixed)
			drawing.place = {drawing.fixed->x * settings.zoom, drawing.fixed->y * settings.zoom};
		(drawing.fixed ? fixed : free).push_back(&drawing);
	}
	// Tall drawings go first and the low ones fill what is left beside them. A stable sort keeps
	// those of one height in the order of the list.
	std::ranges::stable_sort(
		free, std::greater{}, [](const Drawing* drawing) { return drawing->image.height; });

	int width = 0, height = 0;
	if (settings.rows) {
		PlaceInRows(drawings);
	} else if (settings.size) {
		width = height = settings.size * settings.zoom;
		if (!Pack(free, fixed, width, height)) Fail(fmt::format("{}: the drawings don't fit", atlas));
	} else {
		// Tries 64 by 128, then 128 by 256 and so on until all fit. This only finds the places;
		// the page is cut to what they use further down.
		for (int side = 64; !Pack(free, fixed, side, 2 * side); side *= 2) {
			if (side > largestPage) Fail(fmt::format("{}: the drawings don't fit", atlas));
		}
	}
	for (const auto& drawing : drawings) {
		if (settings.size) break;
		// Rounded up to a multiple of 16: 70 becomes 80, 64 stays 64. A page of a given size keeps
		// that size.
		width = std::max(width, ToWhole(drawing.place.x + drawing.image.width + border));
		height = std::max(height, ToWhole(drawing.place.y + drawing.image.height + border));
	}

	WritePng(folders.to / "atlases" / (atlas + ".png"), Compose(drawings, width, height));
	// Has to come after WritePng, which creates the folder; a stream doesn't.
	std::ofstream list(folders.to / "atlases" / (atlas + ".txt"));
	list << "# name, place and size in pixels of the texture, pixels to one of the design, sliced border\n";
	for (const auto& drawing : drawings) {
		list << fmt::format("{} {} {} {} {} {} {}\n", drawing.name, drawing.place.x, drawing.place.y,
			drawing.image.width, drawing.image.height, settings.zoom, drawing.slices);
	}
}

void WriteAtlas(
	const Folders& folders, const std::string& atlas, std::vector<Drawing> drawings, Settings settings) {
	DrawAll(folders, drawings, settings.zoom);
	PackAtlas(folders, atlas, std::move(drawings), settings);
}

void WritePictures(const Folders& folders, std::vector<Drawing> drawings, int zoom) {
	DrawAll(folders, drawings, zoom);
	for (const auto& drawing : drawings) {
		WritePng(folders.to / "pictures" / (drawing.name + ".png"), drawing.image);
	}
}

struct Square {
	double x = 0, y = 0, side = 0;
};

// The part of the picture that the square shows, on its plate and no larger than that.
Image Portrait(Image plate, const Image& body, Square part) {
	constexpr int samples = 3; // to a pixel, each way
	constexpr double top = 0.02;
	// Pixels of the body to one of the plate: a part 128 wide on a plate of 64 gives 2.
	const double step = part.side / plate.width;
	for (int y = 0; y < plate.height; ++y) {
		for (int x = 0; x < plate.width; ++x) {
			double red = 0, green = 0, blue = 0, alpha = 0;
			for (int i = 0; i < samples * samples; ++i) {
				// The samples sit in the middle of nine small squares, at 1/6, 1/2 and 5/6 of the
				// pixel each way. Taking 2% of the height off y moves the body down on the plate
				// by that much.
				const int fromX = int(part.x + (x + (i % samples + 0.5) / samples) * step);
				const int fromY =
					int(part.y + (y - top * plate.height + (i / samples + 0.5) / samples) * step);
				if (fromX < 0 || fromY < 0 || fromX >= body.width || fromY >= body.height) continue;
				const auto pixel = body.pixels[std::size_t(fromY) * body.width + fromX];
				// Colours are weighted by their alpha, so clear pixels add no colour at the edge
				// of the body. Samples beside the picture were skipped but still count among the
				// nine, as if they were clear.
				const double cover = (pixel >> 24) / 255.0 / (samples * samples);
				red += (pixel & 255) * cover;
				green += (pixel >> 8 & 255) * cover;
				blue += (pixel >> 16 & 255) * cover;
				alpha += cover;
			}
			auto& pixel = plate.pixels[std::size_t(y) * plate.width + x];
			const auto over = [&](double colour, int shift) {
				// With a cover of 0.5, a weighted red of 100 over a plate of 50 gives 100 + 25 =
				// 125; the 0.5 at the end rounds.
				return std::uint32_t(colour + (pixel >> shift & 255) * (1 - alpha) + 0.5) << shift;
			};
			// The plate keeps its own alpha, so the body can't show outside the plate's shape. All
			// three colours are worked out before the pixel is changed.
			pixel = (pixel & 0xff000000) | over(red, 0) | over(green, 8) | over(blue, 16);
		}
	}
	return plate;
}

struct MonsterDrawing {
	int id = 0;
	std::string element;
	CreatureDrawing creature;
};

// Keeps the number of its line, since drawing starts after the whole list is read and its errors
// are to name the line too.
struct MonsterLine {
	int id = 0, number = 0; // of the line
	std::string body, element;
	Creature creature;
};

// A line "number body element mark ... colour=#value ..." for every monster.
std::vector<MonsterDrawing> ReadMonsters(const Folders& folders) {
	std::vector<MonsterLine> read;
	const auto list = folders.drawings / "monsters.txt";
	const auto fail = [&](int number, const std::exception& error) {
		Fail(fmt::format("{}:{}: {}", list.string(), number, error.what()));
	};
	std::istringstream lines(ReadText(list));
	std::set<int> known;
	int number = 0;
	for (std::string line; std::getline(lines, line);) {
		++number;
		std::istringstream words(line);
		std::string id, body, element;
		if (!(words >> id) || id[0] == '#') continue;
		try {
			if (!(words >> body >> element)) Fail("a line begins with number, body and element");
			if (!known.insert(ToInt(id)).second) Fail(fmt::format("monster {} is there twice", id));
			const auto values = ElementValues(folders, element);
			// The colours of the element go in first, and a "dark=#..." on the line replaces them.
			// Together they count as the monster's own, which "set" lines in the files of bodies
			// can't change.
			Creature creature{.colours = {{"dark", values.at("dark")}, {"element", values.at("mid")},
								  {"light", values.at("light")}}};
			for (std::string word; words >> word;) {
				if (const auto equals = word.find('='); equals != std::string::npos)
					creature.colours[word.substr(0, equals)] = word.substr(equals + 1);
				else
					creature.marks.insert(word);
			}
			read.push_back({ToInt(id), number, body, element, std::move(creature)});
		} catch (const std::exception& error) {
			fail(number, error);
		}
	}

	// From behind: the next line of the same body is what a monster becomes, and that is never smaller.
	std::vector<MonsterDrawing> monsters(read.size());
	// The next monster has to be finished first, as its size limits this one. If the last of three
	// comes out at 0.9, the middle one gets 0.9 at most, and the first no more than the middle
	// one. Monsters that grow into each other must stand on neighbouring lines, the youngest
	// first.
	for (std::size_t i = read.size(); i-- > 0;) {
		const MonsterLine& line = read[i];
		const bool grows =
			i + 1 < read.size() && read[i + 1].body == line.body && read[i + 1].element == line.element;
		const double most = grows ? monsters[i + 1].creature.size : 1;
		try {
			monsters[i] = {line.id, line.element,
				DrawCreature(folders.drawings / "bodies", line.body, line.creature, most)};
		} catch (const std::exception& error) {
			fail(line.number, error);
		}
	}
	return monsters;
}

void WriteMonsters(const Folders& folders) {
	constexpr int zoom = 2;
	const auto monsters = ReadMonsters(folders);
	std::vector<Drawing> bodies, plates;
	std::map<std::string, std::size_t> plateOf;
	const auto plate = ReadText(folders.drawings / "templates/portrait.svg");
	for (const auto& monster : monsters) {
		bodies.push_back({.name = fmt::format("monster_{}", monster.id), .svg = monster.creature.svg});
		// One plate is enough for an element. try_emplace says whether it is new, and its index is
		// the size of plates before the plate is added.
		if (plateOf.try_emplace(monster.element, plates.size()).second)
			plates.push_back(
				{.name = monster.element, .svg = Fill(plate, ElementValues(folders, monster.element))});
	}
	DrawAll(folders, plates, zoom);
	DrawAll(folders, bodies, zoom);

	std::map<int, std::vector<Drawing>> portraits;
	for (std::size_t i = 0; i < monsters.size(); ++i) {
		const auto& [id, element, creature] = monsters[i];
		const Square part{creature.head.x * zoom, creature.head.y * zoom, creature.head.side * zoom};
		// Monsters 1 to 100 go into atlas 0, 101 to 200 into 1, and all from 601 on into 6.
		portraits[id >= 5000 ? 6 : std::min((id - 1) / 100, 6)].push_back({.name = bodies[i].name,
			.image = Portrait(plates[plateOf[element]].image, bodies[i].image, part)});
		fs::create_directories(folders.to / "pictures");
		const auto picture = folders.to / "pictures" / (bodies[i].name + ".png");
		// DrawAll has left the body under this very name, so the finished file is copied and not
		// encoded again.
		fs::copy_file(Drawn(folders, bodies[i], zoom), picture, fs::copy_options::overwrite_existing);
	}
	for (auto& [number, drawings] : portraits) {
		// The default settings bring a zoom of 2, which goes into the list. It must stay equal to
		// the zoom the plates were drawn with above.
		PackAtlas(folders, fmt::format("monsters/{}", number), std::move(drawings), {});
	}
}

int main(int count, char** arguments) {
	try {
		const std::vector<std::string> words(arguments + 1, arguments + count);
		if (words.size() != 7) Fail("usage: atlas NAME --drawings FOLDER --to FOLDER --drawn FOLDER");
		// Folders are taken by their position; the words between them aren't looked at, so their
		// order is fixed.
		const Folders folders{words[2], words[4], words[6]};
		// Asked before ReadDrawings, because monsters.txt has lines of another form.
		if (words[0] == "monsters") {
			WriteMonsters(folders);
			return 0;
		}
		Settings settings;
		auto drawings = ReadDrawings(folders, words[0], settings);
		if (words[0] == "pictures")
			WritePictures(folders, std::move(drawings), settings.zoom);
		else
			WriteAtlas(folders, words[0], std::move(drawings), settings);
	} catch (const std::exception& error) {
		std::cerr << "atlas: " << error.what() << '\n';
		return 1;
	}
}
