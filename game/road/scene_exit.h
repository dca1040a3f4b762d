#pragma once

#include <string>

// The way out of a battle, once its scene is gone.
namespace SceneExit {

// It counts: the server hears what happened and pays, and the result screen shows what.
void ReturnFromBattle(const std::string& figures);
void LeaveBattleAlternative(); // it is lost

} // namespace SceneExit
