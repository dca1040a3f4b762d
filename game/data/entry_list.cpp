#include "game/data/entry_list.h"

#include "platform/text.h"

#include <fmt/format.h>

#include <stdexcept>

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
		for (std::size_t i = 0; i < entry.switches.size(); ++i) entry.switches[i] = fields[i + 1] == "1";
		entries.push_back(entry);
	}
	return entries;
}
