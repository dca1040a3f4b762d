#pragma once

#include "engine/maths.h"

#include <array>

// The elements of gems, members and enemies. 1, 2 and 3 beat one another in a circle, 4 and 5 beat each
// other; none and heal stay outside. They are plain numbers, because they index tables everywhere.
namespace Element {

inline constexpr int none = 0;
inline constexpr int heal = 6;
inline constexpr int count = 7;

extern const std::array<Colour, count> colours;

bool IsAdvantage(int attacker, int defender);
bool IsDisadvantage(int attacker, int defender);
// 0 for a number that is no element.
int GetBeatenElement(int element);
int GetBeatingElement(int element);
// Half as much again against a weaker element, half against a stronger one.
float ApplyAdvantage(float value, int attacker, int defender);

} // namespace Element
