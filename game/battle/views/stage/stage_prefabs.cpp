#include "game/battle/views/stage/stage_prefabs.h"

#include "engine/engine.h"
#include "game/battle/views/battle_view.h"

void RegisterStagePrefabs() {
	Prefab::Register("battle/stage", [](GameObject& root) { root.Add<BattleView>(); });
}
