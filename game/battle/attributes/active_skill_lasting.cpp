/*
 * Keeps the list of lasting skills that are running, at most one for each group. Engage is the one
 * way in, for a player's use as well as for a saved battle, so both follow the same rule. The list
 * holds positions of members and not pointers, which is why it can be saved as plain numbers.
 */
#include "game/battle/attributes/active_skill_lasting.h"

#include "game/battle/rules/battle.h"
#include "game/battle/rules/snapshot.h"

#include <algorithm>

namespace {

ActiveSkillLasting* FindSkill(Battle& battle, int position) {
	if (position < 0 || position >= int(battle.rules.members.size())) return nullptr;
	return dynamic_cast<ActiveSkillLasting*>(battle.rules.members[position]->activeSkill.get());
}

// The aura of all members who carry a skill of this group.
void Mark(Battle& battle, int group, bool on) {
	for (const auto& member : battle.rules.members) {
		const auto* skill = dynamic_cast<ActiveSkillLasting*>(member->activeSkill.get());
		if (!skill || skill->group != group) continue;
		member->marked = on;
		battle.observer.MemberMarked(*member, on);
	}
}

} // namespace

void ActiveSkillLasting::Activate(PlayerMonsterInstance& user) {
	Engage(battle, user.listIndex);
	battle.state.WriteSnapshot();
}

void ActiveSkillLasting::Engage(Battle& battle, int position) {
	auto* skill = FindSkill(battle, position);
	if (!skill) return;

	auto& running = battle.skills.lasting;
	const auto rival = std::ranges::find(running, skill->group, &SkillState::Lasting::group);
	if (rival != running.end()) {
		const int rivalPosition = rival->position;
		// The entry goes before End is called. A skill that is used again while it runs is its own
		// rival: it ends and then starts afresh.
		running.erase(rival);
		FindSkill(battle, rivalPosition)->End();
	}
	running.push_back({skill->group, position});
	Mark(battle, skill->group, true);
	skill->Start(*battle.rules.members[position]);
}

void ActiveSkillLasting::EndAll(Battle& battle) {
	// The exchange empties the list first, so the loop walks over a copy of its own and End
	// already finds nothing running.
	for (const auto& [group, position] : std::exchange(battle.skills.lasting, {})) {
		FindSkill(battle, position)->End();
		Mark(battle, group, false);
	}
}

void ActiveSkillLasting::SaveActive(const Battle& battle, WordWriter& words) {
	words.Add(int(battle.skills.lasting.size()));
	// Positions are written in the order of starting, and LoadActive engages them in that order
	// again.
	for (const auto& running : battle.skills.lasting) words.Add(running.position);
}

void ActiveSkillLasting::LoadActive(Battle& battle, WordReader& words) {
	for (int count = words.NextCount(); count > 0; --count) Engage(battle, words.Next());
}
