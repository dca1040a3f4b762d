#pragma once

// The way out of a battle, once its scene is gone.
namespace SceneExit {

void ReturnFromBattle();       // it counts: the server pays, and the result screen shows what
void LeaveBattleAlternative(); // it is lost

} // namespace SceneExit
