#pragma once

#include "engine/render.h"
#include "game/battle/rules/element.h"

// A number in picture digits, which an element colours. It may hold +, - and x too, and commas if it is
// white; other characters are gaps.
class Digits : public Sprite {
public:
	static constexpr float height = 44; // of a digit at scale 1

	float maxWidth = 0; // above 0: a longer number shrinks to it

	void Write(std::string_view);
	void Write(int number) { Write(std::to_string(number)); }
	void SetElement(int);             // 0 is white, 6 the pink of healing
	void SetSheet(const char* atlas); // "battle/large_digits" stays sharp, but has only numbers of 0 and 4
	const std::string& Text() const { return text; }

	Vec2 Size() const override { return Vec2(width, natural.y) * FittedScale(); }
	void Paint(Painter&) const override;

private:
	struct Glyph {
		float left;
		Rect uv;
	};
	void Rebuild();
	Vec2 FittedScale() const;

	std::string text;
	int element = Element::none;
	std::vector<Glyph> glyphs;
	float width = 0;
};

// As high as an area, and no wider; the anchor tells where in it they stand. Areas as in AddPart.
Digits& AddDigits(GameObject& parent, const Rect& area, float z, Anchor, int element = Element::none);
// `size` is the height of a digit.
Digits& AddDigits(GameObject& parent, float x, float y, float z, float size, int element = Element::none);
