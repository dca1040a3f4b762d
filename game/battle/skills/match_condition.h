/*
 * Tracks which elements were cleared and compares their number with a target. Count marks an
 * element, so a second group of it adds nothing; Reset starts afresh.
 */
#pragma once

#include "game/battle/rules/element.h"
#include "game/battle/rules/skill_events.h"
#include "game/battle/rules/snapshot.h"

#include <algorithm>
#include <array>

// Whether gems of so many different elements were cleared in this turn, or of more.
class DistinctElementMatchCondition {
public:
	DistinctElementMatchCondition(int targetCount, bool heartsCount, bool atLeast)
		: targetCount(targetCount), heartsCount(heartsCount), atLeast(atLeast) {}

	void Count(const GemsCleared& group) {
		if (group.element != Element::heal || heartsCount) seen[group.element] = true;
	}
	void Reset() { seen.fill(false); }
	bool IsMet() const {
		const auto count = std::ranges::count(seen, true);
		// With a target of 3, four elements meet the condition only if atLeast is set.
		return atLeast ? count >= targetCount : count == targetCount;
	}

	void Save(WordWriter& words) const {
		// Load reads the words in this same order, one for each element.
		for (const bool element : seen) words.Add(element);
	}
	void Load(WordReader& words) {
		for (bool& element : seen) element = words.Next();
	}

private:
	int targetCount;
	bool heartsCount, atLeast;
	std::array<bool, Element::count> seen{};
};
