#include "game/battle/board/board_prefabs.h"

#include "engine/engine.h"
#include "game/battle/views/battle_view.h"

void RegisterBoardPrefabs() {
	Prefab::Register("battle/board", [](GameObject& root) { root.Add<BattleView>(); });
}
