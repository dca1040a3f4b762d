#include "game/battle/views/team/team_prefabs.h"

#include "engine/engine.h"
#include "game/battle/views/battle_view.h"

void RegisterTeamPrefabs() {
	Prefab::Register("battle/team", [](GameObject& root) { root.Add<BattleView>(); });
}
