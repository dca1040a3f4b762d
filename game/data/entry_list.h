#pragma once

#include "game/data/fields.h"

#include <array>
#include <string>
#include <string_view>
#include <vector>

// Ids with three switches each, as one text: "3|1|0|1,12|0|1|0".
struct SwitchedEntry {
	int id = 0;
	std::array<bool, 3> switches{false, true, true};

	bool operator==(const SwitchedEntry&) const = default;
};

std::string WriteEntries(const std::vector<SwitchedEntry>&);
// Throws std::invalid_argument for anything else.
std::vector<SwitchedEntry> ReadEntries(std::string_view text);
