#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <vector>

// In pixels of the window, from its lower left corner.
struct PixelBox {
	int left = 0, bottom = 0, right = 0, top = 0;

	bool IsEmpty() const { return right <= left || top <= bottom; }
	long Area() const { return IsEmpty() ? 0 : long(right - left) * (top - bottom); }
	PixelBox Within(const PixelBox& other) const {
		return {std::max(left, other.left), std::max(bottom, other.bottom), std::min(right, other.right),
			std::min(top, other.top)};
	}
	PixelBox With(const PixelBox& other) const {
		return {std::min(left, other.left), std::min(bottom, other.bottom), std::max(right, other.right),
			std::max(top, other.top)};
	}
	bool operator==(const PixelBox&) const = default;
};

// One thing in a picture.
struct DrawnPiece {
	std::uint64_t look = 0; // a digest of all that makes it look as it does
	PixelBox box;           // where it may be seen
	bool isRepainted = false;
};

// A few boxes that hold all in which two pictures differ. Each is a list of what was drawn, in order.
std::vector<PixelBox> Changes(std::span<const DrawnPiece> before, std::span<const DrawnPiece> now);
