#pragma once

#include "engine/maths.h"
#include "platform/image.h"

#include <bitset>
#include <future>
#include <memory>
#include <vector>

// Pictures are drawn with this many pixels to one of the design.
inline constexpr float drawnZoom = 2;

// A picture that can be drawn. Colours are multiplied by alpha, rows start at the bottom. It goes to the
// graphics card when it is first drawn, so it can be made without one.
class Texture {
public:
	Texture(int width, int height); // clear
	explicit Texture(Image);
	// Unpacked beside the game, so that it may be seen a moment late.
	Texture(ImageSize, Bytes png);
	~Texture();
	Texture(const Texture&) = delete;
	Texture& operator=(const Texture&) = delete;

	int Width() const { return width; }
	int Height() const { return height; }
	bool IsReady();
	const std::vector<std::uint8_t>& Pixels(); // waits for them; they stay until it is drawn
	// Whether there is anything to see in these shares of it; roughly, but true if in doubt.
	bool IsVisible(const Rect& area);

	// Writes white of the given opacity, rows from the top; the place counts from the lower left corner.
	void WriteOpacity(int x, int y, int columns, int rows, const std::uint8_t* opacity, int pitch);
	// Rows of an opaque picture of this size, which both count from the top; blue lies in the lowest byte.
	void WriteRows(int top, int bottom, const std::uint32_t* picture);

private:
	friend class Graphics;
	void Pack(); // frees what can be unpacked again
	void FindVisible();
	void SetDirty(int first, int end);

	int width, height;
	std::shared_ptr<const Bytes> png; // null: it was made from pixels
	std::vector<std::uint8_t> pixels;
	std::future<std::vector<std::uint8_t>> unpacking; // invalid once it is ready
	static constexpr int parts = 32;                  // in a row
	std::bitset<parts * parts> visible;               // of what was packed again
	bool smooth = false; // shrinks well: glyphs don't need it, they are made in the size they are shown
	int firstDirty = 0, endDirty = 0; // rows that the graphics card hasn't got yet
	unsigned handle = 0, context = 0;
	bool repeats = false;
};
