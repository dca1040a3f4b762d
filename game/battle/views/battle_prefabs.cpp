#include "game/battle/views/battle_prefabs.h"

#include "engine/engine.h"
#include "game/battle/board/board_prefabs.h"
#include "game/battle/views/battle_screen.h"
#include "game/battle/views/stage/stage_prefabs.h"
#include "game/battle/views/team/team_prefabs.h"

static void BuildView(GameObject& root) {
	auto& screen = root.Add<BattleScreen>();
	for (const char* part : {"battle/stage", "battle/team", "battle/board"}) {
		screen.parts.push_back(Prefab(part).Spawn<BattleView>(root));
	}
}

void RegisterBattlePrefabs() {
	Prefab::Register("battle/view", BuildView);
	RegisterStagePrefabs();
	RegisterTeamPrefabs();
	RegisterBoardPrefabs();
}
