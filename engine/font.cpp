/*
 * Draws characters of scalable typefaces into a square texture and remembers where each one lies.
 * Decode collects the faces, FaceOf picks one for a character, StepOf measures it at size 1, and
 * Draw looks the glyph up or has DrawNew render it. The page fills in rows from x, y and
 * rowHeight, which FindRoom moves on. A full page is replaced and its glyphs are forgotten, so
 * callers should take Page() after Draw, together with the glyph.
 */
#include "engine/font.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>
#include <cmath>

namespace {

constexpr int pageSize = 1024;
constexpr int gap = 1;
constexpr float smallestGlyph = 4, largestGlyph = 256;
constexpr int sizesPerPixel = 2;

FT_Library Library() {
	static const FT_Library library = [] {
		FT_Library made = nullptr;
		FT_Init_FreeType(&made);
		return made;
	}();
	return library;
}

} // namespace

// FreeType reads from the given memory as long as the face lives, so the bytes are kept beside it
// and outlast it.
struct Font::Face {
	Bytes file;
	FT_Face face = nullptr;

	explicit Face(Bytes bytes) : file(std::move(bytes)) {
		FT_New_Memory_Face(
			Library(), reinterpret_cast<const FT_Byte*>(file.data()), FT_Long(file.size()), 0, &face);
	}
	~Face() {
		if (face) FT_Done_Face(face);
	}
};

Font::Font() : page(std::make_shared<Texture>(pageSize, pageSize)) {}
Font::~Font() = default;

std::shared_ptr<Font> Font::Decode(Bytes file, std::vector<Bytes> others) {
	std::shared_ptr<Font> font(new Font);
	const auto add = [&](Bytes bytes) {
		auto face = std::make_unique<Face>(std::move(bytes));
		if (!face->face || !FT_IS_SCALABLE(face->face)) return false;
		font->faces.push_back(std::move(face));
		return true;
	};
	if (!add(std::move(file))) return nullptr;
	// Further files that are no scalable fonts are left out without failing the whole.
	for (Bytes& other : others) add(std::move(other));
	return font;
}

const Font::Face* Font::FaceOf(char32_t character) const {
	for (const auto& face : faces) {
		if (FT_Get_Char_Index(face->face, character) != 0) return face.get();
	}
	// No face has the character, so the last one supplies its box.
	return faces.empty() ? nullptr : faces.back().get();
}

// The typeface leaves twice as much room around a 4 as between others, so all figures get the same.
Font::Step Font::StepOf(char32_t character) const {
	constexpr float besideFigure = 0.05f;
	const auto known = steps.find(character);
	if (known != steps.end()) return known->second;

	Step step{};
	const auto from = FaceOf(character);
	if (from && FT_Load_Char(from->face, character, FT_LOAD_NO_SCALE) == 0) {
		const FT_Glyph_Metrics& metrics = from->face->glyph->metrics;
		const float unit = 1.0f / from->face->units_per_EM;
		step.width = metrics.horiAdvance * unit;
		// A figure gets the width of its ink plus 0.05 on either side, and the shift cancels its
		// own bearing. With 1000 units, ink 500 wide and a bearing of 80, the width is 0.6 and the
		// shift -0.03.
		if (character >= U'0' && character <= U'9')
			step = {metrics.width * unit + 2 * besideFigure, besideFigure - metrics.horiBearingX * unit};
	}
	return steps[character] = step;
}

float Font::Advance(char32_t character) const { return StepOf(character).width; }

bool Font::FindRoom(int width, int height) {
	// This may start a new row even when it then finds no room; DrawNew resets the place in that
	// case.
	if (x + width + gap > pageSize) {
		x = 0;
		y += rowHeight + gap;
		rowHeight = 0;
	}
	return y + height + gap <= pageSize;
}

Font::Glyph Font::Draw(char32_t character, float pixels) {
	const int size = int(std::lround(std::clamp(pixels, smallestGlyph, largestGlyph) * sizesPerPixel));
	const auto known = glyphs.find({character, size});
	Glyph glyph = known != glyphs.end() ? known->second : DrawNew(character, size);
	const float scale = pixels * sizesPerPixel / size;
	glyph.corner *= scale;
	glyph.size *= scale;
	return glyph;
}

Font::Glyph Font::DrawNew(char32_t character, int size) {
	const auto from = FaceOf(character);
	if (!from) return {};
	const auto face = from->face;
	const float shift = StepOf(character).shift * size / sizesPerPixel; // loads into the face, too
	// FreeType counts in 64ths of a point, and at 72 dots per inch a point is a pixel: size 25
	// gives 800, or 12.5 pixels.
	FT_Set_Char_Size(face, 0, size * 64 / sizesPerPixel, 72, 72);
	Glyph glyph;
	if (FT_Load_Char(face, character, FT_LOAD_RENDER | FT_LOAD_NO_HINTING) == 0 &&
		face->glyph->bitmap.width) {
		const auto& bitmap = face->glyph->bitmap;
		const int width = int(bitmap.width), height = int(bitmap.rows);
		if (!FindRoom(width, height)) {
			// A new texture rather than a wiped one, since holders of the old page still draw from
			// it.
			page = std::make_shared<Texture>(pageSize, pageSize);
			glyphs.clear();
			x = y = rowHeight = 0;
		}
		page->WriteOpacity(x, y, width, height, bitmap.buffer, bitmap.pitch);
		glyph.corner = {face->glyph->bitmap_left + shift, face->glyph->bitmap_top - height};
		glyph.size = {width, height};
		constexpr float unit = 1.0f / pageSize;
		glyph.uv = {x * unit, y * unit, width * unit, height * unit};
		x += width + gap;
		rowHeight = std::max(rowHeight, height);
	}
	// Characters without ink, such as a space, are remembered as empty glyphs.
	return glyphs[{character, size}] = glyph;
}

float Advance(const Font& font, int fontSize, char32_t character) {
	return font.Advance(character) * fontSize;
}
