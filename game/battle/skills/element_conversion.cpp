/*
 * Makes a match of a source element charge the attack of the target elements too, with the count
 * and place of its gems unchanged.
 */
#include "game/battle/skills/element_conversion.h"

#include "game/battle/rules/battle.h"

#include <algorithm>

void ElementConversion::Apply(Battle& battle, const GemsCleared& cleared) const {
	// With sources {1} and targets {2, 3}, a match of element 1 leads to two charges here and one
	// of element 4 to none.
	if (std::ranges::find(sources, cleared.element) == sources.end()) return;
	for (const int target : targets) {
		battle.board.attackingElements[target] = true;
		if (cleared.enhancedCount > 0) battle.board.extraElements[target] = true;
		battle.rules.ChargeFromMatchQuick(cleared.gemCount, cleared.enhancedCount, target, cleared.centre,
			cleared.gemCount > 4, fraction, 0);
	}
}
