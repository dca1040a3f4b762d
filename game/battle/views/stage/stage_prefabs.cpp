/*
 * Registers the stage under "battle/stage" as an object with a StageView, then the hit numbers,
 * backdrops and effects that go with it.
 */
#include "game/battle/views/stage/stage_prefabs.h"

#include "engine/engine.h"
#include "game/battle/views/stage/backdrop.h"
#include "game/battle/views/stage/effects.h"
#include "game/battle/views/stage/hit_numbers.h"
#include "game/battle/views/stage/stage_view.h"

void RegisterStagePrefabs() {
	Prefab::Register("battle/stage", [](GameObject& root) { root.Add<StageView>(); });
	HitNumbers::RegisterPrefab();
	RegisterBackdrops();
	RegisterStageEffects();
}
