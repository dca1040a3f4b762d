/*
 * Looks for one member per wanted monster, in the record's order, taking the first that fits and
 * isn't used yet. The asking member must be among them; the others must also have their own skills
 * charged.
 */
#include "game/battle/rules/combine_skill_entry.h"

#include "game/battle/rules/player_monster_instance.h"

#include <cmath>

std::vector<PlayerMonsterInstance*> CombineSkillEntry::Match(
	PlayerMonsterInstance& member, Members members, double& score) const {
	std::vector<bool> used(members.size());
	const auto take = [&](std::size_t i) {
		used[i] = true;
		// In a team of six the first member's 6^10 = 60466176 outweighs all the others together,
		// who reach 10874275 at most.
		score += std::pow(6.0 - static_cast<double>(i), 10);
	};
	const auto fits = [&](const PlayerMonsterInstance& other, int wanted) {
		return other.stats.monsterId == wanted && other.stats.level >= record.minLevel;
	};

	bool isIn = false;
	for (const int wanted : record.monsterIds) {
		if (!isIn && fits(member, wanted)) {
			isIn = true;
			take(member.listIndex);
			continue;
		}
		std::size_t i = 0;
		while (i < members.size() && (used[i] || members[i].get() == &member || !fits(*members[i], wanted) ||
										 members[i]->stats.skillTurnsLeft > 0)) {
			++i;
		}
		if (i == members.size()) return {};
		take(i);
	}
	if (!isIn) return {};

	std::vector<PlayerMonsterInstance*> chosen;
	for (std::size_t i = 0; i < members.size(); ++i) {
		if (used[i]) chosen.push_back(members[i].get());
	}
	return chosen;
}
