/*
 * Spawns a prefab by its number under one shared object, which is made when the first existing
 * prefab is asked for.
 */
#include "game/ui/widgets/prefab_library.h"

#include "game/ui/game_util.h"

#include <fmt/format.h>

namespace {

Ref<PrefabLibrary> instance;

} // namespace

GameObject* PrefabLibrary::Make(int id) {
	const Prefab prefab(fmt::format("library/{}", id));
	if (!prefab) return nullptr;
	if (!instance) instance = GameUtil::CreateSingleton<PrefabLibrary>("prefab library");
	return &prefab.Spawn(instance->Object());
}
