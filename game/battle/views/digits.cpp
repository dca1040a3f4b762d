/*
 * Draws short texts from an atlas that has a picture for each pair of element and character. A
 * change of text, element or sheet rebuilds the list of glyphs with their unscaled offsets; Paint
 * then only scales and places them. AddDigits makes such a part, sized by its height.
 */
#include "game/battle/views/digits.h"

#include "engine/atlas.h"
#include "engine/engine.h"
#include "engine/font.h"
#include "engine/painter.h"
#include "game/ui/placing.h"

#include <fmt/format.h>

constexpr int drawnSize = 50; // of the main font in the pictures, which are wider than the step to the next
constexpr float gap = 1.5f;   // keeps a digit's outline off its neighbour

void Digits::Write(std::string_view value) {
	if (value == text) return;
	text = value;
	Rebuild();
}

void Digits::SetElement(int value) {
	if (value == element) return;
	element = value;
	Rebuild();
}

void Digits::SetSheet(const char* path) {
	Show(Engine::Get().resources.Load<Atlas>(path), "0_0");
	Rebuild();
}

void Digits::Rebuild() {
	// SetSheet calls back here once the atlas is there, so the default sheet is loaded at the
	// first need.
	if (!atlas) return SetSheet("battle/digits");
	const auto font = Resources::MainFont();
	glyphs.clear();
	width = 0;
	for (const char character : text) {
		const float step = Advance(*font, drawnSize, char32_t(character)) + gap;
		const auto cell = atlas->Find(fmt::format("{}_{}", element, character));
		// The picture is centred on its step: 40 wide on a step of 30, it starts 5 further left. A
		// character without a picture still takes its step and leaves a gap.
		if (cell) glyphs.push_back({width + (step - natural.x) / 2, cell->uv});
		width += step;
	}
}

// Both axes shrink alike, so digits keep their shape: 200 wide at scale 0.5 takes 100, and a limit
// of 80 makes the scale 0.4.
Vec2 Digits::FittedScale() const {
	const float wide = width * scale.x;
	return maxWidth > 0 && wide > maxWidth ? scale * maxWidth / wide : scale;
}

void Digits::Paint(Painter& painter) const {
	const Vec2 fitted = FittedScale(), corner = CornerFor(anchor, Size());
	for (const Glyph& glyph : glyphs) {
		const Vec2 low = corner + Vec2(glyph.left, 0) * fitted;
		painter.DrawQuad(*SharedMaterial(), texture, low, low + natural * fitted, glyph.uv, colour);
	}
}

Digits& AddDigits(GameObject& parent, const Rect& area, float z, Anchor anchor, int element) {
	const Vec2 place = PointIn(area, anchor);
	Digits& digits = AddDigits(parent, place.x, place.y, z, area.height, element);
	digits.anchor = anchor;
	digits.maxWidth = area.width;
	return digits;
}

Digits& AddDigits(GameObject& parent, float x, float y, float z, float size, int element) {
	auto& digits = AddPart(parent, "digits", x, y, z).Add<Digits>();
	digits.scale = Vec2(size / Digits::height);
	digits.SetElement(element);
	return digits;
}
