/*
 * Saves a status as its skill's id, its user's place, the turns left and its own state, and
 * restores it by letting that skill make it afresh. Reading must follow the order of writing.
 */
#include "game/battle/rules/status.h"

#include "game/battle/rules/battle.h"
#include "game/battle/rules/skill.h"
#include "game/battle/rules/snapshot.h"

bool Status::CountDown() {
	if (--turns > 0) return false;
	End();
	return true;
}

std::string Status::GetCountText() const {
	return turns > 0 && turns < 99 ? std::to_string(turns) : std::string();
}

void Status::Save(WordWriter& words) const {
	words.Add(skillId);
	words.Add(user ? user->listIndex : -1);
	words.Add(turns);
	SaveState(words);
}

std::shared_ptr<Status> Status::Restore(Battle& battle, WordReader& words) {
	const int skillId = words.Next();
	const int position = words.Next();
	// Save writes -1 for a status without a user, so that one isn't restored; its remaining words
	// stay unread.
	if (position < 0 || position >= int(battle.rules.members.size())) return nullptr;

	const auto skill = ActiveSkill::Create(battle, skillId);
	auto status = skill ? skill->MakeStatus(*battle.rules.members[position]) : nullptr;
	if (!status) return nullptr;
	// Set before LoadState, which can then rely on it.
	status->restored = true;
	status->turns = words.Next();
	status->LoadState(words);
	return status;
}

std::shared_ptr<CountdownStatus> CountdownStatus::Restore(Battle& battle, WordReader& words) {
	// A status of the other sort fails the cast and gives none.
	return std::dynamic_pointer_cast<CountdownStatus>(Status::Restore(battle, words));
}

std::shared_ptr<EnemyStatus> EnemyStatus::Restore(Battle& battle, WordReader& words) {
	return std::dynamic_pointer_cast<EnemyStatus>(Status::Restore(battle, words));
}
