#pragma once

#include <algorithm>
#include <span>
#include <vector>

// Keeps two values beside a thing for as long as a battle lasts. Whatever is entered twice keeps its first
// values.
template <class Thing> class BattleEntryRegistry {
public:
	struct Entry {
		const Thing* thing;
		int first, second;
	};

	void Register(const Thing& thing, int first, int second) {
		if (std::ranges::find(entries, &thing, &Entry::thing) == entries.end())
			entries.push_back({&thing, first, second});
	}
	void Clear() { entries.clear(); }
	std::span<const Entry> All() const { return entries; }

private:
	std::vector<Entry> entries;
};
