#pragma once

#include "game/ui/look.h"

#include <array>

// Colours that mean the same everywhere in a battle. Those of the elements are in `Element::colours`.
namespace BattlePalette {

using Look::Rgb;

// Pure ones: red, green, blue, yellow, cyan, magenta, black, white, grey.
inline constexpr std::array<Colour, 9> basicColours{{{1, 0, 0, 1}, {0, 1, 0, 1}, {0, 0, 1, 1}, Rgb(0xffeb04),
	{0, 1, 1, 1}, {1, 0, 1, 1}, {0, 0, 0, 1}, {1, 1, 1, 1}, {0.5f, 0.5f, 0.5f, 1}}};
inline constexpr Colour pinkColour = Rgb(0xffb3e5), orangeColour = Rgb(0xff5a00), clearWhite{1, 1, 1, 0};

// How near the end of a time is.
inline constexpr Colour calm{0.36f, 0.95f, 0.5f, 1}, soon{1, 0.82f, 0.25f, 1}, late{1, 0.33f, 0.28f, 1};

// Below what must be read, and under those who stand in the light.
constexpr Colour Shade(float alpha) { return {0.06f, 0.05f, 0.14f, alpha}; }

} // namespace BattlePalette
