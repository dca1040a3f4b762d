/*
 * Registers two prefabs by name, each giving its root the one behaviour that runs its lessons.
 */
#include "game/lessons/lessons_screens.h"

#include "engine/prefab.h"
#include "game/lessons/battle_lessons.h"
#include "game/lessons/menu_guide.h"

void RegisterLessonsScreens() {
	Prefab::Register("lessons/guide", [](GameObject& root) { root.Add<MenuGuide>(); });
	Prefab::Register("battle/tutorial", [](GameObject& root) { root.Add<BattleLessons>(); });
}
