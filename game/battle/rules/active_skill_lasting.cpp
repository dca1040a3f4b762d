/*
 * Keeps the list of running lasting skills, with at most one for a group as Engage adds them.
 * Engage ends the rival of the same group before it starts the new skill; Activate adds a snapshot
 * to that, while LoadActive uses Engage alone to rebuild the list from saved words. The aura of a
 * group goes on with its first skill and goes off in EndAll.
 */
#include "game/battle/rules/active_skill_lasting.h"

#include "game/battle/rules/battle.h"
#include "game/battle/rules/snapshot.h"

#include <algorithm>

namespace {

// The aura of all members who carry a skill of this group.
void Mark(Battle& battle, int group, bool on) {
	for (const auto& member : battle.rules.members) {
		const auto* skill = dynamic_cast<ActiveSkillLasting*>(member->activeSkill.get());
		if (skill && skill->group == group) member->Mark(on);
	}
}

} // namespace

void ActiveSkillLasting::Activate(PlayerMonsterInstance& user) {
	Engage(user, battle.state.actionCount);
	battle.state.WriteSnapshot();
}

void ActiveSkillLasting::Engage(PlayerMonsterInstance& user, int action) {
	auto& running = battle.skills.lasting;
	const auto rival = std::ranges::find(running, group, [](auto& lasting) { return lasting.skill->group; });
	if (rival != running.end()) {
		// The pointer is taken out first: it keeps the skill alive after the erase, and End runs
		// when the list no longer holds it.
		const auto skill = std::move(rival->skill);
		running.erase(rival);
		skill->End();
	} else {
		// After a rival the aura is already on.
		Mark(battle, group, true);
	}
	running.push_back({std::static_pointer_cast<ActiveSkillLasting>(shared_from_this()), &user});
	start = action;
	Start(user);
}

void ActiveSkillLasting::EndAll(Battle& battle) {
	// The list is emptied before End is called on its skills.
	for (const auto& lasting : std::exchange(battle.skills.lasting, {})) {
		lasting.skill->End();
		Mark(battle, lasting.skill->group, false);
	}
}

void ActiveSkillLasting::EndThoseOf(const PlayerMonsterInstance& user, Battle& battle) {
	auto running = std::exchange(battle.skills.lasting, {});
	// The user's skills go to the front. They alone are put in the list for EndAll, and the others
	// return afterwards in their old order.
	const auto others =
		std::ranges::stable_partition(running, [&](auto& lasting) { return lasting.user == &user; });
	battle.skills.lasting.assign(running.begin(), others.begin());
	EndAll(battle);
	battle.skills.lasting.assign(others.begin(), others.end());
}

void ActiveSkillLasting::SaveActive(const Battle& battle, WordWriter& words) {
	words.Add(int(battle.skills.lasting.size()));
	for (const auto& [skill, user] : battle.skills.lasting) {
		words.Add(skill->id);
		words.Add(user->listIndex);
		words.Add(skill->start);
		WordWriter state;
		skill->SaveState(state);
		// State goes in a block of its own, so a reader can step over it without knowing the
		// skill.
		words.AddBlock(state);
	}
}

void ActiveSkillLasting::LoadActive(Battle& battle, WordReader& words) {
	for (int count = words.NextCount(); count > 0; --count) {
		const auto skill = std::dynamic_pointer_cast<ActiveSkillLasting>(Create(battle, words.Next()));
		auto& user = *battle.rules.members.at(words.Next());
		const int start = words.Next();
		auto state = words.NextBlock();
		// Checked after the whole entry is read, so that an unknown skill doesn't shift the
		// entries behind it.
		if (!skill) continue;
		skill->Engage(user, start);
		// Comes after Engage, whose Start would otherwise overwrite what was loaded.
		if (!state.AtEnd()) skill->LoadState(state);
	}
}
