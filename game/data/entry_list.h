#pragma once

#include "game/data/fields.h"

#include <array>
#include <string>
#include <string_view>
#include <vector>

// What an entry sets: a type, which chooses one of several things to show, and numbered settings. There are
// two kinds.
struct EntryListAssetA {
	int type = 0;
	std::array<int, 2> further{};
	std::array<bool, 12> settings{};

	int SelectedSlot() const;
	bool IsZero() const { return further[0] == 0; }
	void ApplyTypeDefaults(); // an unknown type changes nothing
};
struct EntryListAssetB {
	int type = 1, second = 1;
	std::array<bool, 12> settings{};

	int SelectedSlot() const;
};

// Ids with three switches each, as one text: "3|1|0|1,12|0|1|0".
struct SwitchedEntry {
	int id = 0;
	std::array<bool, 3> switches{false, true, true};

	EntryListAssetA& ApplyTo(EntryListAssetA&) const;
	EntryListAssetB& ApplyTo(EntryListAssetB&) const;

	bool operator==(const SwitchedEntry&) const = default;
};

std::string WriteEntries(const std::vector<SwitchedEntry>&);
// Throws std::invalid_argument for anything else.
std::vector<SwitchedEntry> ReadEntries(std::string_view text);
