/*
 * Counts a status down turn by turn, tells its remaining turns as text, and gives the base classes
 * a Restore that only throws.
 */
#include "game/battle/skills/status.h"

#include "game/battle/rules/snapshot.h"

bool Status::CountDown() {
	if (--turns > 0) return false;
	End();
	return true;
}

// 1 to 98 are shown; 0 or less and 99 or more give an empty text.
std::string Status::GetCountText() const {
	return turns > 0 && turns < 99 ? std::to_string(turns) : std::string();
}

std::shared_ptr<CountdownStatus> CountdownStatus::Restore(Battle&, WordReader&) {
	throw std::out_of_range("unknown status in a saved battle");
}

std::shared_ptr<EnemyStatus> EnemyStatus::Restore(Battle&, WordReader&) {
	throw std::out_of_range("unknown status in a saved battle");
}
