/*
 * Works out which slot an entry selects, applies a switched entry to either kind of asset, and
 * turns lists of switched entries into text and back. The tables are indexed by type, so the order
 * of their items matters. ApplyTo puts the id into type, which SelectedSlot and ApplyTypeDefaults
 * then look up.
 */
#include "game/data/entry_list.h"

#include "platform/text.h"

#include <fmt/format.h>

#include <stdexcept>

// Any id can end up as a type, so one outside the table gets the other slot instead of reading
// past the end.
template <std::size_t Count> static int SlotOf(const std::array<int, Count>& slots, int type, int other) {
	return type >= 0 && type < int(Count) ? slots[type] : other;
}

int EntryListAssetA::SelectedSlot() const {
	static constexpr std::array slots{1, 0, 3, 7, 4, 5, 2, 6};
	return SlotOf(slots, type, 1);
}

int EntryListAssetB::SelectedSlot() const {
	static constexpr std::array slots{0, 0, 1, 2, 3, 4, 5, 6, 0, 8};
	return SlotOf(slots, type, 0);
}

void EntryListAssetA::ApplyTypeDefaults() {
	static const std::vector<std::vector<int>> on{{7}, {7}, {7, 3}, {7}, {7, 3, 6}, {7, 5, 6}, {7}, {6}};
	if (type < 0 || type >= int(on.size())) return;
	// Setting 8, which ApplyTo takes from a switch, is left alone, and 11 is cleared for type 7
	// alone. Type 4 ends with 3, 6 and 7 on.
	for (const int setting : {0, 1, 2, 3, 4, 5, 6, 7, 9, 10}) settings[setting] = false;
	for (const int setting : on[type]) settings[setting] = true;
	if (type == 7) settings[11] = false;
}

EntryListAssetA& SwitchedEntry::ApplyTo(EntryListAssetA& target) const {
	target.type = id;
	// From here on IsZero is true for the target.
	target.further = {};
	target.settings[8] = switches[0];
	for (const int setting : {0, 1, 2}) target.settings[setting] = false;
	return target;
}

EntryListAssetB& SwitchedEntry::ApplyTo(EntryListAssetB& target) const {
	target.type = id;
	target.second = 2;
	for (const int setting : {2, 3}) target.settings[setting] = true;
	for (const int setting : {0, 1}) target.settings[setting] = switches[0];
	for (const int setting : {4, 5, 9, 11}) target.settings[setting] = false;
	return target;
}

std::string WriteEntries(const std::vector<SwitchedEntry>& entries) {
	std::string text;
	for (const auto& [id, switches] : entries) {
		text += fmt::format(
			"{}{}|{:d}|{:d}|{:d}", text.empty() ? "" : ",", id, switches[0], switches[1], switches[2]);
	}
	return text;
}

std::vector<SwitchedEntry> ReadEntries(std::string_view text) {
	std::vector<SwitchedEntry> entries;
	if (text.empty()) return entries;
	for (const auto& record : Split(text, ',')) {
		const auto fields = Split(record, '|');
		SwitchedEntry entry;
		if (fields.size() != 4 || !ParseNumber(fields[0], entry.id))
			throw std::invalid_argument("no entry: " + std::string(record));
		// Whatever isn't "1" counts as off, so a record is refused for its id or its number of
		// fields, not for a switch.
		for (std::size_t i = 0; i < entry.switches.size(); ++i) entry.switches[i] = fields[i + 1] == "1";
		entries.push_back(entry);
	}
	return entries;
}
