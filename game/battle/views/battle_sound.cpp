/*
 * Plays a battle's sounds by name: Load puts "battle/" before it and asks the engine's resources,
 * and SoundManager starts the result at once or after the delay.
 */
#include "game/battle/views/battle_sound.h"

#include "engine/engine.h"
#include "game/ui/sound/sound_manager.h"

static std::shared_ptr<Sound> Load(std::string_view name) {
	return Engine::Get().resources.Load<Sound>("battle/" + std::string(name));
}

void PlayBattleSound(std::string_view name) { SoundManager::Se().PlayClip(Load(name)); }

void PlayBattleSound(std::string_view name, float delay) {
	SoundManager::Se().PlayDelayed(Load(name), delay);
}
