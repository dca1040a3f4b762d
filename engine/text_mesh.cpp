/*
 * Draws text as one quad for each letter that has a shape. LayOut walks the text once, takes out
 * the tags and notes each letter's place, line and colour. LocalBounds and Paint both go through
 * it, so the box fits what is drawn. Paint then sets the lines by the anchor and asks the font for
 * glyphs in the size they have on the screen.
 */
#include "engine/font.h"
#include "engine/painter.h"
#include "engine/render.h"
#include "engine/resources.h"

#include <algorithm>
#include <charconv>

// Where letters stand in a line of height 1: capitals in its middle.
constexpr float baseline = 0.18f;

// "rrggbb" or "rrggbbaa"; what is faint stays faint.
static Colour ReadColour(std::string digits, Colour otherwise) {
	if (digits.size() == 6) digits += "ff";
	const char* end = digits.data() + digits.size();
	std::uint32_t value = 0;
	// All eight digits must be read, or the other colour stands. "ff8000" becomes ff8000ff, and if
	// the other's alpha is 0.5, so is the result's.
	if (digits.size() != 8 || std::from_chars(digits.data(), end, value, 16).ptr != end) return otherwise;
	const Colour colour = Colour(value >> 24, value >> 16 & 255, value >> 8 & 255, value & 255) / 255.0f;
	return colour * Colour(1, 1, 1, otherwise.a);
}

std::shared_ptr<Font> TextMesh::UsedFont() const { return font ? font : Resources::MainFont(); }

TextMesh::Layout TextMesh::LayOut(const Font& face) const {
	const float height = fontSize * characterSize / 10;
	Layout layout;
	layout.widths.push_back(0);
	Colour current = colour;
	const auto characters = ToUtf32(text);
	for (std::size_t i = 0; i < characters.size(); ++i) {
		const char32_t character = characters[i];
		if (character == U'<') {
			// Without a closing '>' the rest of the text is swallowed. Unknown tags vanish too,
			// and colours don't nest: "/color" goes back to the mesh's own.
			const auto end = std::min(characters.find(U'>', i), characters.size());
			const auto tag = std::u32string_view(characters).substr(i + 1, end - i - 1);
			if (tag.starts_with(U"color=#"))
				current = ReadColour(ToUtf8(tag.substr(7)), colour);
			else if (tag == U"/color")
				current = colour;
			i = end;
		} else if (character == U'\n') {
			layout.widths.push_back(0);
		} else if (character >= U' ') {
			float& width = layout.widths.back();
			layout.letters.push_back({character, width, int(layout.widths.size()) - 1, current});
			width += face.Advance(character) * height;
		}
	}
	const int lines = int(layout.widths.size());
	// Three lines of height 0.5 with a spacing of 1.2 are 0.5 * (1 + 2 * 1.2) = 1.7 high.
	layout.size = {std::ranges::max(layout.widths), height * (1 + (lines - 1) * lineSpacing)};
	if (layout.letters.empty()) layout.size = {0, 0};
	return layout;
}

Bounds TextMesh::LocalBounds() const {
	const Vec2 size = LayOut(*UsedFont()).size;
	return {{CornerFor(anchor, size) + size / 2.0f, 0}, {size, 0}};
}

void TextMesh::Paint(Painter& painter) const {
	const auto face = UsedFont();
	const Layout layout = LayOut(*face);
	if (layout.letters.empty()) return;

	const float height = fontSize * characterSize / 10;
	const float pixels = height * painter.PixelsPerUnit();
	if (pixels < 1) return;
	const Vec2 corner = CornerFor(anchor, layout.size);
	const auto material = SharedMaterial();
	const auto start = [&](int line) {
		// The anchor's remainder is 0, 1 or 2: with 4 to spare, a line moves right by 0, 2 or 4.
		const float spare = layout.size.x - layout.widths[line];
		const float below = layout.size.y - height * (1 + line * lineSpacing);
		return corner + Vec2(spare * (int(anchor) % 3) / 2, below + baseline * height);
	};
	// One shift, taken from the first line, serves all, so the lines keep their distances.
	const Vec2 snap = painter.ToWholePixels(start(0));
	const float unit = height / pixels;
	for (const Letter& letter : layout.letters) {
		const Font::Glyph glyph = face->Draw(letter.character, pixels);
		if (glyph.size.x == 0) continue;
		const Vec2 low = start(letter.line) + snap + Vec2(letter.x, 0) + glyph.corner * unit;
		painter.DrawQuad(*material, face->Page(), low, low + glyph.size * unit, glyph.uv, letter.colour);
	}
}
