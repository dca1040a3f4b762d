#pragma once

#include "game/battle/rules/rule_text.h"

#include <algorithm>
#include <limits>
#include <memory>
#include <utility>
#include <vector>

class Battle;

// What one id gives to its kind, in the order in which the kind reads it. Asking for more than the row has
// throws.
class Numbers : public std::vector<float> {
public:
	using vector::vector;
	float operator[](std::size_t i) const { return at(i); }
};

struct RuleRow {
	struct Ids {
		Ids(int id) : first(id), last(id) {}
		Ids(int first, int last) : first(first), last(last) {}
		int first, last;
	} ids;
	Numbers numbers = {};
};

// Tells which kind of skill or attribute an id stands for, and with which numbers.
template <class Rule> class RuleTable {
public:
	using Maker = std::shared_ptr<Rule> (*)(Battle&, const Numbers&);

	struct Kind {
		Kind(Maker make, std::vector<RuleRow> rows) : make(make), rows(std::move(rows)) {}
		Kind(Maker make, const char* text, std::vector<RuleRow> rows)
			: make(make), text(text), rows(std::move(rows)) {}

		Maker make;
		const char* text = ""; // names the sentence that tells players about it
		std::vector<RuleRow> rows;
	};

	RuleTable(std::initializer_list<Kind> kinds) {
		for (const Kind& kind : kinds)
			for (const RuleRow& row : kind.rows)
				for (int id = row.ids.first; id <= row.ids.last; ++id) {
					if (id >= int(entries.size())) entries.resize(id + 1);
					entries[id] = {kind.make, kind.text, row.numbers};
				}
	}

	bool Has(int id) const { return id >= 0 && id < int(entries.size()) && entries[id].make; }
	// None for an id that stands for nothing.
	std::shared_ptr<Rule> Make(Battle& battle, int id) const {
		return Has(id) ? entries[id].make(battle, entries[id].numbers) : nullptr;
	}
	RuleText Describe(int id) const { return {entries.at(id).text, entries.at(id).numbers}; }
	// One after the last id that stands for something, of those below a limit.
	int End(int limit = std::numeric_limits<int>::max()) const {
		int end = std::min(limit, int(entries.size()));
		while (end > 0 && !entries[end - 1].make) --end;
		return end;
	}

private:
	struct Entry {
		Maker make = nullptr;
		const char* text = "";
		Numbers numbers = {};
	};
	std::vector<Entry> entries;
};
