/*
 * Tells which element beats which from two tables indexed by element, and scales a value by the
 * outcome.
 */
#include "game/battle/rules/element.h"

namespace Element {

const std::array<Colour, count> colours{{
	{1, 1, 1, 1},
	{64 / 255.f, 1, 1, 1},
	{1, 64 / 255.f, 64 / 255.f, 1},
	{64 / 255.f, 1, 62 / 255.f, 1},
	{1, 1, 64 / 255.f, 1},
	{1, 64 / 255.f, 1, 1},
	{1, 147 / 255.f, 191 / 255.f, 1},
}};

namespace {

constexpr std::array<int, count> beaten{0, 2, 3, 1, 5, 4, 6};
constexpr std::array<int, count> beating{0, 3, 1, 2, 5, 4, 6};

int Find(const std::array<int, count>& table, int element) {
	return element < 0 || element >= count ? none : table[element];
}

} // namespace

int GetBeatenElement(int element) { return Find(beaten, element); }

int GetBeatingElement(int element) { return Find(beating, element); }

bool IsAdvantage(int attacker, int defender) {
	// The tables map none and heal to themselves, so both are ruled out here; otherwise heal would
	// beat heal.
	return attacker != none && attacker != heal && GetBeatenElement(attacker) == defender && defender != none;
}

bool IsDisadvantage(int attacker, int defender) { return IsAdvantage(defender, attacker); }

float ApplyAdvantage(float value, int attacker, int defender) {
	// Elements 4 and 5 beat each other, so both tests hold for 4 against 5. Asking for the
	// advantage first turns 100 into 150 there, not into 50.
	if (IsAdvantage(attacker, defender)) return static_cast<float>(value * 1.5);
	if (IsDisadvantage(attacker, defender)) return static_cast<float>(value / 2.0);
	return value;
}

} // namespace Element
