#pragma once

#include "platform/log.h"

#include <memory>
#include <string>
#include <utility>
#include <vector>

class Battle;

// What one id gives to its kind, in the order in which the kind reads it.
using Numbers = std::vector<float>;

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
		// A kind that has no effect yet.
		Kind(const char* name, std::vector<RuleRow> rows) : name(name), rows(std::move(rows)) {}

		Maker make = nullptr;
		const char* name = "";
		std::vector<RuleRow> rows;
	};

	RuleTable(Maker withoutEffect, std::vector<Kind> allKinds)
		: withoutEffect(withoutEffect), kinds(std::move(allKinds)) {
		for (const Kind& kind : kinds)
			for (const RuleRow& row : kind.rows)
				for (int id = row.ids.first; id <= row.ids.last; ++id) {
					if (id >= int(entries.size())) entries.resize(id + 1);
					entries[id] = {&kind, &row};
				}
	}

	// None for an id that stands for nothing.
	std::shared_ptr<Rule> Make(Battle& battle, int id) const {
		if (id < 0 || id >= int(entries.size()) || !entries[id].kind) return nullptr;

		const auto& [kind, row] = entries[id];
		if (kind->make) return kind->make(battle, row->numbers);
		LogOnce(std::string(kind->name) + " has no effect yet");
		return withoutEffect(battle, row->numbers);
	}

private:
	struct Entry {
		const Kind* kind = nullptr;
		const RuleRow* row = nullptr;
	};
	Maker withoutEffect;
	std::vector<Kind> kinds;
	std::vector<Entry> entries;
};
