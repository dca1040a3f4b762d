#pragma once

#include "engine/render.h"

// The one set of colours and sizes that every screen, widget and dialog shares.
namespace Look {

// Red, green and blue as a picture's colours are written.
constexpr Colour Rgb(unsigned hex, float alpha = 1) {
	return {float(hex >> 16 & 255) / 255, float(hex >> 8 & 255) / 255, float(hex & 255) / 255, alpha};
}

inline constexpr Colour text{0.96f, 0.95f, 1.0f, 1};
inline constexpr Colour quiet{0.70f, 0.68f, 0.82f, 1};
inline constexpr Colour accent{1.0f, 0.792f, 0.165f, 1};
inline constexpr Colour onAccent{0.114f, 0.106f, 0.227f, 1};
inline constexpr Colour good{0.36f, 0.90f, 0.42f, 1};
inline constexpr Colour warning{1.0f, 0.42f, 0.36f, 1};
inline constexpr Colour ground{0.200f, 0.184f, 0.345f, 1}, groundLow{0.098f, 0.090f, 0.188f, 1};

inline constexpr int title = 34, body = 26, small = 20;

inline constexpr float slideSeconds = 0.2f; // of everything that comes and goes

// Atlases of the interface.
inline constexpr const char *common = "ui/common", *menu = "ui/menu", *kinds = "ui/kinds", *shapes = "fx";

} // namespace Look
