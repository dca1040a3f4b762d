#pragma once

#include "engine/maths.h"
#include "engine/texture.h"
#include "platform/basics.h"
#include "platform/text.h"

#include <map>
#include <memory>
#include <vector>

// A typeface with others for characters that it lacks, such as those in the names of friends abroad. What
// none has is a box.
class Font {
public:
	Font(); // draws nothing
	~Font();
	// None if the first file is no font.
	static std::shared_ptr<Font> Decode(Bytes file, std::vector<Bytes> others = {});

	// The step to the next character at size 1.
	float Advance(char32_t) const;

	struct Glyph {
		Vec2 corner{}, size{}; // lower left from the pen, in pixels
		Rect uv;
	};
	// The character at this height in pixels. It is drawn into Page() if it isn't there yet.
	Glyph Draw(char32_t, float pixels);
	// A full page is followed by an empty one; what was drawn on the old one stays valid while that is held.
	const std::shared_ptr<Texture>& Page() const { return page; }

private:
	struct Face;
	struct Step {
		float width, shift; // to the next character, and of this one, at size 1
	};
	const Face* FaceOf(char32_t) const;
	Step StepOf(char32_t) const;
	Glyph DrawNew(char32_t, int size);
	bool FindRoom(int width, int height);

	std::vector<std::unique_ptr<Face>> faces;
	mutable std::map<char32_t, Step> steps;
	std::map<std::pair<char32_t, int>, Glyph> glyphs;
	std::shared_ptr<Texture> page;
	int x = 0, y = 0, rowHeight = 0;
};

float Advance(const Font&, int fontSize, char32_t);
