#pragma once

#include "game/battle/rules/snapshot.h"
#include "platform/log.h"

// What can't be read back is left out; the battle goes on without it.
template <class Restore> void TryRestore(const std::vector<int>& words, Restore restore) {
	try {
		WordReader reader(words);
		restore(reader);
	} catch (...) {
		LogException("Part of a saved battle is lost");
	}
}

template <class Rule> void RestoreRule(Rule& rule, const std::vector<int>& words) {
	if (rule && !words.empty()) TryRestore(words, [&](WordReader& reader) { rule->LoadState(reader); });
}
